import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { pauseFor } from '../../core/requests/pause-for';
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
/** So long a new desk waits for the names in other rooms: one of them may not answer. */
const LOOK_MS = 3_000;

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

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly namesElsewhere = signal<readonly string[]>([]);
  private readonly hasLookedElsewhere = this.lookElsewhere();
  /** Null until somebody has chosen a name. */
  private readonly chosen = signal<string | null>(null);
  protected readonly name = computed(() => {
    const names = this.saloons.desks().map(({ now }) => now().name);
    const n = nextDeskNumber([...names, ...this.namesElsewhere()]);
    return this.chosen() ?? this.translations.text('TABLES.DEFAULT_DESK_NAME', { n });
  });
  protected readonly isCreatingDesk = signal(false);

  constructor() {
    // A new proposal would stand beside what is typed next.
    afterRenderEffect(() => {
      this.name();
      const field = this.field().nativeElement;
      if (this.chosen() === null && document.activeElement === field) field.select();
    });
  }

  protected type(field: HTMLInputElement): void {
    this.chosen.set(firstLetters(field.value, LONGEST_NAME));
    if (field.value !== this.name()) field.value = this.name();
  }

  protected async createDesk(): Promise<void> {
    const saloonId = this.saloons.selectedSaloonId();
    if (!saloonId) return this.refuse('SALOON_NOT_FOUND');
    if (!this.name().trim()) return this.refuse('ENTER_TABLE_NAME');
    this.isCreatingDesk.set(true);
    try {
      if (this.chosen() === null) await Promise.race([this.hasLookedElsewhere, pauseFor(LOOK_MS)]);
      // The new desk itself would propose the next name, and a second try would add another one.
      this.chosen.set(this.name());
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

  private async lookElsewhere(): Promise<void> {
    const rooms = await this.saloons.peekOtherRooms(this.saloons.selectedSaloonId());
    this.namesElsewhere.set(rooms.flatMap(({ desks }) => desks.map(({ name }) => name)));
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
