/*
 * Shows the log of the selected desk's check as visits grouped by day, with figures and a filter.
 * The constructor starts `refresh`, which empties the list and reads page 1; `loadMore` reads the
 * page after the last one that succeeded. Both go through `read`, which appends to `historyItems`,
 * and the timelines, the empty state and the open time are computed from that signal. User names
 * are made alike before a timeline is built, because visits are matched by the text of the user.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output, signal } from '@angular/core';
import { PaymentMethodsService } from '../../checkout/methods/payment-methods.service';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { DeskEvent } from '../../core/events/desk-event';
import { DeskEventPage } from '../../core/events/events-api.service';
import { checkIdentity } from '../../checks/check-identity';
import { CheckHistory } from '../../checkout/books/check-history';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { formatAppDate } from '../../core/formats/app-date';
import { formatAppPercent } from '../../core/formats/app-number';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { getCurrentLocale } from '../../core/languages/current-locale';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { toggled } from '../../core/records/changed-copies';
import { textOf } from '../../core/records/server-record';
import { serverNow } from '../../core/session/server-clock';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LineIconName } from '../../shell/drawings/line-icons';
import { LayoutService } from '../../shell/layout/layout.service';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { TableService } from '../../tables/desks/table.service';
import { DeskHistoryHelpers, HistoryEntry, HistoryKind } from './history-entry';
import { HistoryFilter, HistoryVisit, buildDeskHistoryTimeline, parseEventDate } from './history-timeline';

/**
 * A new `HistoryKind` does not compile until it has an icon here.
 */
const HISTORY_KIND_ICONS: Readonly<Record<HistoryKind, LineIconName>> = {
  open: 'dining',
  add: 'plus',
  delete: 'minus',
  price: 'tag',
  ikram: 'gift',
  discount: 'percent',
  discount_remove: 'percent',
  kuver: 'users',
  move: 'move',
  payment: 'wallet',
  refund: 'wallet',
  other: 'more',
};

/** Who did what on the open desk's check, when and for how much. */
@Component({
  selector: 'app-history-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppNumberPipe,
    CloseButtonComponent,
    EmptyStateComponent,
    LineIconComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './history-modal.component.html',
  styleUrls: ['../../shell/window/two-panes.css', './history-modal.component.css'],
})
export class HistoryModalComponent {
  protected readonly layout = inject(LayoutService);
  private readonly history = inject(CheckHistory);
  private readonly methods = inject(PaymentMethodsService);
  private readonly storage = inject(TokenStorageService);
  private readonly translations = inject(Translations);
  protected readonly desk = inject(TableService).selectedTable;

  readonly closed = output<void>();

  protected readonly filters: readonly HistoryFilter[] = ['all', 'items', 'payments', 'discounts'];
  protected readonly icons = HISTORY_KIND_ICONS;

  /**
   * The raw events as they were read. Their order does not matter, since the timeline sorts them
   * by date.
   */
  private readonly historyItems = signal<readonly DeskEvent[]>([]);
  protected readonly historyLoading = signal(false);
  protected readonly loadingMore = signal(false);
  protected readonly historyFailed = signal(false);
  protected readonly hasMore = signal(false);
  /**
   * The last page that was read successfully.
   */
  private page = 1;
  protected readonly filter = signal<HistoryFilter>('all');
  protected readonly expandedIds = signal<ReadonlySet<string>>(new Set());
  /** What lasts is counted up to here, and does not move while somebody reads. */
  private readonly now = signal(new Date(serverNow()));

  private readonly helpers: DeskHistoryHelpers = {
    // `index` is a position in `PAYMENT_METHODS`; one beyond the list is shown as its bare number.
    paymentLabel: (index) => {
      const method = PAYMENT_METHODS[index];
      return method ? this.methods.getDisplayLabel(method) : String(index);
    },
    list: (texts) => new Intl.ListFormat(getCurrentLocale(), { type: 'conjunction' }).format(texts),
  };
  /**
   * Enter and leave are paired by user, so one person under two spellings would fall apart into
   * two visits.
   */
  private readonly named = computed(() =>
    this.historyItems().map((event) => ({ ...event, user: this.nameOf(event.user) })),
  );
  protected readonly fullTimeline = computed(() => buildDeskHistoryTimeline(this.named(), this.helpers));
  /**
   * Without a filter the timeline already built is used again.
   */
  protected readonly timeline = computed(() =>
    this.filter() === 'all'
      ? this.fullTimeline()
      : buildDeskHistoryTimeline(this.named(), this.helpers, this.filter()),
  );
  /**
   * Also true after a failed first page; `historyFailed` tells the two apart.
   */
  protected readonly isEmpty = computed(() => !this.historyLoading() && !this.historyItems().length);
  /**
   * Until an opening entry is among the loaded events, the date of the check itself stands in.
   * Without either date the result is null, and an opening later than `now` gives 0.
   */
  protected readonly openMinutes = computed(() => {
    const opened = this.fullTimeline().opened?.date ?? parseEventDate(this.desk()?.adisyon['date']);
    return opened && Math.max(0, minutesBetween(opened, this.now()));
  });

  constructor() {
    // `read` catches its own failures, so nothing has to wait for this promise.
    void this.refresh();
  }

