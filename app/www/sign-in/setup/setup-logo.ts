/*
 * Keeps the chosen logo and an object URL for its preview. A file that breaks the image rules is
 * refused with a toast, and the earlier choice stays.
 */
import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { imageProblem, takeFile } from '../../core/settings/image-rules';
import { Toasts } from '../../core/toasts/toasts';

/** The logo that the owner has chosen; it travels once the business exists. */
@Injectable()
export class SetupLogo {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly chosen = signal<File | null>(null);
  private readonly preview = signal('');

  readonly logoFile = this.chosen.asReadonly();
  readonly logoPreview = this.preview.asReadonly();

  constructor() {
    // An object URL keeps its file in memory until it is revoked, so the last one is released with
    // the screen.
    inject(DestroyRef).onDestroy(() => this.removeLogo());
  }

  onLogo(chooser: HTMLInputElement): void {
    const file = takeFile(chooser);
    if (!file) return;
    const problem = imageProblem(file);
    if (problem === 'type') this.refuse('SETTINGS.RESTAURANT_PAGE.LOGO_INVALID_TYPE');
    else if (problem) this.refuse('SETTINGS.RESTAURANT_PAGE.LOGO_TOO_LARGE');
    else {
      // Has to come before the new values are set: it revokes the old preview and clears both
      // signals.
      this.removeLogo();
      this.chosen.set(file);
      this.preview.set(URL.createObjectURL(file));
    }
  }

  removeLogo(): void {
    if (this.preview()) URL.revokeObjectURL(this.preview());
    this.chosen.set(null);
    this.preview.set('');
  }

  private refuse(key: string): void {
    this.toasts.error(this.translations.text(key));
  }
}
