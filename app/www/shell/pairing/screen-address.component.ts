/*
 * Shows the address that a new screen opens as a QR code and as text, with a button that copies
 * it. The code and the copy carry the full address, while the text to read and the label of the
 * code go without the scheme. Copying tries the browser's clipboard first and an invisible text
 * field second. Success changes the button's icon and words for a moment; if neither way works, a
 * toast says so.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  computed,
  inject,
  input,
  signal,
} from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { LineIconComponent } from '../drawings/line-icon.component';
import { QrCodeComponent } from './qr-code.component';

const COPIED_MS = 1600;

/** The address that a new screen opens: to scan, to read and to copy. */
@Component({
  selector: 'app-screen-address',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, QrCodeComponent, TranslatePipe],
  template: `
    <div class="frame">
      <app-qr-code class="rounded-box overflow-hidden" [text]="address()" [label]="shown()" />
    </div>
    <p class="text-muted text-center text-sm text-pretty">{{ hint() }}</p>
    <p class="text-center font-mono text-sm font-semibold break-all select-text">{{ shown() }}</p>
    <button type="button" class="btn w-full" (click)="copy()">
      <app-line-icon class="size-5" [name]="isCopied() ? 'check' : 'copy'" />
      {{ 'SETTINGS.ORDER_SCREEN.' + (isCopied() ? 'COPIED' : 'COPY_SHORT') | translate }}
    </button>
  `,
  styles: `
    .frame {
      position: relative;
      width: 100%;
      max-width: 14rem;
      padding: 0.625rem;

      /* The four corners of a finder. */
      &::before {
        --corner: linear-gradient(black 0 0);
        content: '';
        position: absolute;
        inset: 0;
        border: 3px solid var(--color-primary);
        border-radius: calc(var(--radius-box) + 0.375rem);
        mask:
          var(--corner) 0 0 / 1.75rem 1.75rem no-repeat,
          var(--corner) 100% 0 / 1.75rem 1.75rem no-repeat,
          var(--corner) 0 100% / 1.75rem 1.75rem no-repeat,
          var(--corner) 100% 100% / 1.75rem 1.75rem no-repeat;
      }
    }
  `,
  host: { class: 'bg-base-200 rounded-box flex flex-col items-center gap-3 p-4' },
})
export class ScreenAddressComponent {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  readonly address = input.required<string>();
  readonly hint = input.required<string>();

  /**
   * Only a leading scheme goes, so a port or a path stays in sight, and an address without a
   * scheme is shown as it is.
   */
  protected readonly shown = computed(() => this.address().replace(/^https?:\/\//, ''));
  protected readonly isCopied = signal(false);
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    // A timer that is still running would otherwise outlive the component and hold on to it.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  protected async copy(): Promise<void> {
    if (!(await copyText(this.address())))
      return this.toasts.error(this.translations.text('SETTINGS.ORDER_SCREEN.COPY_FAILED'));
    this.isCopied.set(true);
    // A second press within the 1600 ms starts the time anew; without this the first timer would
    // take the check mark away early.
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.isCopied.set(false), COPIED_MS);
  }
}

/** Pages without a secure address have no clipboard, but most browsers still copy what is selected. */
async function copyText(text: string): Promise<boolean> {
  try {
    // Where the browser offers no clipboard object, this throws a TypeError and so lands in the
    // same catch as a refused write.
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    const field = document.createElement('textarea');
    field.value = text;
    // A read-only field can still be selected, but brings up no keyboard on touch screens.
    field.readOnly = true;
    // Transparent rather than hidden, since a field that isn't rendered can't be selected; fixed,
    // so that it doesn't change the page's layout.
    field.style.cssText = 'position:fixed;opacity:0';
    document.body.append(field);
    try {
      field.select();
      // False when the browser declines, which ends in the same toast as an exception.
      return document.execCommand('copy');
    } catch {
      return false;
    } finally {
      field.remove();
    }
  }
}
