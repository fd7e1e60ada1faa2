/*
 * Checks a logo file, shows it from the device while it uploads, and announces the new logo once
 * the server has it. `send` drives it all; `show` alone changes the preview and so owns the
 * release of its address. Other code sees `running` and `chosen` only through read-only views.
 */
import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { Translations } from '../../core/languages/translations';
import { imageProblem } from '../../core/settings/image-rules';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';

/** Brings the logo to the server, and shows it meanwhile. */
@Injectable()
export class LogoUpload {
  private readonly channel = inject(GlobalSocketHandler);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly running = signal(false);
  private readonly chosen = signal('');
  readonly isRunning = this.running.asReadonly();
  /** The address of the chosen file on this device, until it is saved. */
  readonly preview = this.chosen.asReadonly();

  constructor() {
    // Releases the last preview when the injector that provides this object is destroyed.
    inject(DestroyRef).onDestroy(() => this.show(''));
  }

  async send(file: File): Promise<void> {
    const problem = imageProblem(file);
    // Returns before the preview changes, so a refused file is never shown.
    if (problem) return this.refuse(problem === 'type' ? 'LOGO_INVALID_TYPE' : 'LOGO_TOO_LARGE');
    this.show(URL.createObjectURL(file));
    this.running.set(true);
    try {
      if (!(await this.settings.uploadRestLogo(file))) return this.refuse('LOGO_UPLOAD_FAILED');
      // Only after the upload, so the preview covers the whole wait.
      this.show('');
      this.channel.notifyRestSettingsUpdated();
      this.toasts.success(this.text('LOGO_SAVED'));
    } catch {
      // The person has been told.
    } finally {
      // Runs after the early return and after an error as well.
      this.running.set(false);
    }
  }

  private show(address: string): void {
    // An object URL keeps its file in memory until it is revoked, so the old one goes before its
    // address is overwritten.
    if (this.chosen()) URL.revokeObjectURL(this.chosen());
    this.chosen.set(address);
  }

  private refuse(reason: string): void {
    this.toasts.error(this.text(reason));
  }

  private text(key: string): string {
    return this.translations.text(`SETTINGS.RESTAURANT_PAGE.${key}`);
  }
}
