import { Injectable, inject, signal } from '@angular/core';
import { Translations } from '../../../core/languages/translations';
import { imageProblem } from '../../../core/settings/image-rules';
import { RestSettingsService } from '../../../core/settings/rest-settings.service';
import { Toasts } from '../../../core/toasts/toasts';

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
export function problemWith(file: Pick<File, 'name' | 'size'>): string {
  const problem = imageProblem(file);
  if (problem === 'type') return 'SETTINGS.CUSTOMER_DISPLAY.INVALID_IMAGE_TYPE';
  return problem ? 'SETTINGS.CUSTOMER_DISPLAY.IMAGE_TOO_LARGE' : '';
}
