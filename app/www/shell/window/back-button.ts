import { nativePlugin } from '../../core/native/native-app';
import { topWindow } from './window-stack';

interface AppPlugin {
  addListener(event: 'backButton', listener: (press: { canGoBack: boolean }) => void): unknown;
  minimizeApp(): Promise<void>;
}

/** The phone's back button closes the newest window or menu, else goes back a page, else puts the till aside. */
export function followBackButton(): void {
  const app = nativePlugin<AppPlugin>('App');
  app?.addListener('backButton', ({ canGoBack }) => {
    const window = topWindow();
    if (window) window.dismiss();
    else if (canGoBack) history.back();
    else void app.minimizeApp();
  });
}
