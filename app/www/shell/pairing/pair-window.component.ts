/*
 * Collects a code and an optional name for a new screen and asks the server to link it to the
 * given owner. Typing filters the field and clears the last error; submitting checks the code,
 * locks the window while the request runs, and ends in one of two ways. Success hands the device
 * to the parent and asks to be closed, while failure leaves the window open with a message chosen
 * from the supplied texts.
 */
import { ChangeDetectionStrategy, Component, inject, input, output, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { ServerFailure } from '../../core/requests/server-failures';
import { LineIconComponent } from '../drawings/line-icon.component';
import { LineIconName } from '../drawings/line-icons';
import { LayoutService } from '../layout/layout.service';
import { BusyButtonComponent } from '../widgets/busy-button.component';
import { CloseButtonComponent } from '../widgets/close-button.component';
import { TextFieldComponent } from '../widgets/text-field.component';
import { WindowHeaderComponent } from '../widgets/window-header.component';
import { WindowComponent } from '../window/window.component';
import { PublicService, ScreenDevice, ScreenOwner } from './public.service';
import { ScreenAddressComponent } from './screen-address.component';
import { ScreenKind } from './screen-kind';

/** The keys of what the window says about one kind of screen. */
export interface PairTexts {
  title: string;
  hint: string;
  how: string;
  steps: readonly { icon: LineIconName; title: string; text: string }[];
  code: string;
  name: string;
  namePlaceholder: string;
  /** For a screen that nobody names. */
  defaultName: string;
  confirm: string;
  /** What went wrong, by the server's word for it. */
  failures: { RATE_LIMITED: string; PAIR_CODE_INVALID: string; other: string };
}

/**
 * Used both to cut what is typed and to decide whether the code may be sent, so the two cannot
 * drift apart.
 */
const DIGITS = 6;

/** Tells how to open a new screen, and links it by the code that it shows. */
@Component({
  selector: 'app-pair-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BusyButtonComponent,
    CloseButtonComponent,
    LineIconComponent,
    ScreenAddressComponent,
    TextFieldComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './pair-window.component.html',
})
export class PairWindowComponent {
  protected readonly layout = inject(LayoutService);
  private readonly server = inject(PublicService);
  private readonly translations = inject(Translations);

  readonly kind = input.required<ScreenKind>();
  readonly owner = input.required<ScreenOwner>();
  readonly address = input.required<string>();
  readonly texts = input.required<PairTexts>();
  readonly confirmed = output<ScreenDevice>();
  readonly closed = output<void>();

  protected readonly code = signal('');
  protected readonly name = signal('');
  protected readonly error = signal('');
  protected readonly isBusy = signal(false);

  /** However it was typed or pasted, the digits count. */
  protected typeCode(field: HTMLInputElement): void {
    // Written back to the field, so that it shows exactly what will be sent: "12 34-567" becomes
    // "123456".
    field.value = field.value.replace(/\D/g, '').slice(0, DIGITS);
    this.code.set(field.value);
    this.error.set('');
  }

  protected async pair(submit: Event): Promise<void> {
    submit.preventDefault();
    // A second submit during a running request is dropped here, as is a code that is too short.
    if (this.code().length !== DIGITS || this.isBusy()) return;
    this.isBusy.set(true);
    this.error.set('');
    const { defaultName, failures } = this.texts();
    // A name made of spaces alone counts as no name and gives way to the translated default.
    const name = this.name().trim() || this.translations.text(defaultName);
    try {
      const device = await this.server.pairDevice(this.kind(), this.owner(), { code: this.code(), name });
      // The device goes out before the request to close, so a parent that removes the window on
      // closing has already received it.
      this.confirmed.emit(device);
      this.closed.emit();
    } catch (failure) {
      const reason = failure instanceof ServerFailure ? failure.reason : '';
      // A reason without its own text, or an error that is no ServerFailure, falls back to the
      // general message.
      this.error.set(failures[reason as keyof typeof failures] ?? failures.other);
    }
    // Reached after success and failure alike, since the catch does not rethrow; without it a
    // failed try could not be repeated.
    this.isBusy.set(false);
  }
}
