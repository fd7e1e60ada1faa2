import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';

const NOTICE = 'network-offline';

/** The notice that stays at the top left as long as the browser is offline. */
export class NetworkNotice {
  constructor(
    private readonly toasts: Toasts,
    private readonly translations: Translations,
  ) {}

  update(online: boolean): void {
    if (online) this.toasts.dismiss(NOTICE);
    else
      this.toasts.error(this.translations.text('APP_SHELL.OFFLINE'), {
        id: NOTICE,
        position: 'top-left',
        duration: Infinity,
        dismissible: false,
        closeButton: false,
      });
  }
}
