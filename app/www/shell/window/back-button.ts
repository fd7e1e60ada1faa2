import { AppPlugin, nativePlugin } from '../../core/native/native-app';
import { topWindow } from './window-stack';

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
