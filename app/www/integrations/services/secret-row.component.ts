/*
 * Shows one secret as a settings row and opens a window in which it can be replaced. The parent
 * hands in a place that reads and writes the secret, so the row works the same whether the secret
 * lies at the top of the settings or inside a nested record. Opening starts with an empty field;
 * saving trims what was typed, sends it through the settings service and tells the window with a
 * boolean how it went.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { textOf } from '../../core/records/server-record';
import { RestSettings } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { FormWindowComponent } from '../../shell/settings/form-window.component';
import { LinkRowComponent } from '../../shell/settings/link-row.component';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';

/** Where a key stands in the settings, and how it gets there. */
export interface SecretPlace {
  /**
   * May give anything, also undefined; the row turns it into text before showing it.
   */
  readonly read: (settings: RestSettings) => unknown;
  /**
   * Builds on `newest`. A secret in a nested record has to copy its neighbours from there, since
   * the result names that record as a whole.
   */
  readonly write: (secret: string, newest: RestSettings) => RestSettings;
}

/** A key or password of an outside service: it can be replaced, and never read. */
@Component({
  selector: 'app-secret-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormWindowComponent, LinkRowComponent, TextFieldComponent, TranslatePipe],
  template: `
    <app-link-row [title]="title()" (pressed)="open()">
      {{ stored() || ('SETTINGS.PLATFORM_PAGE.FILL' | translate) }}
    </app-link-row>
    @if (isOpen()) {
      <app-form-window [title]="title()" [save]="save" (closed)="isOpen.set(false)">
        <app-text-field
          type="password"
          autocomplete="new-password"
          [isFirst]="true"
          [label]="title()"
          [placeholder]="stored() ? ('SETTINGS.SERVICES.SECRET_STORED' | translate) : ''"
          [error]="error()"
          [(value)]="typed"
        />
      </app-form-window>
    }
  `,
  host: { class: 'block' },
})
export class SecretRowComponent {
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  readonly title = input.required<string>();
  readonly place = input.required<SecretPlace>();
  /** The key of what the person reads when it was not saved. */
  readonly failed = input.required<string>();
  /** The same for a key that has to be there. */
  readonly missing = input('');

  protected readonly isOpen = signal(false);
  protected readonly typed = signal('');
  protected readonly error = signal('');
  /** This device knows only that there is one. */
  protected readonly stored = computed(() =>
    textOf(this.place().read(this.storage.getRest()?.settings ?? {})),
  );

  /**
   * The signals outlive the window, so without this the last typed secret and its error would be
   * there again.
   */
  protected open(): void {
    this.typed.set('');
    this.error.set('');
    this.isOpen.set(true);
  }

  /**
   * The template hands this over as a value, so it is an arrow function that keeps `this`.
   */
  protected readonly save = async (): Promise<boolean> => {
    const secret = this.typed().trim();
    if (!secret) {
      // An empty field is fine when a secret is stored: the result is true and nothing is sent.
      // With none stored, a `missing` key becomes the error and the result is false; without such
      // a key it is true again.
      this.error.set(this.stored() ? '' : this.missing());
      return !this.error();
    }
    // Written into the settings passed in as `newest`, not into those of this device, which may
    // hold only a mask.
    const change = (newest: RestSettings) => this.place().write(secret, newest);
    const isSaved = await this.settings.changeSettings(change, { failed: this.failed() });
    if (isSaved) this.toasts.success(this.translations.text('SETTINGS.ORDER_SCREEN.SAVED'));
    return isSaved;
  };
}
