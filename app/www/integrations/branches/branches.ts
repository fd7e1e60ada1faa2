import { DestroyRef, Injectable, computed, inject, signal } from '@angular/core';
import { PlatformRestaurant } from '../../checks/platforms/online-order';
import { OrderPlatform, PLATFORMS } from '../../checks/platforms/platforms';
import { formatAppDate } from '../../core/formats/app-date';
import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { OnlineOrdersService } from '../../online-orders/store/online-orders.service';
import { UndoToastController } from '../../shell/toasts/undo-toast';

/** "today" is closed until the day ends, "error" stands for a platform that does not answer. */
export type BranchState = 'open' | 'today' | 'closed' | 'error' | 'unknown';

/** A branch of the business on a delivery platform. */
export interface Branch {
  readonly key: string;
  readonly rest: PlatformRestaurant;
  readonly name: string;
  readonly state: BranchState;
  /** The time at which it opens again, where this till has closed it for a while. */
  readonly until: string;
  /** While it is being opened or closed, whether it will be open. */
  readonly target: boolean | null;
}

interface Change {
  readonly state: BranchState;
  readonly until: string;
  /** When it opens again by itself; 0 where it doesn't. */
  readonly opensAt: number;
  readonly at: number;
}

/** So long a platform may go on telling what a branch was before a change. */
const BELIEVED_MS = 90_000;
const MINUTE_MS = 60_000;
const TEXTS = 'SETTINGS.INTEGRATION_RESTAURANTS.';

/** Yemeksepeti opens a branch again by itself; on the others it stays closed until somebody opens it. */
export const closesForAWhile = (platform: OrderPlatform): boolean => platform === 'deliveryhero';

export const isClosed = ({ state }: Branch): boolean => state === 'closed' || state === 'today';

/** Today's, such as "10:00–23:00"; '' while the platform has told none. */
export function hoursOf({ rest: { workingHours } }: Branch): string {
  const { start = '', end = '' } = workingHours ?? {};
  // Some platforms tell the seconds too.
  return start && `${start.slice(0, 5)}–${end.slice(0, 5)}`;
}

/**
 * The branches of the business on the delivery platforms, as this till has left them, and how they are opened and closed.
 * One change runs at a time, and can be taken back.
 */
@Injectable({ providedIn: 'root' })
export class Branches {
  private readonly orders = inject(OnlineOrdersService);
  private readonly translations = inject(Translations);
  private readonly toasts = inject(Toasts);
  readonly toast = new UndoToastController();

  private readonly changes = signal<ReadonlyMap<string, Change>>(new Map());
  private readonly running = signal<ReadonlyMap<string, Change>>(new Map());

  readonly troubled = computed(
    () => new Set<string>(this.orders.degradedPlatforms().map(({ platform }) => platform)),
  );
  readonly all = computed<readonly Branch[]>(() => this.orders.rests().map((rest) => this.read(rest)));
  readonly isBusy = computed(() => this.running().size > 0);

  /** For a page that shows them: they are read often until it is left. */
  follow(): void {
    this.orders.retain();
    inject(DestroyRef).onDestroy(() => {
      this.orders.release();
      this.toast.hide();
    });
  }

  /** How it stands, in words. */
  textOf({ state, until }: Pick<Branch, 'state' | 'until'>): string {
    return until ? this.say('STATE_UNTIL', { time: until }) : this.say(`STATE_${state.toUpperCase()}`);
  }

  async open(branches: readonly Branch[]): Promise<void> {
    if (!this.isBusy()) await this.change(branches, 'OPEN');
  }

  /** Without minutes for the rest of the day, or until somebody opens them. */
  async close(branches: readonly Branch[], minutes = 0): Promise<void> {
    if (!this.isBusy()) await this.change(branches, closingWord(branches, minutes), minutes);
  }

  /** Tells why a branch can't be changed now. */
  explain(platform: OrderPlatform): void {
    this.toasts.info(this.say('LOCKED', { name: PLATFORMS[platform].label }));
  }

