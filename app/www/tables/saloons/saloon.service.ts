import { Injectable, computed, inject, signal } from '@angular/core';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { Translations } from '../../core/languages/translations';
import { listOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { pauseFor } from '../../core/requests/pause-for';
import { Retries } from '../../core/requests/retries';
import { CallOptions, ServerCalls, silently } from '../../core/requests/server-calls';
import { orNone } from '../../core/requests/server-failures';
import { Toasts } from '../../core/toasts/toasts';
import { LiveDesks } from './live-desks';
import { Saloon, SaloonWithDesks, readSaloon, readSaloonWithDesks } from './saloon';
import { sameRecord } from '../../core/records/same-record';
import { sharedRun } from './shared-run';

/** Events keep a saloon that was just read up to date. */
const FRESH_MS = 1000;
/** On a busy evening tables change many times a second. */
const RECOUNT_MS = 1000;
/** What the person was told of is tried again after a moment. */
const RETRY_MS = 2000;

/** The saloons of the business, and the one on the screen with its desks. */
@Injectable({ providedIn: 'root' })
export class SaloonService {
  private readonly calls = inject(ServerCalls);
  private readonly channel = inject(GlobalSocketHandler);
  private readonly live = inject(LiveDesks);
  private readonly retries = inject(Retries);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly list = signal<readonly Saloon[]>([], { equal: sameRecord });
  private readonly selectedId = signal('');
  /** Of the selected saloon; while there is none, of the list. */
  private readonly desksState = signal<'loading' | 'shown' | 'failed'>('shown');
  /** Counts the changes of the selection, so that no answer undoes one that was made since its request. */
  private selections = 0;
  /** When the question left whose answer is the list, and when the session began: older answers are too late. */
  private listAsked = 0;
  private sessionBegan = 0;
  private listsUnderWay = 0;
  private shownSince = -FRESH_MS;
  /** Somebody has come to the tables in this session. */
  private isInUse = false;

  /** In the server's order, platforms included. The counts of the selected one follow its desks. */
  readonly saloons = computed(() => {
    const selected = this.desksState() === 'shown' && this.selectedId();
    if (!selected) return this.list();
    const counts = { desk_count: this.desks().length, busy_desk_count: this.live.busyCount() };
    return this.list().map((saloon) => (saloon._id === selected ? { ...saloon, ...counts } : saloon));
  });
  readonly selectedSaloonId = this.selectedId.asReadonly();
  readonly selectedSaloon = computed(
    () => this.saloons().find((saloon) => saloon._id === this.selectedId()) ?? null,
  );
  /** The desks of the selected saloon, each with a signal of its own. */
  readonly desks = this.live.all;
  readonly saloonSelectionLoading = computed(() => this.desksState() === 'loading');
  /** The saloons or the desks could not be read. `refreshTables` tries again. */
  readonly saloonSelectionFailed = computed(() => this.desksState() === 'failed');

  /** Keeps the selected saloon as long as it is listed, else selects the first. */
  async fetchSaloons({ silent = false } = {}): Promise<readonly Saloon[]> {
    const params = { rest_id: this.calls.restId() };
    const asked = this.live.ask();
    this.isInUse = true;
    this.listsUnderWay++;
    const isByItself = silent && this.saloonSelectionFailed();
    if (!this.selectedId() && !isByItself) this.desksState.set('loading');
    try {
      const options = { silent, ownToast: true };
      const saloons = await this.calls.get(environment.get_saloons_url, params, readSaloons, options);
      if (asked > Math.max(this.listAsked, this.sessionBegan)) this.takeList(saloons, asked);
      return saloons;
    } catch (error) {
      if (asked > this.sessionBegan) this.giveUpOn('');
      if (!silent) this.say('SALOON.FETCH_LIST_FAILED');
      throw error;
    } finally {
      this.listsUnderWay--;
    }
  }

  /** Reads a saloon with its desks, and selects it unless somebody has chosen another one meanwhile. */
  async fetchSaloon(saloonId: string, { silent = false } = {}): Promise<SaloonWithDesks | null> {
    const asked = this.live.ask();
    const { selections } = this;
    try {
      const saloon = await this.readSaloon(saloonId, { silent, ownToast: true });
      if (!saloon) this.giveUpOn(saloonId);
      else if (asked > this.sessionBegan) this.takeSaloon(saloon, asked, selections === this.selections);
      return saloon;
    } catch (error) {
      this.giveUpOn(saloonId);
      if (!silent) this.say('SALOON.FETCH_DETAIL_FAILED');
      throw error;
    }
  }

  /** A look into a saloon that changes nothing on the screen. */
  peekSaloon(saloonId: string, options?: CallOptions): Promise<SaloonWithDesks | null> {
    return this.readSaloon(saloonId, options);
  }

  /** The other rooms as far as they answer, without the platforms': no ticket says from which room it comes. */
  async peekOtherRooms(saloonId: string): Promise<SaloonWithDesks[]> {
    const others = this.saloons().filter(({ _id, type }) => _id !== saloonId && !type);
    const rooms = await Promise.all(
      others.map(({ _id }) => this.readSaloon(_id, silently).catch(() => null)),
    );
    return rooms.filter((room) => room !== null);
  }

  /** Brings the list up to date in the background, however long that takes. */
  readonly refreshSaloonsSilently = sharedRun(async () => {
    if (this.isInUse) await this.retries.untilDone(() => this.refreshList());
  });

  /** The same for what others do all the time: once a second at most. */
  readonly recountSaloons = sharedRun(async () => {
    await this.refreshSaloonsSilently();
    await pauseFor(RECOUNT_MS);
  });

  /** The desks of the selected saloon alone. */
  readonly refreshDesksSilently = sharedRun(async () => {
    if (this.isInUse) await this.retries.untilDone(() => this.refreshDesks());
  });

  /** The desks of the selected saloon too. */
  readonly refreshSelectedSaloonSilently = sharedRun(async () => {
    if (!this.isInUse) return;
    await this.retries.untilDone(async () => {
      await this.fetchSaloons({ silent: true });
      await this.refreshDesks();
    });
  });

  /** For whoever comes to the tables. What is on its way or has just come is not asked for again. */
  async refreshTables(): Promise<void> {
    const isFresh = this.selectedId() && performance.now() - this.shownSince < FRESH_MS;
    if (isFresh || this.listsUnderWay || this.saloonSelectionLoading()) return;
    const saloonId = this.selectedId();
    if (saloonId && this.saloonSelectionFailed()) return this.open(saloonId);
    const request = saloonId ? this.fetchSaloon(saloonId) : this.fetchSaloons();
    await request.catch(() => undefined); // The person has been told.
  }

  /** The last tap counts, also while another saloon still loads. */
  selectSaloon({ _id }: Pick<Saloon, '_id'>): void {
    if (_id !== this.selectedId() || this.saloonSelectionFailed()) this.open(_id);
  }

  /** Another owner or staff member signs in. */
  resetState(): void {
    this.select('');
    this.list.set([]);
    this.sessionBegan = this.live.ask();
    this.isInUse = false;
  }

  private async refreshList(): Promise<void> {
    await this.fetchSaloons({ silent: true });
    const listed = this.list().find(({ _id }) => _id === this.selectedId())?.desk_count ?? null;
    const isShown = this.desksState() === 'shown';
    if (isShown && listed !== null && listed !== this.desks().length) await this.refreshDesks();
  }

  private async refreshDesks(): Promise<void> {
    if (this.selectedId()) await this.fetchSaloon(this.selectedId(), { silent: true });
  }

  private takeList(saloons: readonly Saloon[], asked: number): void {
    this.listAsked = asked;
    this.list.set(saloons);
    if (saloons.some(({ _id }) => _id === this.selectedId())) return;
    if (saloons.length) this.open(saloons[0]._id);
    else this.select('');
  }

  private takeSaloon({ desks, ...saloon }: SaloonWithDesks, asked: number, maySelect: boolean): void {
    // The list may have counted its desks since.
    if (asked > this.listAsked)
      this.list.update((list) =>
        list.map((known) => (known._id === saloon._id ? (saloon as Saloon) : known)),
      );
    // Read once more after joining its room: changes made before may have passed unheard.
    if (maySelect && saloon._id !== this.selectedId()) this.open(saloon._id, { silent: true });
    if (saloon._id !== this.selectedId()) return;
    this.live.show(desks, asked);
    this.desksState.set('shown');
    this.shownSince = performance.now();
  }

  private open(saloonId: string, options?: { silent: boolean }): void {
    this.select(saloonId);
    this.desksState.set('loading');
    this.channel.joinSaloonRoom(saloonId, ({ ok }) => {
      if (!ok) console.warn('Socket join saloon failed/delayed');
    });
    this.fetchSaloon(saloonId, options).catch(() => undefined); // The person has been told.
  }

  private select(saloonId: string): void {
    this.selections++;
    // The saloon that is left keeps the counts of its desks until the list is read again.
    this.list.set(this.saloons());
    // An answer on its way may be older than what this till has heard of these desks.
    const isChange = !!saloonId && !!this.selectedId();
    if (isChange && this.listsUnderWay) void this.refreshSaloonsSilently();
    this.live.clear();
    this.selectedId.set(saloonId);
    this.desksState.set('shown');
  }

  /** The person can ask again at once; by itself it comes as soon as the server answers. */
  private giveUpOn(saloonId: string): void {
    if (saloonId !== this.selectedId() || !this.saloonSelectionLoading()) return;
    this.desksState.set('failed');
    void this.retries.pause(RETRY_MS).then(() => this.refreshSelectedSaloonSilently());
  }

  /** Once, however often it happens in a row. */
  private say(failure: string): void {
    this.toasts.error(this.translations.text(failure), { id: failure });
  }

  /** Null when there is no such saloon. */
  private async readSaloon(saloonId: string, options?: CallOptions): Promise<SaloonWithDesks | null> {
    if (!saloonId) throw new Error('Saloon ID missing');
    const params = { saloon_id: saloonId };
    return orNone(this.calls.get(environment.get_saloon_url, params, readSaloonWithDesks, options));
  }
}

const readSaloons = (data: unknown): Saloon[] =>
  listOf(data)
    .map(readSaloon)
    .filter((saloon) => saloon !== null);
