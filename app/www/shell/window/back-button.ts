import { NavigationStart, Router } from '@angular/router';
import { AppPlugin, nativePlugin } from '../../core/native/native-app';
import { topWindow } from './window-stack';

/** The way back closes the newest window or menu, else goes back a page, else puts the phone's app aside. */
export function followBackButton(router: Router): void {
  const app = nativePlugin<AppPlugin>('App');
  app?.addListener('backButton', ({ canGoBack }) => {
    const window = topWindow();
    if (window) window.dismiss();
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
