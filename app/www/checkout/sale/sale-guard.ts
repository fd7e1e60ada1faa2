import { Injectable, computed, inject, signal } from '@angular/core';
import { withEntry } from '../../core/records/changed-copies';
import { pauseFor } from '../../core/requests/pause-for';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { isWindowAlive, showLife, thisWindow } from '../../core/session/window-life';
import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';
import { TableService } from '../../tables/desks/table.service';

const CHANGE_WAIT_MS = 10_000;
/** So long a payment may keep people at its table; a question to them ends the wait. */
const PATIENCE_MS = 30_000;

/** With the id of what is being paid, it names the window in which that happens. */
export const SALE_KEY = 'kavro_sale_';

/** What a running sale waits for. */
export type SalePhase =
  /** New lines are on their way to the server, and the desk is read. */
  | 'saving'
  /** The guest pays at a terminal: only there, and on its toast, is anything to be tapped. */
  | 'device'
  /** A person has to say something first. */
  | 'asking'
  /** The money is there, and the server writes it down. */
  | 'booking'
  /** The till goes where it goes next. */
  | 'leaving'
  /** Nobody knows yet what becomes of the payment, and people need not wait at the till any longer. */
  | 'unknown'
  /** The same of where its guests sit: they may have changed tables, and nobody has paid. */
  | 'moving';

/**
 * Leave to take money for one desk or debt. Only the guard gives it, and whatever takes money asks for it: a payment that
 * nobody guards does not compile.
 */
class Permit {
  protected readonly isGuarded = true;
  /** Resolved should the server take the payment after people have read that it was not recorded. */
  readonly late = Promise.withResolvers<void>();

  constructor(
    /** What is paid: a desk or a debt. */
    readonly id: string,
    /** Who began it: the till may be locked, or somebody else's, when the money is booked. */
    readonly staff: string,
    /** The table that was open here then: a debt is paid at none, or beside one. */
    readonly openDesk: string | undefined,
  ) {}
}
export type SalePermit = Permit;

/** One payment at a time for each desk and each debt; others can be paid meanwhile. */
@Injectable({ providedIn: 'root' })
export class SaleGuard {
  private readonly tables = inject(TableService);
  private readonly storage = inject(TokenStorageService);
  private readonly running = signal<ReadonlyMap<string, SalePhase>>(new Map());
  /** Those that have lasted too long. */
  private readonly late = signal<ReadonlyMap<string, true>>(new Map());
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();
  private readonly ends = new Map<string, Promise<unknown>>();
  private readonly changes = new Map<string, Promise<void>>();

  /** What the sale of the open desk waits for; null when there is none. */
  readonly phase = computed(() => this.phaseOf(this.tables.selectedTable()?._id ?? ''));
  /** The open desk is being paid: its screen stays, and what is tapped meanwhile belongs to the next sale. */
  readonly saleBusy = computed(() => isBusy(this.phase()));

  phaseOf(id: string): SalePhase | null {
    const phase = this.running().get(id) ?? null;
    return phase && phase !== 'moving' && this.late().has(id) ? 'unknown' : phase;
  }

  /** A terminal asks the guest for the money, for however long. */
  isAtDevice(id: string): boolean {
    return this.running().get(id) === 'device';
  }

  /** Somebody works on it at this till. */
  isBusy(id: string): boolean {
    return isBusy(this.phaseOf(id));
  }

  /** A sale of it is running in this window or in another one of this browser. */
  async isRunning(id: string): Promise<boolean> {
    return this.ends.has(id) || this.isElsewhere(id);
  }

  async isElsewhere(id: string): Promise<boolean> {
    const window = readFromDevice(SALE_KEY + id);
    return !!window && window !== thisWindow && isWindowAlive(window);
  }

  /** Null when the same is being paid already: a second tap takes no second payment. */
  async run<T>(
    id: string,
    take: (permit: SalePermit) => Promise<T>,
    staff = this.storage.getStaffName(),
  ): Promise<T | null> {
    if (this.ends.has(id)) return null;
    this.enter(id, 'saving');
    showLife();
    keepOnDevice(SALE_KEY + id, thisWindow);
    const end = Promise.resolve(new Permit(id, staff, this.tables.getSelectedTable()?._id))
      .then(take)
      .finally(() => {
        this.ends.delete(id);
        this.enter(id, null);
        if (readFromDevice(SALE_KEY + id) === thisWindow) keepOnDevice(SALE_KEY + id, null);
      });
    this.ends.set(
      id,
      end.catch(() => undefined),
    );
    return end;
  }

  /** For what starts by itself, and waits until it is its turn. */
  async runNext<T>(id: string, take: (permit: SalePermit) => Promise<T>): Promise<T> {
    while (this.ends.has(id)) await this.untilFree(id);
    return (await this.run(id, take)) as T;
  }

  /** Until nothing of it is running in this window. */
  async untilFree(id: string): Promise<void> {
    while (this.ends.has(id)) await this.ends.get(id);
  }

  /** A line of the desk comes, goes or gets another price: the money comes after it. */
  waitFor(id: string, change: Promise<unknown>): void {
    const all = Promise.allSettled([this.changes.get(id), change]);
    this.changes.set(
      id,
      all.then(() => undefined),
    );
  }

  /** Whether it is known what the desk costs; nobody waits long for that. */
  async isSumKnown(id: string): Promise<boolean> {
    const change = this.changes.get(id);
    return !change || Promise.race([change.then(() => true), pauseFor(CHANGE_WAIT_MS).then(() => false)]);
  }

  enterPhase({ id }: SalePermit, phase: SalePhase): void {
    this.enter(id, phase);
  }

  private enter(id: string, phase: SalePhase | null): void {
    this.running.update((running) => withEntry(running, id, phase));
    const isWait = phase !== null && phase !== 'asking';
    if (isWait && this.timers.has(id)) return;
    clearTimeout(this.timers.get(id));
    this.timers.delete(id);
    this.late.update((late) => withEntry(late, id, null));
    if (isWait)
      this.timers.set(
        id,
        setTimeout(() => this.late.update((late) => withEntry(late, id, true)), PATIENCE_MS),
      );
  }
}

const isBusy = (phase: SalePhase | null): boolean => phase !== null && !isInDoubt(phase);

/** Nobody needs to wait at the till, and nobody may begin another payment. */
export const isInDoubt = (phase: SalePhase | null): boolean => phase === 'unknown' || phase === 'moving';
