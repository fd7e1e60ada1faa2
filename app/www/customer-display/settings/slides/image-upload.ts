import { Injectable, inject, signal } from '@angular/core';
import { Translations } from '../../../core/languages/translations';
import { RestSettingsService } from '../../../core/settings/rest-settings.service';
import { Toasts } from '../../../core/toasts/toasts';

const ENDINGS = ['webp', 'png', 'jpg', 'jpeg'];
const MAX_BYTES = 2 * 1024 * 1024;

/** Brings a picture of this device to the server. */
@Injectable()
export class ImageUpload {
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly running = signal(false);
  readonly isRunning = this.running.asReadonly();

  /** Gives the address of the picture; '' when there is none, which the person has been told. */
  async send(file: File): Promise<string> {
    const problem = problemWith(file);
    if (problem) return this.refuse(problem);
    this.running.set(true);
    try {
      const url = await this.settings.uploadCustomerScreenImage(file);
      return url || this.refuse('SETTINGS.CUSTOMER_DISPLAY.UPLOAD_FAILED');
    } catch {
      // The settings have said so.
      return '';
    } finally {
      this.running.set(false);
    }
  }

  private refuse(key: string): '' {
    this.toasts.error(this.translations.text(key));
    return '';
  }
}

/** The key of what the server would not take; '' for a good picture. */
export function problemWith({ name, size }: Pick<File, 'name' | 'size'>): string {
  const ending = name.split('.').at(-1)!.toLowerCase();
  if (!ENDINGS.includes(ending)) return 'SETTINGS.CUSTOMER_DISPLAY.INVALID_IMAGE_TYPE';
  return size > MAX_BYTES ? 'SETTINGS.CUSTOMER_DISPLAY.IMAGE_TOO_LARGE' : '';
}
