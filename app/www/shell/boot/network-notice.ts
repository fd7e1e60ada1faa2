import { Translations } from '../../core/languages/translations';
import { isPublicScreen, openedAt } from '../../core/session/public-screens';
import { Toasts } from '../../core/toasts/toasts';

const NOTICE = 'network-offline';

/** The notice that stays at the top left as long as the browser is offline. What guests look at says it in its own way. */
export class NetworkNotice {
  constructor(
    private readonly toasts: Toasts,
    private readonly translations: Translations,
  ) {}

  update(online: boolean): void {
    if (online || isPublicScreen(openedAt())) this.toasts.dismiss(NOTICE);
    else
      this.toasts.error(this.translations.text('APP_SHELL.OFFLINE'), {
        id: NOTICE,
        position: 'top-left',
        duration: Infinity,
        isAboutPage: true,
        dismissible: false,
        closeButton: false,
      });
  }
}