  private read(rest: PlatformRestaurant): Branch {
    const { platform, id, platformRestaurantId, remoteId, name } = rest;
    const key = `${platform}:${id || platformRestaurantId || remoteId}`;
    const told = stateOf(rest);
    const change = this.changes().get(key);
    const isBelieved = !!change && Date.now() - change.at < BELIEVED_MS;
    const state = this.troubled().has(platform) ? 'error' : isBelieved ? change.state : told;
    const target = this.running().get(key);
    return {
      key,
      rest,
      name: name || remoteId || this.say('RESTAURANT_FALLBACK'),
      state,
      until: change?.state === state && Date.now() < change.opensAt ? change.until : '',
      target: target ? target.state === 'open' : null,
    };
  }

  private async change(
    branches: readonly Branch[],
    word: string,
    minutes = 0,
    isUndo = false,
  ): Promise<void> {
    if (!branches.length) return;
    const opensAt = minutes && Date.now() + minutes * MINUTE_MS;
    const until = opensAt ? formatAppDate(opensAt, 'time') : '';
    const change: Change = { state: stateAfter(word), until, opensAt, at: Date.now() };
    const keys = branches.map(({ key }) => key);
    this.running.update((all) => new Map([...all, ...keys.map((key) => [key, change] as const)]));
    const results = await Promise.all(
      branches.map(({ rest }) => this.orders.setRestStatus(rest, word, minutes || undefined)),
    );
    this.running.update((all) => new Map([...all].filter(([, one]) => one !== change)));

    const done = branches.filter((_, place) => results[place].ok);
    const taken = { ...change, at: Date.now() };
    this.changes.update((all) => new Map([...all, ...done.map(({ key }) => [key, taken] as const)]));
    const failure = results.find(({ ok }) => !ok);
    if (failure) this.toasts.error(failure.message || this.say('UPDATE_FAILED', { name: nameOf(branches) }));
    if (!done.length) return;
    if (isUndo) this.toast.show(this.say('UNDONE'));
    else this.toast.show(this.titleOf(done, change), this.detailOf(done, change), () => void this.undo(done));
  }

  /** `before` are the branches as they were. */
  private async undo(before: readonly Branch[]): Promise<void> {
    const wereOpen = before.filter(({ state }) => state === 'open');
    const others = before.filter(({ state }) => state !== 'open');
    await Promise.all([
      this.change(wereOpen, 'OPEN', 0, true),
      this.change(others, closingWord(others), 0, true),
    ]);
  }

  private titleOf(done: readonly Branch[], { state }: Change): string {
    const key = state === 'open' ? 'DONE_OPEN' : 'DONE_CLOSED';
    const [{ name }] = done;
    return done.length > 1 ? this.say(`${key}_MANY`, { count: done.length }) : this.say(key, { name });
  }

  private detailOf([{ rest }]: readonly Branch[], { state, until }: Change): string {
    if (state === 'today') return this.say('UNTIL_TODAY');
    return until ? this.say('UNTIL_TIME', { time: until }) : PLATFORMS[rest.platform].label;
  }

  private say(key: string, params?: Record<string, string | number>): string {
    return this.translations.text(`${TEXTS}${key}`, params);
  }
}

function stateOf({ isOpen, availabilityState }: PlatformRestaurant): BranchState {
  const word = availabilityState.toUpperCase();
  if (isOpen || word === 'OPEN') return 'open';
  if (word === 'CLOSED_TODAY') return 'today';
  return word.startsWith('CLOSED') ? 'closed' : 'unknown';
}

/** All of one platform. */
function closingWord([first]: readonly Branch[], minutes = 0): string {
  if (!first || !closesForAWhile(first.rest.platform)) return 'CLOSED';
  return minutes ? 'CLOSED_UNTIL' : 'CLOSED_TODAY';
}

const stateAfter = (word: string): BranchState =>
  word === 'OPEN' ? 'open' : word === 'CLOSED_TODAY' ? 'today' : 'closed';

/** Of the branch, or the platform of several. */
const nameOf = ([first, second]: readonly Branch[]): string =>
  second ? PLATFORMS[first.rest.platform].label : first.name;
