import { NavigationStart, Router } from '@angular/router';
import { AppPlugin, nativePlugin } from '../../core/native/native-app';
import { topWindow } from './window-stack';

/**
 * The way back closes the newest window or menu. A phone's button also closes the inbox, which covers most of its screen;
 * else it goes back a page, or puts the app aside.
 */
export function followBackButton(router: Router, inbox: { isOpen(): boolean; close(): void } | null): void {
  const app = nativePlugin<AppPlugin>('App');
  app?.addListener('backButton', ({ canGoBack }) => {
    const window = topWindow();
    if (window) window.dismiss();
    else if (inbox?.isOpen()) inbox.close();
    else if (canGoBack) history.back();
    else void app.minimizeApp();
  });

  router.events.subscribe((event) => {
    const window = topWindow();
    if (!window || !(event instanceof NavigationStart) || event.navigationTrigger !== 'popstate') return;
    router.currentNavigation()?.abort();
    window.dismiss();
  });
}