  protected async refresh(): Promise<void> {
    if (this.historyLoading()) return;
    this.now.set(new Date(serverNow()));
    this.historyLoading.set(true);
    this.historyFailed.set(false);
    // `read` only appends, so events without an id would otherwise be listed twice after a
    // refresh.
    this.historyItems.set([]);
    await this.read(1);
    this.historyLoading.set(false);
  }

  protected async loadMore(): Promise<void> {
    // `page` moves only after a read, so a second tap meanwhile would ask for the same page again.
    if (this.loadingMore()) return;
    this.loadingMore.set(true);
    await this.read(this.page + 1);
    this.loadingMore.set(false);
  }

  protected toggleEntry({ id }: HistoryEntry): void {
    this.expandedIds.update((ids) => toggled(ids, id));
  }

  /**
   * Empty parts drop out, and so does a percentage of 0. With 10 percent, no key and the summary
   * "Esnaf", the result is the formatted percentage, a comma and "Esnaf".
   */
  protected entrySummary({ percent, summaryKey, summaryParams, summary }: HistoryEntry): string {
    const words = summaryKey && this.translations.text(summaryKey, summaryParams);
    return [percent && formatAppPercent(percent), words, summary].filter(Boolean).join(', ');
  }

  protected formatTime(date: Date): string {
    return formatAppDate(date, 'time');
  }

  protected formatDay(date: Date): string {
    const day = date.toDateString();
    // A copy, because `setDate` changes the date in place and would move `now` itself. On the
    // first of a month it rolls back to the last day of the month before.
    const yesterday = new Date(this.now());
    yesterday.setDate(yesterday.getDate() - 1);
    if (day === this.now().toDateString()) return this.translations.text('ORDERS_V2.HISTORY.TODAY');
    if (day === yesterday.toDateString()) return this.translations.text('ORDERS_V2.HISTORY.YESTERDAY');
    return date.toLocaleDateString(getCurrentLocale(), { day: 'numeric', month: 'long' });
  }

  /**
   * 135 minutes give h = 2 and m = 15; 45 give h = 0 and so the text with minutes alone.
   */
  protected formatDuration(minutes: number): string {
    const [h, m] = [Math.floor(minutes / 60), minutes % 60];
    return this.translations.text(`ORDERS_V2.HISTORY.${h ? 'HOURS_MINUTES' : 'MINUTES'}`, { h, m });
  }

  /**
   * Null without an end. A finished visit of 20 seconds rounds to 0 and is told as 1 minute.
   */
  protected visitMinutes({ start, end }: HistoryVisit): number | null {
    return end && Math.max(1, minutesBetween(start, end));
  }

  /** The check may have stood on another table before. */
  protected visitDeskTag({ deskName }: HistoryVisit): string {
    return deskName === this.desk()?.name ? '' : deskName;
  }

  private async read(page: number): Promise<void> {
    try {
      const { items: told, hasNext } = await this.fetchPage(page);
      // The last event of the last page is the oldest, so only there is the arrival before it
      // looked up. That lookup has its own catch, so its failure does not cost the page just read.
      const items = hasNext ? told : [...told, ...(await this.findArrival(told.at(-1)).catch(() => []))];
      // What was done meanwhile has pushed some events on to the next page.
      const known = new Set(this.historyItems().map(idOf));
      // Events without an id cannot be compared and are kept.
      const more = items.filter((event) => !idOf(event) || !known.has(idOf(event)));
      this.historyItems.update((events) => [...events, ...more]);
      this.hasMore.set(hasNext);
      this.page = page;
    } catch {
      // Events of earlier pages stay in the list.
      this.historyFailed.set(true);
      this.hasMore.set(false);
    }
  }

  /** Whoever has opened the check came to the table before. */
  private async findArrival(first?: DeskEvent): Promise<readonly DeskEvent[]> {
    // A log that already begins with an arrival needs no other.
    const before = first && first.action !== 'desk.enter' ? await this.history.before(first) : undefined;
    const hasCome = before?.action === 'desk.enter' && !before.adisyon_number;
    // Compared by display name, as the two events may spell the user differently. `first` is set
    // whenever `hasCome` holds, since `before` is asked for only with it.
    return hasCome && this.nameOf(before.user) === this.nameOf(first!.user) ? [before] : [];
  }

  private async fetchPage(page: number): Promise<DeskEventPage> {
    const desk = this.desk();
    // The log of a table without a check is that of guests who have gone.
    const isOpen = !!desk && (!!checkIdentity(desk) || !!textOf(desk.adisyon['date']));
    // Without a check nothing is asked of the log, and the list ends empty without counting as
    // failed.
    return isOpen ? this.history.page(desk, page) : { items: [], hasNext: false };
  }

  /** Some events know a member of the staff by the short name, others by the full one. */
  private nameOf(user: string): string {
    // Users are looked up by email; a text that matches none, such as a name already resolved,
    // comes back unchanged.
    const member = this.storage.getRest()?.personels?.find(({ email }) => email === user);
    return member?.name || member?.full_name || user;
  }
}

const idOf = ({ id, _id }: DeskEvent): string => textOf(id) || textOf(_id);

/**
 * Rounded, so 90 seconds are 2 minutes; negative when `end` lies before `start`, which both
 * callers cut off.
 */
const minutesBetween = (start: Date, end: Date): number =>
  Math.round((end.getTime() - start.getTime()) / 60_000);
