/*
 * Loads the business's marketplace account into editable signals, and posts what was typed either
 * to try it or to keep it. `stored` holds the server's last answer and the field signals hold the
 * draft; `apply` copies the one into the other after a load and after a save. Trying and saving
 * both go through `run`, which checks the draft, builds the body and lets one request run at a
 * time. Until a load has succeeded `stored` is null, and `run` returns without doing anything.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  computed,
  effect,
  inject,
  signal,
} from '@angular/core';
import { formatAppDate } from '../../../core/formats/app-date';
import { TextParams, TranslatePipe, Translations } from '../../../core/languages/translations';
import { recordOf, textOf } from '../../../core/records/server-record';
import { askAgain } from '../../../core/requests/retries';
import { environment } from '../../../core/requests/environment';
import { LONG_WAIT_MS, ServerCalls } from '../../../core/requests/server-calls';
import { ServerAnswer } from '../../../core/requests/server-failures';
import { Toasts } from '../../../core/toasts/toasts';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { HeroBandComponent } from '../../../shell/settings/hero-band.component';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../../shell/settings/settings-page.component';
import { SwitchRowComponent } from '../../../shell/settings/switch-row.component';
import { BusyButtonComponent } from '../../../shell/widgets/busy-button.component';
import { EmptyStateComponent } from '../../../shell/widgets/empty-state.component';
import { focusWrongField } from '../../../shell/widgets/focus-wrong-field';
import { TextFieldComponent } from '../../../shell/widgets/text-field.component';
import { ServiceWords } from '../service-words';
import {
  MARKETPLACE_SWITCHES,
  MarketplaceSettings,
  MarketplaceSwitch,
  MarketplaceSwitches,
  marketplaceBody,
  readMarketplaceSettings,
} from './marketplace-settings';

const TEXTS = 'SETTINGS.MARKETPLACE_PAGE.';
const ADDRESS = `${environment.baseURL}/trendyol_eticaret`;
/**
 * The load, the trial and the save all pass these, and each shows its own toast when it fails.
 */
const options = { ownToast: true, waitMs: LONG_WAIT_MS };

/** Some answers are the account itself, without an envelope's data. */
const readAnswer = (data: unknown, { whole }: ServerAnswer) => readMarketplaceSettings(data ?? whole);

