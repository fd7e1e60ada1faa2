/*
 * Runs the campus dialog as a set of signals around one step. A scanned code is identified,
 * checked against the rules for its holder, and then queued as a candidate, spent on a meal at
 * once or used to pay from a balance. What the taking service reports comes back as an end, which
 * decides whether the dialog shows a banner, reads the desk again or leaves with an outcome. Call
 * `open` first and `end` last, since `end` waits for running work before it hands over the
 * outcome. Nearly every wait is followed by a look at `isOpen`, because the window may close
 * meanwhile.
 */
import { computed, inject, signal } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { roundMoney } from '../../core/formats/round-money';
import { Translations } from '../../core/languages/translations';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { CardReaderService, ScanFailure } from '../../shell/scanner/card-reader.service';
import { ConfirmService } from '../../shell/window/confirm.service';
import { PaymentOutcome, RestOpen } from '../payment';
import { KampoBalances } from './kampo-balances';
import { KampoDialogHost } from './kampo-desk-host';
import { KampoOperations } from './kampo-operations';
import { KampoLeftovers } from './kampo-leftovers';
import { KampoDesk, KampoIdentity, KampoMode, KampoPendingOperation, KampoRight } from './kampo-records';
import { KampoDeskSummary, candidateAmounts, isCovered, isOfEarlierCheck } from './kampo-summary';
import { KampoEnd, KampoTaking, KampoTask, discountObstacle } from './kampo-taking';
import { KampoService } from './kampo.service';

export type KampoStep =
  'preparing' | 'ready' | 'scanning' | 'checking' | 'asking' | 'taking' | 'writing' | 'closing';

/**
 * The message is either a translation key, as most callers pass, or finished text, as `takeAll`
 * passes after joining several refusals. Whatever draws it has to cope with both.
 */
export interface KampoBanner {
  title?: string;
  message: string;
  /** Only a warning: there is nothing wrong with the till. */
  isWarning: boolean;
}

/** Somebody whose right is taken once the person at the till has confirmed it. */
interface Candidate {
  identity: KampoIdentity;
  name: string;
  /**
   * May be empty; such a person is never matched with another, so no question about the same
   * person comes up.
   */
  uniId: string;
}

const text = (key: string): string => `ORDERS_PAVO.KAMPO_YENI.${key}`;

/**
 * Meals of a campus for one desk, step by step: who shows a code pays a meal, lends a right to the check, or pays from a
 * balance. To be made where services are injected; the window draws it.
 */
