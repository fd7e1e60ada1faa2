/*
 * Joins the keypad, the dots and a PinEntry into one pad and adds the cash drawer to it. What the
 * digits lead to is decided in PinEntry; the component itself only opens the drawer and reports
 * when that worked.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { CashDrawerService } from '../../devices/drawer/cash-drawer.service';
import { KeypadComponent } from '../pin/keypad.component';
import { PinDotsComponent } from '../pin/pin-dots.component';
import { haptic } from '../../core/native/haptic';
import { PinEntry } from './pin-entry';

/** Where staff type their PIN. Holding the 0 opens the cash drawer. */
@Component({
  selector: 'app-pin-pad',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [KeypadComponent, PinDotsComponent, TranslatePipe],
  providers: [PinEntry],
  templateUrl: './pin-pad.component.html',
  styleUrl: './pin-pad.component.css',
})
export class PinPadComponent {
  /**
   * Provided by this component, so each pad starts with an empty entry, whose timers are cleared
   * when the pad is destroyed.
   */
  protected readonly entry = inject(PinEntry);
  private readonly drawer = inject(CashDrawerService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /**
   * An arrow function keeps its `this` when handed on as a value, and the answer is worked out
   * anew at each call.
   */
  protected readonly canOpenDrawer = (): boolean => this.drawer.canOpenFromLockScreen();

  protected async openCashDrawer(): Promise<void> {
    // The drawer's service says itself what kept it shut.
    if ((await this.drawer.openFromLockScreen()) !== 'ok') return;
    haptic('success');
    this.toasts.success(this.translations.text('SETTINGS.CASH_DRAWER.LOCK_OPENED'));
  }
}
