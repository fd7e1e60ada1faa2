import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { KuverAnswer } from '../../checks/kuver-detail';
import { KuverModalComponent } from '../covers/kuver-modal.component';
import { DeskClosingService } from '../desk-menu/desk-closing.service';
import { DeskIconComponent } from '../desk-menu/desk-icon.component';
import { DeskMenuComponent } from '../desk-menu/desk-menu.component';
import { deskState } from '../desk-menu/desk-states';
import { LongPressDirective, Point } from '../../shell/gestures/long-press.directive';
import { DeskStatus } from '../../checks/desk';
import { DeskActionsService } from '../desks/desk-actions.service';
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
    LongPressDirective,
    TranslatePipe,
  ],
  templateUrl: './table-button.component.html',
  styleUrl: './table-button.component.css',
  host: { '[class.opening]': 'isOpeningSlowly()' },
})
export class TableButtonComponent {
  protected readonly actions = inject(DeskActionsService);
  private readonly closings = inject(DeskClosingService);

  readonly desk = input.required<LiveDesk>();

  private readonly deskId = computed(() => this.desk()._id);
  protected readonly now = computed(() => this.desk().now());
  /** While this till opens the desk, it looks as it did before: held is what the others see. */
  protected readonly state = computed(() => {
    const opening = this.actions.opening();
    return deskState(opening?.id === this.deskId() ? opening.status : this.now().status);
  });
  protected readonly isOpeningSlowly = computed(() => this.actions.openingSlowly() === this.deskId());
  protected readonly phase = computed(() =>
    this.isOpeningSlowly() ? 'opening' : this.closings.phaseOf(this.deskId()),
  );
  /** A desk that another till has just opened has no check yet. */
  protected readonly price = computed(() => {
    const { status, adisyon } = this.now();
    if (status === DeskStatus.free) return null;
    const hasCheck = status !== DeskStatus.held || adisyon.items.length > 0 || adisyon.remaining_total > 0;
    return hasCheck ? adisyon.remaining_total : null;
  });

  /** The windows of a desk close when the tile is handed another one. */
  protected readonly menuAt = linkedSignal<string, Point | null>({
    source: this.deskId,
    computation: () => null,
  });
  protected readonly isAskingCovers = linkedSignal({ source: this.deskId, computation: () => false });

  protected tap(): void {
    if (this.phase() === 'closing') return;
    this.actions.handleTap(this.now(), () => this.isAskingCovers.set(true));
  }

  /** Decides anew: another till may have taken the desk while the guests were counted. */
  protected openWith(covers: KuverAnswer): void {
    this.actions.handleTap(this.now(), () => void this.actions.open(this.now(), covers));
  }
}