export class KampoDialog {
  private readonly taking = inject(KampoTaking);
  private readonly leftovers = inject(KampoLeftovers);
  private readonly kampo = inject(KampoService);
  private readonly operations = inject(KampoOperations);
  private readonly balances = inject(KampoBalances);
  private readonly reader = inject(CardReaderService);
  private readonly storage = inject(TokenStorageService);
  private readonly confirm = inject(ConfirmService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  private readonly task: KampoTask;
  /**
   * The latest work started through `during`, with its failure swallowed, so that `end` can wait
   * for it without failing itself.
   */
  private work: Promise<unknown> = Promise.resolve();
  /**
   * Set only while the question about the same person is open, and cleared by either answer.
   */
  private waiting: KampoIdentity | null = null;

  readonly isOpen = signal(true);
  readonly step = signal<KampoStep>('preparing');
  readonly summary = signal<KampoDeskSummary | null>(null);
  readonly banner = signal<KampoBanner | null>(null);
  /** Who is asked whether one more right shall go, and how many have gone. */
  readonly samePerson = signal<{ ad: string; adet: number } | null>(null);
  /** Something was taken that the desk does not have yet. */
  readonly hasUnwritten = signal(false);
  /**
   * Identified but not yet taken. Stays empty when the desk pays meals, as those are taken at
   * once.
   */
  readonly candidates = signal<readonly Candidate[]>([]);
  /** Those whose meals were paid since the window has opened. */
  readonly paidMeals = signal<readonly (KampoRight & { urun: string })[]>([]);
  /** What the desk's payment has come to. */
  outcome: PaymentOutcome | RestOpen = 'kept';

  readonly paysMeals = computed(() => this.summary()?.mod === 'kapli');
  /** What is under way can't be left. */
  readonly isBusy = computed(() => ['taking', 'writing', 'closing'].includes(this.step()));
  /**
   * What the rights have really taken off, not what they are worth. With a total of 100, 70
   * remaining and rights of 40, the result is min(40, 30) = 30.
   */
  readonly discountTotal = computed(() => {
    const summary = this.summary();
    if (!summary) return 0;
    const rights = summary.rights.reduce((sum, { tutar }) => sum + tutar, 0);
    return roundMoney(Math.min(rights, Math.max(0, summary.total - summary.remaining)));
  });
  readonly candidateAmounts = computed(() =>
    candidateAmounts(
      this.candidates().map(({ identity }) => identity),
      this.summary()?.remaining ?? 0,
    ),
  );
  readonly candidateTotal = computed(() =>
    roundMoney(this.candidateAmounts().reduce((sum, one) => sum + one, 0)),
  );
  /**
   * What would be left if all candidates were taken: 120 remaining and candidates of 80 give 40.
   * `canScan` uses it, so no further code is asked for once the queue already covers the check.
   */
  readonly expectedRest = computed(() =>
    Math.max(0, roundMoney((this.summary()?.remaining ?? 0) - this.candidateTotal())),
  );
  /**
   * Every action that starts something new depends on this. A right that was taken but not written
   * blocks them all until `writeAgain` or a refund has dealt with it.
   */
  private readonly isIdle = computed(() => this.isOpen() && this.step() === 'ready' && !this.hasUnwritten());
  private readonly isOwing = computed(() => !isCovered(this.summary()?.remaining ?? 0));
  readonly canScan = computed(
    () => this.isIdle() && this.summary()?.otherDiscount === 'none' && !isCovered(this.expectedRest()),
  );
  readonly canTakeAll = computed(() => this.isIdle() && !this.paysMeals() && this.candidates().length > 0);
  /**
   * Shared by the two ways out below. Whether money is still owing picks one of them, so both are
   * never offered together. Candidates in the queue have to be taken or removed first.
   */
  private readonly hasRightsOnly = computed(
    () => this.isIdle() && !this.paysMeals() && !!this.summary()?.rights.length && !this.candidates().length,
  );
  readonly canPayRest = computed(() => this.hasRightsOnly() && this.isOwing());
  readonly canCloseDesk = computed(() => this.hasRightsOnly() && !this.isOwing());

  constructor(private readonly host: KampoDialogHost) {
    // The taking service moves the step through this. Unlike `enter` of this class, it leaves the
    // banner as it is.
    this.task = { host, enter: (work) => this.step.set(work) };
  }

  /** Settles what an earlier opening has left behind, then asks for a code. */
  async open(): Promise<void> {
    if (!this.storage.getRestId()) return this.finish({ message: text('OTURUM'), isWarning: false });
    const summary = await this.readAgain();
    if (!this.isOpen()) return;
    if (!summary) return this.finish({ message: text('MASA_YOK'), isWarning: false });
    // Listed before the general settling starts, which is not waited for and works on its own
    // while this desk's operations are handled here.
    const left = this.operations.all().filter(({ desk_id }) => desk_id === summary.deskId);
    void this.leftovers.settle();
    if (left.length) await this.during(() => this.settle(left, summary));
    // An operation of this very check has already shown its own end through `settle`. Going on
    // would replace that banner or start the camera over it.
    if (!this.isOpen() || left.some((one) => !isOfEarlierCheck(one, summary))) return;
    if (summary.otherDiscount !== 'none')
      return this.finish({ message: discountObstacle(summary), isWarning: true });
    this.finish();
    // Has to come after `finish`, because `canScan` is false in any step but 'ready'.
    if (this.canScan()) await this.scan();
  }

  /** False when the person stays, or something is under way. */
  async close(): Promise<boolean> {
    if (this.isBusy() || !this.isOpen()) return false;
    const unwritten = this.hasUnwritten() && this.unwritten();
    // What the desk has refused would keep its guests from paying otherwise. Without an answer it may stand there.
    if (unwritten && !unwritten.yaziliyor)
      await this.during(() => this.balances.offerRefund(unwritten.request_id));
    // Candidates have cost nobody anything yet, so closing loses only the queue and a question is
    // enough.
    const adet = this.candidates().length;
    const isSure =
      !adet ||
      (await this.confirm.ask({
        title: this.translations.text(text('BEKLEYEN_KAPAT'), { adet, count: adet }),
        confirm: this.translations.text(text('KAPAT')),
      }));
    if (isSure && !this.isBusy()) this.isOpen.set(false);
    return isSure;
  }

  /** The window has gone, whoever closed it: ends when nothing is under way any more. */
  async end(): Promise<PaymentOutcome | RestOpen> {
    // Closing first makes a scan or check that is still waiting give up at its next look at
    // `isOpen`. The outcome is read only after the work, which may still change it from 'kept' to
    // 'part' or 'paid'.
    this.isOpen.set(false);
    await this.work;
    return this.outcome;
  }

  async scan(): Promise<void> {
    if (!this.canScan()) return;
    this.enter('scanning');
    // A failed scan becomes a value here, so a closed window is noticed before any error is shown.
    const scanned = await this.reader.scanQr().catch((error: Error) => error);
    if (!this.isOpen()) return;
    if (scanned instanceof Error) return this.finish({ message: readErrorKey(scanned), isWarning: true });
    this.enter('checking');
    const result = await this.kampo.identify(scanned, this.desk());
    if (!this.isOpen()) return;
    const { sonuc, reason, istekId: istek_id, identity, title, mesaj: message } = result;
    if (!identity) {
      this.log('pos.kimlik_red', { sonuc, reason, istek_id });
      // No connection is a fault on this side and is shown as an error; a code that was turned
      // down is only a warning.
      const isSilent = sonuc === 'baglanti';
      const otherwise = text(isSilent ? 'BAGLANTI' : 'DOGRULANAMADI');
      return this.finish({ title, message: message || otherwise, isWarning: !isSilent });
    }
    const { uni_id, kisi_turu, yemek_kalan } = identity.kisi;
    this.log('pos.kimlik', { uni_id, kisi_turu, yemek_kalan, mod: this.summary()?.mod, istek_id });
    await this.check(identity);
  }

  /** One more right of the same person. */
  async acceptSamePerson(): Promise<void> {
    const identity = this.answerQuestion('pos.ayni_kisi_onaylandi');
    if (identity) await this.admit(identity);
  }

  declineSamePerson(): void {
    this.answerQuestion('pos.ayni_kisi_vazgecildi');
  }

  removeCandidate(at: number): void {
    // The position is valid only while the queue stands still. During `takeAll` entries drop out
    // one by one, and the index could hit somebody else.
    if (this.step() === 'ready') this.candidates.update((all) => all.filter((_, i) => i !== at));
  }

  /** Takes the rights one after the other; the first that nobody answers for ends it. */
  async takeAll(): Promise<void> {
    if (!this.canTakeAll()) return;
    await this.during(async () => {
      this.banner.set(null);
      const refusals: string[] = [];
      // Goes through the list as it was at the start. `drop` puts a new array into the signal, so
      // removing entries does not make the loop skip one.
      for (const candidate of this.candidates()) {
        const end = await this.taking.take(this.task, candidate.identity, 'indirim');
        if (end.is === 'stopped') {
          this.hasUnwritten.set(!!end.isUnwritten);
          // What was taken is not taken once more.
          if (end.isUnwritten) this.drop(candidate);
          const message = [...refusals, this.translations.text(end.message)].join('\n');
          return this.finish({ title: end.title, message, isWarning: false });
        }
        // A refused candidate leaves the queue as well as a successful one; the refusal is
        // collected and shown at the end.
        this.drop(candidate);
        await this.showWritten(end);
        if ('message' in end) refusals.push(`${candidate.name}: ${this.translations.text(end.message)}`);
      }
      const message = refusals.join('\n');
      // Puts the step back to 'ready', without which `canCloseDesk` would be false below.
      this.finish(message ? { message, isWarning: true } : null);
      if (!this.canCloseDesk()) return;
      // Closing the desk clears the banner and then the window, so the refusals are repeated where
      // they outlast both.
      if (message) this.toasts.always.warning(message);
      await this.closeCoveredDesk();
    });
  }

  async closeDesk(): Promise<void> {
    if (this.canCloseDesk()) await this.during(() => this.closeCoveredDesk());
  }

  /** The rest is paid otherwise. */
  payRest(): void {
    if (this.canPayRest()) this.leave({ balance: null });
  }

  /** Brings to the desk what did not reach it before. */
  async writeAgain(): Promise<void> {
    const operation = this.unwritten();
    // Cleared before the new try; `showEnd` sets it again if that stops unwritten too.
    this.hasUnwritten.set(false);
    if (!operation) return this.finish();
    await this.during(async () => this.showEnd(await this.taking.write(this.task, operation)));
  }

  private unwritten(): KampoPendingOperation | undefined {
    const summary = this.summary();
    return this.operations
      .all()
      .find((one) => one.desk_id === summary?.deskId && one.odeme && !isOfEarlierCheck(one, summary));
  }

  private async settle(left: readonly KampoPendingOperation[], summary: KampoDeskSummary): Promise<void> {
    this.step.set('taking');
    const isEarlier = (one: KampoPendingOperation) => isOfEarlierCheck(one, summary);
    // Operations of earlier checks go first and do not touch the dialog. Those of this check
    // follow one at a time, and the first that stays unwritten ends the round.
    for (const one of left.filter(isEarlier)) await this.leftovers.settleEarlier(one);
    for (const one of left.filter((each) => !isEarlier(each))) {
      await this.showEnd(await this.taking.recover(this.task, one));
      if (!this.isOpen() || this.hasUnwritten()) return;
    }
  }

  /** Who may pay, and how. */
  private async check(identity: KampoIdentity): Promise<void> {
    const { kisi, kampoOdeme, bilet, kod, mesaj: message } = identity;
    const refuse = (key: string, said = '') =>
      this.finish({ title: kisi.ad, message: said || text(key), isWarning: true });
    const mayPay = kampoOdeme && !!bilet;
    const hasBalanceCode = kod?.['tur'] === 'bakiye' && !!this.summary()?.allowsBalanceCode;
    // Students always pay from a balance, guests only with a balance code and where the setting
    // allows it. Any other guest is accepted further down, but only if the desk pays meals.
    if (kisi.kisi_turu === 'ogrenci' || (kisi.kisi_turu === 'misafir' && hasBalanceCode)) {
      if (!mayPay) return refuse('OGRENCI', message);
      if (this.candidates().length) return refuse('ONCE_ONAYLA');
      return this.take(identity, 'bakiye');
    }
    const isKnown = kisi.kisi_turu === 'personel' || (kisi.kisi_turu === 'misafir' && this.paysMeals());
    if (!mayPay || !isKnown) return refuse('YETKISIZ', message);
    const uniId = kisi.uni_id;
    const waiting = this.candidates().filter((candidate) => uniId && candidate.uniId === uniId).length;
    // Those already in the queue count, as their rights are not used up yet: with one meal left
    // and one candidate waiting, 1 < 2 refuses the second. Null means no limit is known and lets
    // the code through.
    if (kisi.yemek_kalan !== null && kisi.yemek_kalan < waiting + 1) return refuse('HAK_YOK');
    const done = this.paysMeals() ? this.paidMeals() : (this.summary()?.rights ?? []);
    // Queue and finished rights together: one waiting and one on the check make 2. Anything above
    // zero has to be confirmed first.
    const adet = waiting + done.filter((one) => uniId && String(one.uni_id ?? '').trim() === uniId).length;
    if (!adet) return this.admit(identity);
    this.waiting = identity;
    this.samePerson.set({ ad: kisi.ad, adet });
    this.enter('asking');
    this.log('pos.ayni_kisi_onay_soruldu', { uni_id: uniId, adet, istek_id: identity.istekId });
  }

  private async admit(identity: KampoIdentity): Promise<void> {
    const { ad, uni_id } = identity.kisi;
    if (!this.paysMeals()) {
      this.candidates.update((all) => [...all, { identity, name: ad, uniId: uni_id }]);
      this.log('pos.aday_eklendi', { uni_id, adet: this.candidates().length, istek_id: identity.istekId });
      return this.finish();
    }
    if (!this.hasMeal()) return this.finish({ title: ad, message: text('KAP_URUNU_YOK'), isWarning: true });
    await this.take(identity, 'kapli');
  }

  private take(identity: KampoIdentity, mod: KampoMode): Promise<void> {
    return this.during(async () => this.showEnd(await this.taking.take(this.task, identity, mod)));
  }

  private async showEnd(end: KampoEnd): Promise<void> {
    if (end.is === 'balance') {
      const { balance, isPart } = end;
      const words = { ad: String(balance.kisi['ad'] ?? ''), tutar: this.currency.format(balance.tutar) };
      if (isPart) this.toasts.always.info(text('BAKIYE_KISMI'), words);
      return this.leave({ balance });
    }
    if (end.is !== 'done') {
      const { title, message } = end;
      const isStopped = end.is === 'stopped';
      // Decides whether the dialog stays blocked: only a stop with something taken but not written
      // does that.
      if (isStopped) this.hasUnwritten.set(!!end.isUnwritten);
      return this.finish({ title, message, isWarning: !isStopped });
    }
    await this.showWritten(end);
    const hasNoMealLeft =
      this.paysMeals() && this.isOwing() && !this.hasMeal() && this.paidMeals().length > 0;
    this.finish(hasNoMealLeft ? { message: text('KAPLI_KALMADI'), isWarning: true } : null);
  }

  /** Says what a right has paid, and reads the desk as it is now. */
  private async showWritten(end: KampoEnd): Promise<void> {
    const written = end.is === 'done' && end.written;
    if (written) {
      const { right, urun, how } = written;
      const words = { ad: right.ad, urun, tutar: this.currency.format(right.tutar) };
      const key = { tam: 'ODEME_KAPANDI', parcali: 'KAPLI_ODENDI', indirim: 'BASARILI' }[how];
      this.toasts.always.success(text(key), words);
      // The check is paid, so there is no desk left to read again.
      if (how === 'tam') return this.leave('paid');
      if (how === 'parcali') {
        // Kept as the outcome if the window is closed now, though a later `leave` replaces it.
        this.outcome = 'part';
        this.paidMeals.update((all) => [...all, { ...right, urun }]);
      }
    }
    await this.readAgain();
  }

  private async closeCoveredDesk(): Promise<void> {
    this.enter('closing');
    const isClosed = await this.host.closeDesk();
    this.log('pos.masa_kapatma', { sonuc: isClosed, hak_sayisi: this.summary()?.rights.length });
    if (!isClosed) return this.finish({ message: text('KAPATILAMADI'), isWarning: false });
    this.toasts.always.success(text('KAPANDI'));
    this.leave('paid');
  }

  private answerQuestion(event: string): KampoIdentity | null {
    const identity = this.step() === 'asking' ? this.waiting : null;
    if (identity) this.log(event, { uni_id: identity.kisi.uni_id, istek_id: identity.istekId });
    this.waiting = null;
    this.samePerson.set(null);
    this.finish();
    return identity;
  }

  /** The sale of the desk does not end before this has. */
  private during<T>(task: () => Promise<T>): Promise<T> {
    const work = task();
    // Only this copy hides a failure; the caller gets the original promise and still sees it.
    this.work = work.catch(() => undefined);
    return work;
  }

  private async readAgain(): Promise<KampoDeskSummary | null> {
    const summary = await this.host.sendAndRead();
    // A failed read keeps the last known summary, so amounts stay on screen; the caller learns of
    // it by the null.
    if (summary) this.summary.set(summary);
    return summary;
  }

  private leave(outcome: PaymentOutcome | RestOpen): void {
    this.outcome = outcome;
    this.finish();
    this.candidates.set([]);
    this.isOpen.set(false);
  }

  private finish(banner: KampoBanner | null = null): void {
    this.banner.set(banner);
    this.step.set('ready');
  }

  private enter(step: KampoStep): void {
    this.banner.set(null);
    this.step.set(step);
  }

  private drop(candidate: Candidate): void {
    // Compares the object and not the person, so a second entry of the same person stays.
    this.candidates.update((all) => all.filter((one) => one !== candidate));
  }

  private hasMeal(): boolean {
    return !!this.summary()?.lines.some(({ kampo_kap, price }) => kampo_kap && price > 0);
  }

  private desk(): KampoDesk {
    return { id: this.summary()?.deskId ?? '', name: this.summary()?.deskName ?? '' };
  }

  private log(event: string, extra: Record<string, unknown>): void {
    this.kampo.log(event, this.desk(), extra);
  }
}

/** Why a code could not be read, as a key: here nobody can type it instead. */
export function readErrorKey(error: Error): string {
  const key = error instanceof ScanFailure ? error.key : '';
  if (key.endsWith('PERMISSION_DENIED')) return 'ORDERS_PAVO.KAMPO.CAMERA_DENIED';
  // Matches a key that starts with the first name or ends with the second. Errors of another kind
  // have an empty key and end up as a failed read.
  const isCameraOff = /^QR_SCANNER_OVERLAY|INSECURE_CONTEXT$/.test(key);
  return `ORDERS_PAVO.KAMPO.${isCameraOff ? 'NO_CAMERA' : 'READ_FAILED'}`;
}
