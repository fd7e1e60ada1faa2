import { ChangeDetectionStrategy, Component, inject, output, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { NoAnswer } from '../../core/requests/server-calls';
import { Toasts } from '../../core/toasts/toasts';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { SaloonChangesService } from '../saloons/saloon-changes.service';
import { SaloonService } from '../saloons/saloon.service';
import { firstLetters, nextDeskNumber } from './desk-names';

const LONGEST_NAME = 40;

/** Adds a desk for the moment to the room on the screen. */
@Component({
  selector: 'app-add-desk',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BusyButtonComponent, CloseButtonComponent, TranslatePipe, WindowComponent, WindowHeaderComponent],
  templateUrl: './add-desk.component.html',
})
export class AddDeskComponent {
  private readonly saloons = inject(SaloonService);
  private readonly changes = inject(SaloonChangesService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  readonly closed = output<void>();

  private readonly known = new Set(this.saloons.desks().map(({ _id }) => _id));
  /** A try that got no answer: when it has arrived, the server refuses the next one. */
  private wasLost = false;

  protected readonly name = signal(
    this.translations.text('TABLES.DEFAULT_DESK_NAME', {
      n: nextDeskNumber(this.saloons.desks().map(({ now }) => now().name)),
    }),
  );
  protected readonly isCreatingDesk = signal(false);

  protected type(field: HTMLInputElement): void {
    this.name.set(firstLetters(field.value, LONGEST_NAME));
    if (field.value !== this.name()) field.value = this.name();
  }

  protected async createDesk(): Promise<void> {
    const saloonId = this.saloons.selectedSaloonId();
    if (!saloonId) return this.refuse('SALOON_NOT_FOUND');
    if (!this.name().trim()) return this.refuse('ENTER_TABLE_NAME');
    this.isCreatingDesk.set(true);
    try {
      const desk = { name: this.name(), saloon_id: saloonId, temp: true };
      await this.changes.saveDesk(desk, (failure) => this.hasArrived(failure, desk));
    } catch {
      return; // The person has been told, and can try another name.
    } finally {
      this.isCreatingDesk.set(false);
    }
    this.closed.emit();
    await this.saloons.fetchSaloon(saloonId).catch(() => undefined); // This too.
  }

  private async hasArrived(failure: unknown, desk: { name: string; saloon_id: string }): Promise<boolean> {
    this.wasLost ||= failure instanceof NoAnswer;
    const saloon = this.wasLost && (await this.saloons.peekSaloon(desk.saloon_id));
    return (
      !!saloon && saloon.desks.some(({ _id, name }) => name === desk.name.trim() && !this.known.has(_id))
    );
  }

  private refuse(reason: string): void {
    this.toasts.error(this.translations.text(`TABLE_ORDERS_PAGE.${reason}`));
  }
}