/** The business's account at the Trendyol marketplace. Nothing holds until it is saved; it can be tried before. */
@Component({
  selector: 'app-trendyol-eticaret-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BusyButtonComponent,
    EmptyStateComponent,
    HeroBandComponent,
    LineIconComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    SwitchRowComponent,
    TextFieldComponent,
    TranslatePipe,
  ],
  templateUrl: './trendyol-eticaret-page.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class TrendyolEticaretPageComponent {
  private readonly calls = inject(ServerCalls);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly words = inject(ServiceWords);

  protected readonly rows = MARKETPLACE_SWITCHES.map((key) => ({ key, title: TEXTS + key.toUpperCase() }));
  protected readonly stored = signal<MarketplaceSettings | null>(null);
  protected readonly isLoading = signal(false);
  protected readonly running = signal<'test' | 'save' | null>(null);

  protected readonly sellerId = signal('');
  protected readonly apiKey = signal('');
  protected readonly apiSecret = signal('');
  /**
   * Reading null yields the defaults for missing settings, so the switches are complete before the
   * load: `aktif` and `stok_dus` on, the other two off.
   */
  protected readonly switches = signal<MarketplaceSwitches>(readMarketplaceSettings(null).switches);
  /** By field, the key of what is wrong. */
  protected readonly problem = signal<{ sellerId?: string; apiKey?: string; apiSecret?: string }>({});

  /**
   * A known sync time wins over `isLinked`; only without one does the link decide between the two
   * other texts.
   */
  protected readonly state = computed(() => {
    const stored = this.stored();
    if (stored?.lastSync) return this.say('LAST_SYNC', { time: formatAppDate(stored.lastSync) });
    return this.say(stored?.isLinked ? 'NEVER_SYNCED' : 'NOT_LINKED');
  });
  /**
   * Before the load the defaults leave both parts empty, so there are no warnings. All the other
   * businesses share one line: with A opening checks and B not, it names "A (…), B".
   */
  protected readonly warnings = computed(() => {
    const { lastError = '', others = [] } = this.stored() ?? {};
    const names = others.map(({ name, opensChecks }) =>
      opensChecks ? `${name} (${this.say('OPENS_CHECKS')})` : name,
    );
    return [
      ...(lastError ? [this.say('SYNC_ERROR', { error: lastError })] : []),
      ...(names.length ? [this.say('ALSO_AT', { names: names.join(', ') })] : []),
    ];
  });

  constructor() {
    void this.load();
    // Keeps the seller's number to digits however it is typed or pasted: "12a-3" is set to "123".
    // That write runs the effect once more, which then finds nothing left to strip and stops.
    effect(() => {
      const digits = this.sellerId().replace(/\D/g, '');
      if (digits !== this.sellerId()) this.sellerId.set(digits);
    });
  }

  protected async load(): Promise<void> {
    this.isLoading.set(true);
    try {
      const params = { rest_id: this.calls.restId() };
      // When this fails, `stored` stays as it was, so after a failed first load `run` still
      // refuses to work.
      this.apply(await this.calls.get(`${ADDRESS}/settings`, params, readAnswer, options));
    } catch (error) {
      this.toasts.error(this.words.whyNot(error, `${TEXTS}LOAD_FAILED`));
    }
    this.isLoading.set(false);
  }

  /** With what was typed, which is not saved. */
  protected async test(): Promise<void> {
    // The message is read from the answer's data, or from the whole answer when the data is no
    // record.
    const readWord = (data: unknown, { whole }: ServerAnswer) => textOf((recordOf(data) ?? whole)['mesaj']);
    await this.run('test', 'TEST_FAILED', async (body) => {
      const word = await this.calls.post(this.addressOf('test'), body, readWord, options);
      this.toasts.success(word || this.say('TEST_OK'));
    });
  }

  protected async save(submit: Event): Promise<void> {
    submit.preventDefault();
    await this.run('save', 'SAVE_FAILED', async (body) => {
      const url = this.addressOf('settings');
      // The address and body are made once, so a repeated try posts the same thing. The server's
      // answer then becomes the new draft, which also empties the two key fields.
      this.apply(await askAgain(() => this.calls.post(url, body, readAnswer, options)));
      this.toasts.success(this.say('SAVED'));
    });
  }

  /**
   * Changes the draft alone; the server hears of it with the next trial or save.
   */
  protected flip(key: MarketplaceSwitch, isOn: boolean): void {
    this.switches.update((switches) => ({ ...switches, [key]: isOn }));
  }

  /**
   * Replaces the whole draft, including anything typed meanwhile. Key and secret are emptied
   * rather than filled in, and `run` knows how to read an empty field.
   */
  private apply(stored: MarketplaceSettings): void {
    this.stored.set(stored);
    this.sellerId.set(stored.sellerId);
    this.apiKey.set('');
    this.apiSecret.set('');
    this.switches.set(stored.switches);
  }

  private async run(
    what: 'test' | 'save',
    failed: string,
    work: (body: object) => Promise<void>,
  ): Promise<void> {
    const stored = this.stored();
    // `running` is set further down before the first await, so a second click finds it set and
    // ends here.
    if (!stored || this.running()) return;
    const [sellerId, typedKey, apiSecret] = [this.sellerId(), this.apiKey().trim(), this.apiSecret().trim()];
    // An empty key field means that the stored key stays, so that one is sent again. An empty
    // secret is sent empty, and passes the check below only if the server already has one.
    const apiKey = typedKey || stored.apiKey;
    // Spreading `false` adds nothing, so a good draft leaves an empty object and clears the
    // earlier problems. The seller's number needs 1 to 15 digits; with an empty number and no key
    // typed or stored, both fields are marked at once.
    this.problem.set({
      ...(!/^\d{1,15}$/.test(sellerId) && { sellerId: `${TEXTS}ERR_SELLER_ID` }),
      ...(!apiKey && { apiKey: `${TEXTS}ERR_KEYS` }),
      ...(!apiSecret && !stored.hasSecret && { apiSecret: `${TEXTS}ERR_KEYS` }),
    });
    if (Object.keys(this.problem()).length) return focusWrongField(this.element);
    this.running.set(what);
    try {
      // The environment and store front come from `stored`, as this page has no signals for them.
      await work(marketplaceBody(stored, { sellerId, apiKey, apiSecret, switches: this.switches() }));
    } catch (error) {
      this.toasts.error(this.words.whyNot(error, TEXTS + failed));
    }
    // Reached after a failure too, since the catch throws nothing on; otherwise no further trial
    // or save could start.
    this.running.set(null);
  }

  /**
   * Both posts name the business in the address, as the body holds the account alone.
   */
  private addressOf(path: string): string {
    return `${ADDRESS}/${path}?rest_id=${encodeURIComponent(this.calls.restId())}`;
  }

  private say(key: string, params?: TextParams): string {
    return this.translations.text(TEXTS + key, params);
  }
}
