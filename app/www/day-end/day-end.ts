import { Injectable, inject, signal } from '@angular/core';
import { formatAppDate } from '../core/formats/app-date';
import { Translations } from '../core/languages/translations';
import { ServerRecord, isSet, recordOf, textOf } from '../core/records/server-record';
import { ApiErrorTranslatorService } from '../core/requests/api-error-translator.service';
import { environment } from '../core/requests/environment';
import { pauseFor } from '../core/requests/pause-for';
import { EndedDay, ReportSearch } from '../core/requests/report-search';
import { Retries } from '../core/requests/retries';
import { LONG_WAIT_MS, NoAnswer, Refusal, ServerCalls, silently } from '../core/requests/server-calls';
import { StillUnknown } from '../core/requests/wait-for-write';
import { SessionStore } from '../core/session/session-stores';
import { serverNow } from '../core/session/server-clock';
import { TokenStorageService } from '../core/session/token-storage.service';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { Toasts } from '../core/toasts/toasts';
import { ReceiptPrinterService, canPrintHere } from '../devices/printing';
import { ConfirmService } from '../shell/window/confirm.service';
import { buildDailyReportBytes, buildProductSalesBytes } from './day-receipts';
import { dayOf, extractDailyDate } from './day-summary';

/** The figures of a busy day take their time, and the paper waits for them. */
const figures = { ...silently, waitMs: LONG_WAIT_MS };

/** By then a till that wanted to print has printed, or has given the receipt back. */
const ASK_AGAIN_MS = 15_000;
/** So often in a row a restarting server refuses without a word; more often it means it. */
const MOST_WORDLESS = 4;

/** Longer no end of a day waits for the books, which tell whether somebody else was faster. */
const BOOKS_MS = 3_000;
/** The server's clock is known here about as well as that. */
const SAME_TIME_MS = 60_000;

/** The message about an end in doubt. */
const UNKNOWN = 'day-end-unknown';

/** What was known when somebody was asked whether the day shall end. */
interface Attempt {
  heard: string;
  /** By the server's clock. */
  startedAt: number;
  /** The last ended day then; undefined where the books have not answered. */
  before?: EndedDay | null;
}

/** What became of a day's receipt here. */
type Outcome =
  | { is: 'printed'; withSales: boolean }
  /** Another till has printed it. */
  | { is: 'elsewhere' }
  | { is: 'failed'; error: unknown };

/** Ends the business day, and brings its receipt on paper once, whichever till hears of it. */
@Injectable({ providedIn: 'root' })
export class DayEnd implements SessionStore {
  private readonly calls = inject(ServerCalls);
  private readonly search = inject(ReportSearch);
  private readonly settings = inject(RestSettingsService);
  private readonly printer = inject(ReceiptPrinterService);
  private readonly storage = inject(TokenStorageService);
  private readonly retries = inject(Retries);
  private readonly confirm = inject(ConfirmService);
  private readonly toasts = inject(Toasts);
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly translations = inject(Translations);

  private readonly ending = signal(false);
  /** Whether somebody here has asked for the end of the day, and its receipt is not out yet. */
  readonly isEnding = this.ending.asReadonly();

  /** The id of the last ended day that the server has told of. */
  private lastHeard = '';
  /** Nobody knows yet what became of it. */
  private inDoubt: Attempt | null = null;

  /** What becomes of each day's receipt. Once it is out, nobody asks for it again: its till may be switched off by now. */
  private readonly jobs = new Map<string, Promise<Outcome>>();

  /** For whoever ends the day by hand: asks, ends it, and prints here. */
  async end(): Promise<void> {
    const asked: Attempt = { heard: this.lastHeard, startedAt: serverNow() };
    let before: Attempt['before'];
    this.search.lastEndedDay().then(
      (day) => (before = day),
      () => undefined,
    );
    const sure = await this.confirm.ask({
      title: this.translations.text('SETTINGS.END_DAY.BUTTON'),
      text: this.translations.text('SETTINGS.END_DAY.ARE_YOU_SURE_TO_END_DAILY'),
      confirm: this.translations.text('SETTINGS.END_DAY.BUTTON'),
    });
    if (!sure || this.ending()) return;
    this.ending.set(true);
    try {
      const attempt = await this.beforeSending({ ...asked, before });
      if (attempt) await this.endAndPrint(attempt);
    } finally {
      this.ending.set(false);
    }
  }

