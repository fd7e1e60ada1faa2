/*
 * Shows a live desk as a tile and passes taps on to the desk actions. The state, phase and price
 * come from deskFace, the guests' calls from a shared service that keeps them by desk id. A tap
 * hands handleTap a callback that opens the covers window, and the answer of that window goes
 * through handleTap once more before the desk is opened.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { KuverAnswer } from '../../checks/kuver-detail';
import { KuverModalComponent } from '../covers/kuver-modal.component';
import { deskFace } from '../desk-menu/desk-face';
import { DeskIconComponent } from '../desk-menu/desk-icon.component';
import { DeskMenuComponent } from '../desk-menu/desk-menu.component';
import { LongPressDirective, Point } from '../../shell/gestures/long-press.directive';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { DeskActionsService } from '../desks/desk-actions.service';
import { GuestCalls } from '../desks/guest-calls';
import { LiveDesk } from '../saloons/live-desks';

/** One desk of the room. A tap opens it; a long press or a right-click opens its menu. */
@Component({
  selector: 'app-table-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    DeskIconComponent,
    DeskMenuComponent,
    KuverModalComponent,
    LineIconComponent,
    LongPressDirective,
    TranslatePipe,
  ],
  templateUrl: './table-button.component.html',
  styleUrls: ['../desk-menu/desk-colors.css', './table-button.component.css'],
  host: { '[class.opening]': "phase() === 'opening'" },
})
export class TableButtonComponent {
  protected readonly actions = inject(DeskActionsService);
  private readonly guests = inject(GuestCalls);

  readonly desk = input.required<LiveDesk>();

  /**
   * Takes the input signal itself, not its value: a required input can't be read yet while the
   * fields are initialised, and the tile may get another desk later.
   */
  private readonly face = deskFace(this.desk);
  protected readonly now = this.face.now;
  protected readonly state = this.face.state;
  protected readonly phase = this.face.phase;
  protected readonly price = this.face.price;
  /** The guests wait for somebody. */
  protected readonly isCalling = computed(() => this.isAskedFor('waiter'));
  protected readonly wantsBill = computed(() => this.isAskedFor('bill'));

  /** The windows of a desk close when the tile is handed another one. */
  protected readonly menuAt = linkedSignal<string, Point | null>({
    source: this.face.deskId,
    computation: () => null,
  });
  /**
   * Hangs on the id alone, so a new status or price of the same desk doesn't close the window
   * while guests are being counted.
   */
  protected readonly isAskingCovers = linkedSignal({ source: this.face.deskId, computation: () => false });

  protected tap(): void {
    if (this.phase() === 'closing') return;
    this.actions.handleTap(this.now(), () => this.isAskingCovers.set(true));
  }

  /** Decides anew: another till may have taken the desk while the guests were counted. */
  protected openWith(covers: KuverAnswer): void {
    // The callback reads now() again when it runs, so open gets the desk as it is at that moment.
    this.actions.handleTap(this.now(), () => void this.actions.open(this.now(), covers));
  }

  private isAskedFor(kind: string): boolean {
    // A desk without an entry has no calls.
    return this.guests.byDesk().get(this.face.deskId())?.has(kind) ?? false;
  }
}
