import { Injectable, computed, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { PLATFORMS } from '../../checks/platforms/platforms';
import { TextParams } from '../../core/languages/translations';
import { ServerRecord, textOf } from '../../core/records/server-record';
import { identitiesOf } from '../../core/records/list-changes';
import { changedFields, sameRecord } from '../../core/records/same-record';
import { Refusal } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { OnlineOrdersService } from '../../online-orders/store/online-orders.service';
import { Edit, SettingsForm } from '../../shell/settings/settings-form';
import { Branch, Branches, isClosed } from '../branches/branches';
import { PlatformFields, READY_MINUTES, readPlatform, writePlatform } from './platform-fields';
import { NumberName, SwitchName, platformPageAt } from './platform-pages';
import { PlatformWords } from './platform-words';

/** A branch that the business has entered, with what its platform tells of it. */
export interface EnteredBranch {
  /** Tells it from the others: its code, mostly. */
  readonly id: string;
  readonly entry: ServerRecord;
  readonly code: string;
  readonly name: string;
  /** Null until the platform has told of it. */
  readonly live: Branch | null;
  readonly isOpen: boolean;
  /** How it stands, in words. */
  readonly text: string;
}

/** What the business has decided about the platform of this page, and how it changes that. */
@Injectable()
export class PlatformSettings {
  private readonly words = inject(PlatformWords);
  private readonly branches = inject(Branches);
  private readonly orders = inject(OnlineOrdersService);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);

  readonly page = platformPageAt(inject(ActivatedRoute).snapshot.paramMap.get('key')?.trim() ?? '');
  readonly info = PLATFORMS[this.page.platform];
  readonly form = new SettingsForm<PlatformFields>(
    (settings) => readPlatform(this.page, settings),
    (fields) => writePlatform(this.page, fields),
    // Tills take only a plain `true` for on, and read no account of the time before there were branches.
    { failed: `${this.page.texts}SAVE_FAILED`, renews: true, identity: (entry) => this.nameOf(entry) },
  );
  readonly value = this.form.value;

  readonly isTroubled = computed(() => this.branches.troubled().has(this.page.platform));
  /** Those that the platform tells of. */
  readonly live = computed(() =>
    this.branches.all().filter(({ rest }) => rest.platform === this.page.platform),
  );
  readonly entered = computed<readonly EnteredBranch[]>(() => {
    const { rests } = this.value();
    const ids = this.idsOf(rests);
    return rests.map((entry, place) => this.readBranch(entry, ids[place], place + 1));
  });
  readonly account = computed<ServerRecord>(() => this.value().rests[0] ?? {});
  readonly isConnected = computed(() =>
    this.page.fields.every(({ name, isRequired }) => !isRequired || textOf(this.account()[name])),
  );

  readonly summary = computed(() => {
    if (!this.value().enabled) return this.say('HERO_OFF');
    const { isAccount } = this.page;
    if (isAccount && !this.isConnected()) return this.say('HERO_NO_ACCOUNT');
    const all = isAccount ? this.live() : this.entered();
    if (!all.length) return this.say(isAccount ? 'HERO_CONNECTED' : 'HERO_NO_BRANCH');
    const count = all.length;
    const known = this.isTroubled() ? [] : isAccount ? this.live() : this.entered().map(({ live }) => live);
    const names = all.filter((_, place) => known[place] && isClosed(known[place])).map(({ name }) => name);
    if (names.length) return this.say('HERO_SOME_CLOSED', { count, names: names.join(', ') });
    const isAllOpen = known.length === count && known.every((branch) => branch?.state === 'open');
    return this.say(isAllOpen ? 'HERO_ALL_OPEN' : 'HERO_BRANCHES', { count });
  });

  say(key: string, params?: TextParams): string {
    return this.words.say(this.page.platform, key, params);
  }

  /** The label of a field of a branch. */
  fieldTitle(name: string): string {
    return this.say(`FIELD_${name.toUpperCase()}`);
  }

  /** What the branch goes by now that had this id in `before`: with another code it has another one, in the same place. */
  idSince(before: readonly EnteredBranch[], id: string): string {
    const now = this.entered();
    const place = before.findIndex((branch) => branch.id === id);
    const [was, is] = [before[place], now[place]];
    // One field is changed at a time. Of a branch that somebody has put into its place more differs.
    const isSame = was && is && Object.keys(changedFields(was.entry, is.entry)).length < 2;
    return isSame && now.length === before.length ? is.id : id;
  }

  async switch(name: SwitchName, isOn: boolean): Promise<void> {
    const change = { [name]: isOn } as Partial<PlatformFields>;
    const detail = `${this.say(rowTitles[name])}: ${this.say(isOn ? 'ON' : 'OFF')}`;
    const isSaved = await this.form.save(() => change, detail);
    if (isSaved && name === 'poller' && !isOn && this.page.isAccount)
      this.toasts.warning(this.say('POLLER_OFF_WARNING'));
  }

  choose(name: NumberName, value: number): void {
    const change = { [name]: value } as Partial<PlatformFields>;
    this.form.change(change, `${this.say(rowTitles[name])}: ${this.withUnit(name, value)}`);
  }

  /** One step of five minutes up or down. */
  stepReady(direction: number): void {
    const { least, most, step } = READY_MINUTES;
    const now = this.value().autoPrepareMinutes;
    const autoPrepareMinutes = Math.min(most, Math.max(least, now + direction * step));
    this.form.step({ autoPrepareMinutes }, this.say('READY_SAVED', { minutes: autoPrepareMinutes }));
  }

  withUnit(name: NumberName, count: number): string {
    return this.say(name === 'pollerSeconds' ? 'SECONDS' : 'MINUTES', { count });
  }

  add(entry: ServerRecord): Promise<boolean> {
    const isThere = (one: ServerRecord) => sameRecord(one, entry);
    const detail = textOf(entry['rest_name']) || textOf(entry[this.page.code]);
    return this.connect(
      // Asked again after a lost answer, the list may have it already.
      ({ rests }) => ({ rests: rests.some(isThere) ? rests : [...rests, entry] }),
      `${this.say('BRANCH_ADDED')}: ${detail}`,
    );
  }

  /** Of a branch, or of the account where there is one; `shown` is the value as people read it. */
  async changeField(
    branch: EnteredBranch | null,
    name: string,
    value: string,
    shown: string,
  ): Promise<boolean> {
    const isCode = name === this.page.code;
    return this.connect(
      ({ rests }) => {
        const entries = rests.length ? rests : [this.emptyEntry()];
        const place = branch ? this.idsOf(entries).indexOf(branch.id) : 0;
        // After a lost answer its new code may be there already.
        const isDone = isCode && entries.some((entry) => entry[name] === value);
        if (place < 0 && !isDone) throw new Refusal();
        const changed = (entry: ServerRecord) => ({ ...entry, [name]: value });
        return {
          rests: entries.map((entry, each) => (each === place ? changed(entry) : entry)),
        };
      },
      `${name === 'printer' ? this.say('PRINTER') : this.fieldTitle(name)}: ${shown}`,
    );
  }

  emptyEntry(): ServerRecord {
    return Object.fromEntries(
      [...this.page.fields.map(({ name }) => name), 'printer'].map((name) => [name, '']),
    );
  }

  remove(branch: EnteredBranch): void {
    this.form.change(
      ({ rests }) => {
        const ids = this.idsOf(rests);
        return { rests: rests.filter((_, place) => ids[place] !== branch.id) };
      },
      this.say('BRANCH_REMOVED', { name: branch.name }),
    );
  }

  /** After the one that prints where nobody has chosen any; with the chosen one, even when it is gone. */
  printers(chosen: string): { value: string; text: string }[] {
    const names = this.settings.getOrderReceiptPrinters().map(({ name }) => name);
    const all = chosen && !names.includes(chosen) ? [...names, chosen] : names;
    return [
      { value: '', text: 'SETTINGS.PLATFORM_PAGE.PRINTER_DEFAULT' },
      ...all.map((name) => ({ value: name, text: name })),
    ];
  }

  /** The platform may know the branch now. */
  private async connect(edit: Edit<PlatformFields>, detail: string): Promise<boolean> {
    const isSaved = await this.form.save(edit, detail);
    if (isSaved) this.orders.refresh();
    return isSaved;
  }

  private codeOf(entry: ServerRecord): string {
    return textOf(entry[this.page.code]);
  }

  /** Some were entered without a code. */
  private nameOf(entry: ServerRecord): string {
    return this.codeOf(entry) || textOf(entry['rest_name']) || '-';
  }

  private idsOf(rests: readonly ServerRecord[]): string[] {
    return identitiesOf(rests, (entry) => this.nameOf(entry));
  }

  private readBranch(entry: ServerRecord, id: string, no: number): EnteredBranch {
    const code = this.codeOf(entry);
    const isIt = (field: 'remoteId' | 'platformRestaurantId') => (one: Branch) =>
      !!code && one.rest[field] === code;
    const live = this.live().find(isIt('remoteId')) ?? this.live().find(isIt('platformRestaurantId')) ?? null;
    const name = textOf(entry['rest_name']) || live?.name || this.say('BRANCH_NO', { no });
    const unknown = this.isTroubled() ? 'STATE_ERROR' : 'STATE_UNKNOWN';
    return {
      id,
      entry,
      code,
      name,
      live: live && { ...live, name },
      isOpen: live?.state === 'open',
      text: live ? this.branches.textOf(live) : this.say(unknown),
    };
  }
}

/** The keys of the rows' titles; their descriptions stand beside them. */
export const rowTitles: Readonly<Record<SwitchName | NumberName, string>> = {
  enabled: 'ROW_ENABLED',
  autoAccept: 'ROW_AUTO_APPROVE',
  print: 'ROW_PRINT',
  forcePrinter: 'ROW_FORCE_PRINTER',
  showPlatformOnReceipt: 'ROW_SHOW_PLATFORM',
  extrasAsLines: 'ROW_EXTRAS',
  soundAlert: 'ROW_SOUND',
  autoOpen: 'ROW_AUTO_OPEN',
  autoPrepare: 'ROW_AUTO_READY',
  autoPrepareMinutes: 'ROW_READY_MINUTES',
  poller: 'ROW_POLLER',
  pollerSeconds: 'ROW_POLLER_SECONDS',
  preparationMinutes: 'ROW_PREP',
};