  /** What was sold since the end of a day belongs to the next one, which nobody here wants to end: then there is no attempt. */
  private async beforeSending(attempt: Attempt): Promise<Attempt | null> {
    const tooLong = pauseFor(BOOKS_MS).then(() => undefined);
    const now = await Promise.race([this.search.lastEndedDay().catch(() => undefined), tooLong]);
    const { inDoubt } = this;
    if (inDoubt && now === undefined) {
      this.sayUnknown();
      return null;
    }
    this.inDoubt = null;
    this.toasts.dismiss(UNKNOWN);
    if (inDoubt && now && hasEndedSince(inDoubt, now)) {
      const time = formatAppDate(now.endedAt);
      const ended = this.translations.text('SETTINGS.END_DAY.TOAST.ENDED_BEFORE', { time });
      this.toasts.info(ended);
      await this.printHere(ended, now.id);
      return null;
    }
    if (attempt.heard !== this.lastHeard || (now && hasEndedSince(attempt, now))) {
      this.toasts.info(this.translations.text('SETTINGS.END_DAY.TOAST.ENDED_MEANWHILE'));
      return null;
    }
    return now === undefined ? attempt : { ...attempt, before: now };
  }

  private async endAndPrint(attempt: Attempt): Promise<void> {
    const find = async () => {
      if (attempt.heard !== this.lastHeard) return this.lastHeard;
      const now = await this.search.lastEndedDay();
      return now && hasEndedSince(attempt, now) ? now.id : null;
    };
    const { session } = this.storage;
    let ended: unknown;
    try {
      ended = await this.settings.endDay(find);
    } catch (error) {
      // Of all else the person has read why.
      if (!(error instanceof StillUnknown) || session !== this.storage.session) return;
      this.inDoubt = attempt;
      return this.sayUnknown();
    }
    const report = recordOf(ended) ?? undefined;
    const id = report ? textOf(dayOf(report)['_id']) || textOf(report['gunluk_id']) : textOf(ended);
    if (report || id)
      await this.printHere(this.translations.text('SETTINGS.END_DAY.TOAST.SUCCESS'), id, report);
  }

  private sayUnknown(): void {
    const text = this.translations.text('SETTINGS.END_DAY.STILL_UNKNOWN');
    this.toasts.warning(text, { id: UNKNOWN, duration: Infinity });
  }

  /** For whoever has ended the day, stands here, and has read that it has `ended`. */
  private async printHere(ended: string, id: string, report?: ServerRecord): Promise<void> {
    // An office browser has no printer: the tills have heard of the day too, and one of them prints.
    if (!canPrintHere()) return;
    // What is said last covers what was said before: the day has ended all the same, only its paper is missing.
    const explain = (error: unknown) =>
      this.toasts.warning(ended, { description: this.whyNotPrinted(error) });
    if (!this.printer.isThere())
      return explain(new Error(this.translations.text('REPORTS.PAGE.PRINTER_IP_MISSING')));
    const { session } = this.storage;
    const outcome = await this.printOnce(id, report);
    if (session !== this.storage.session) return;
    if (outcome.is === 'failed') return explain(outcome.error);
    this.toasts.success(this.translations.text('SETTINGS.END_DAY.PRINTED'));
    if (outcome.is === 'printed' && !outcome.withSales)
      this.toasts.warning(this.translations.text('SETTINGS.END_DAY.PRODUCT_REPORT_FAILED'));
  }

  /** The server tells every till of an ended day. */
  dayEnded(notice: unknown): Promise<void> {
    const [id, restId] = [textOf(recordOf(notice)?.['gunluk_id']), textOf(recordOf(notice)?.['rest_id'])];
    const here = textOf(this.storage.getRest()?._id);
    if (!id || (restId && here && restId !== here)) return Promise.resolve();
    this.lastHeard = id;
    return this.printQuietly(id);
  }

  /** Prints the receipt of an ended day once more. */
  async reprint(id: string): Promise<void> {
    if (!this.printer.isThere()) {
      this.toasts.error(this.translations.text('REPORTS.PAGE.PRINTER_IP_MISSING'));
      return;
    }
    try {
      const report = await this.fetchDailyReport(id);
      await this.print(report);
      this.toasts.success(this.translations.text('REPORTS.PAGE.DAY_END_PRINTED'));
      if (!(await this.printSalesOf(report, id)))
        this.toasts.warning(this.translations.text('REPORTS.PAGE.PRODUCT_SALES_PRINT_FAILED'));
    } catch (error) {
      if (error instanceof Refusal)
        this.toasts.error(this.translations.text('REPORTS.PAGE.DAY_END_NOT_FOUND'));
      else this.toasts.error(this.whyNotPrinted(error));
    }
  }

  /** Prints what was sold between two days. Fails when the printer does. */
  printProductSales(sales: ServerRecord, days: { from: string; to: string }): Promise<void> {
    return this.printer.print(buildProductSalesBytes(sales, this.businessName(), days));
  }

  sessionEnded(): void {
    this.jobs.clear();
    this.inDoubt = null;
  }

  private async printQuietly(id: string): Promise<void> {
    const canPrint = this.printer.isInReach() && !this.settings.isReceiptPrintDisabled();
    const outcome = canPrint ? await this.printOnce(id) : null;
    if (outcome?.is === 'failed') console.warn('The receipt of the day was not printed:', outcome.error);
  }

