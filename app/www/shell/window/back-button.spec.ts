/*
 * Presses the back button four times against a fake app plugin and lists what each press did. The
 * window and the inbox each go when closed, so the next press reaches the next choice.
 */
import { NEVER } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { followBackButton } from './back-button';
import { pushWindow, removeWindow } from './window-stack';

it('a phone’s back button closes what lies on top, then goes back, then puts the app aside', () => {
  let press = (_: { canGoBack: boolean }) => {};
  const done: string[] = [];
  const app = {
    addListener: (_: string, listener: typeof press) => (press = listener),
    minimizeApp: () => done.push('app aside'),
  };
  vi.stubGlobal('Capacitor', { getPlatform: () => 'android', Plugins: { App: app } });
  vi.spyOn(history, 'back').mockImplementation(() => void done.push('page back'));
  let isOpen = true;
  const close = () => {
    isOpen = false;
    done.push('inbox');
  };
  // Router events stay silent, so only the button's path is tried.
  followBackButton({ events: NEVER } as never, { isOpen: () => isOpen, close });
  const window = {
    element: document.createElement('div'),
    dismiss: () => {
      // A window leaves the stack itself; otherwise the second press would find it again and the
      // inbox would stay open.
      removeWindow(window);
      done.push('window');
    },
  };
  pushWindow(window);
  for (const canGoBack of [true, true, true, false]) press({ canGoBack });
  expect(done).toEqual(['window', 'inbox', 'page back', 'app aside']);
});