  /** The news of the day's end may overtake the answer to whoever ended it: both hear what became of one job. */
  private printOnce(id: string, report?: ServerRecord): Promise<Outcome> {
    // A day without an id is known to nobody else: there is nothing to share out.
    if (!id) return this.printClaimed(id, report);
    const running = this.jobs.get(id);
    if (running) return running;
    const job = this.claimAndPrint(id, report).then((outcome) => {
      if (outcome.is === 'failed') this.jobs.delete(id);
      return outcome;
    });
    this.jobs.set(id, job);
    return job;
  }

  private async claimAndPrint(id: string, known?: ServerRecord): Promise<Outcome> {
    const isTaken = ['elsewhere', 'refused'].includes(await this.claim(id));
    if (isTaken && (await this.isPrintedElsewhere(id))) return { is: 'elsewhere' };
    const outcome = await this.printClaimed(id, known);
    if (outcome.is === 'failed') await this.giveBack(id);
    return outcome;
  }

  private async printClaimed(id: string, known?: ServerRecord): Promise<Outcome> {
    try {
      const report = known ?? (await this.fetchDailyReport(id));
      await this.print(report);
      return { is: 'printed', withSales: await this.printSalesOf(report, id) };
    } catch (error) {
      return { is: 'failed', error };
    }
  }

  /** Another till wanted to print it, and may have failed. */
  private async isPrintedElsewhere(id: string): Promise<boolean> {
    const { session } = this.storage;
    for (let wordless = 0; wordless < MOST_WORDLESS;) {
      await pauseFor(ASK_AGAIN_MS);
      if (session !== this.storage.session) return true;
      const claim = await this.claim(id);
      if (claim === 'here' || claim === 'elsewhere') return claim === 'elsewhere';
      if (claim === 'refused') wordless++;
    }
    return true;
  }

  /** A till that gets no answer, or an error, prints all the same: two receipts are better than none. */
  private claim(gunluk_id: string): Promise<'here' | 'elsewhere' | 'refused' | 'unknown'> {
    const body = { rest_id: this.calls.restId(), gunluk_id };
    const read = (data: unknown) => (recordOf(data)?.['claimed'] === true ? 'here' : 'elsewhere');
    return this.calls
      .post(environment.gunsonu_mark_printed_url, body, read, silently)
      .catch((error: unknown) => {
        if (!(error instanceof Refusal) || error.cause) return 'unknown';
        return error.isInWords ? 'elsewhere' : 'refused';
      });
  }

  /** The others take it for printed when they have not heard of that by the time they ask again. */
  private async giveBack(gunluk_id: string): Promise<void> {
    const body = { rest_id: this.calls.restId(), gunluk_id };
    const release = () =>
      this.calls.post(environment.gunsonu_release_printed_url, body, () => null, silently);
    const end = performance.now() + MOST_WORDLESS * ASK_AGAIN_MS;
    await release().catch(() => void this.retries.untilDone(release, () => performance.now() < end));
  }

  private async fetchDailyReport(id: string): Promise<ServerRecord> {
    const params = { rest_id: this.calls.restId() };
    const url = `${environment.reports_daily_report_url}/${encodeURIComponent(id)}`;
    const report = await this.calls.get(url, params, recordOf, figures);
    if (!report) throw new Refusal();
    return report;
  }

  private print(report: ServerRecord): Promise<unknown> {
    return this.printer.print(
      buildDailyReportBytes(report, this.businessName(), this.settings.getDayEndZone()),
    );
  }

  /** What was sold on that day, where the business wants to know; false when it should have been printed and was not. */
  private async printSalesOf(report: ServerRecord, gunluk_id: string): Promise<boolean> {
    const day = extractDailyDate(report);
    if (!this.settings.shouldPrintGunsonuProductSales() || !day) return true;
    const params = {
      rest_id: this.calls.restId(),
      date_from: day,
      date_to: day,
      ...(gunluk_id && { gunluk_id }),
    };
    try {
      const sales = await this.calls.get(
        environment.get_reports_product_sales_url,
        params,
        recordOf,
        figures,
      );
      if (!isSet(sales)) return true;
      await this.printProductSales(sales!, { from: day, to: day });
      return true;
    } catch (error) {
      console.warn('The product sales of the day were not printed:', error);
      return false;
    }
  }

  private businessName(): string {
    return textOf(this.storage.getRest()?.name);
  }

  private whyNotPrinted(error: unknown): string {
    const message =
      error instanceof NoAnswer
        ? this.errors.toMessage(error, 'ERRORS.NETWORK')
        : textOf(recordOf(error)?.['message']) || this.translations.text('ERRORS.GENERIC');
    return this.translations.text('SETTINGS.END_DAY.PRINT_FAILED', { message });
  }
}

const hasEndedSince = ({ before, startedAt }: Attempt, { id, endedAt }: EndedDay): boolean =>
  before === undefined ? endedAt > startedAt - SAME_TIME_MS : id !== before?.id;
