import { computed, inject, signal } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { formatAppCurrency } from '../../core/formats/app-number';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { roundMoney } from '../../core/formats/round-money';
import { Translations } from '../../core/languages/translations';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { CardReaderService, ScanFailure } from '../../shell/scanner/card-reader.service';
import { ConfirmService } from '../../shell/window/confirm.service';
import { PaymentOutcome, RestOpen } from '../payment';
import { KampoBalances } from './kampo-balances.service';
import { KampoDialogHost } from './kampo-desk-host.service';
import { KampoOperations } from './kampo-operations.service';
import { KampoDesk, KampoIdentity, KampoMode, KampoPendingOperation, KampoRight } from './kampo-records';
import { KampoDeskSummary, candidateAmounts, isCovered, isOfEarlierCheck } from './kampo-summary';
import { KampoEnd, KampoTaking, KampoTask, otherDiscount } from './kampo-taking.service';
import { KampoService } from './kampo.service';

export type KampoStep =
  'hazirlaniyor' | 'ozet' | 'okutuluyor' | 'dogrulaniyor' | 'onay' | 'aliniyor' | 'yaziliyor' | 'kapatiliyor';

export interface KampoBanner {
  baslik?: string;
  mesaj: string;
  /** Only a warning: there is nothing wrong with the till. */
  uyari: boolean;
}

/** Somebody whose right is taken once the person at the till has confirmed it. */
interface Candidate {
  kimlik: KampoIdentity;
  ad: string;
  uni: string;
}

const text = (key: string): string => `ORDERS_PAVO.KAMPO_YENI.${key}`;

/**
 * Meals of a campus for one desk, step by step: who shows a code pays a meal, lends a right to the check, or pays from a
 * balance. To be made where services are injected; the window draws it.
 */
export class KampoDialog {
  private readonly taking = inject(KampoTaking);
  private readonly kampo = inject(KampoService);
  private readonly operations = inject(KampoOperations);
  private readonly balances = inject(KampoBalances);
  private readonly reader = inject(CardReaderService);
  private readonly storage = inject(TokenStorageService);
  private readonly confirm = inject(ConfirmService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService).currency;

  private readonly task: KampoTask;
  private work: Promise<unknown> = Promise.resolve();
  private waiting: KampoIdentity | null = null;

  readonly acik = signal(true);
  readonly adim = signal<KampoStep>('hazirlaniyor');
  readonly ozet = signal<KampoDeskSummary | null>(null);
  readonly hata = signal<KampoBanner | null>(null);
  /** Who is asked whether one more right shall go, and how many have gone. */
  readonly onayKisi = signal<{ ad: string; adet: number } | null>(null);
  /** Something was taken that the desk does not have yet. */
  readonly yazmaHatasi = signal(false);
  readonly adaylar = signal<readonly Candidate[]>([]);
  /** Those whose meals were paid since the window has opened. */
  readonly odenenler = signal<readonly (KampoRight & { urun: string })[]>([]);
  /** What the desk's payment has come to. */
  sonuc: PaymentOutcome | RestOpen = 'kept';

  readonly kapli = computed(() => this.ozet()?.mod === 'kapli');
  /** What is under way can't be left. */
  readonly mesgul = computed(() => ['aliniyor', 'yaziliyor', 'kapatiliyor'].includes(this.adim()));
  readonly toplamIndirim = computed(() => {
    const ozet = this.ozet();
    if (!ozet) return 0;
    const rights = ozet.haklar.reduce((sum, { tutar }) => sum + tutar, 0);
    return roundMoney(Math.min(rights, Math.max(0, ozet.toplam - ozet.kalan)));
  });
  readonly adayTutarlari = computed(() =>
    candidateAmounts(
      this.adaylar().map(({ kimlik }) => kimlik),
      this.ozet()?.kalan ?? 0,
    ),
  );
  readonly adayToplami = computed(() => roundMoney(this.adayTutarlari().reduce((sum, one) => sum + one, 0)));
  readonly tahminiKalan = computed(() =>
    Math.max(0, roundMoney((this.ozet()?.kalan ?? 0) - this.adayToplami())),
  );
  private readonly isIdle = computed(() => this.acik() && this.adim() === 'ozet' && !this.yazmaHatasi());
  private readonly isOwing = computed(() => !isCovered(this.ozet()?.kalan ?? 0));
  readonly okutulabilir = computed(
    () => this.isIdle() && this.ozet()?.digerIndirim === 'yok' && !isCovered(this.tahminiKalan()),
  );
  readonly onaylanabilir = computed(() => this.isIdle() && !this.kapli() && this.adaylar().length > 0);
  private readonly hasRightsOnly = computed(
    () => this.isIdle() && !this.kapli() && !!this.ozet()?.haklar.length && !this.adaylar().length,
  );
  readonly kalanVar = computed(() => this.hasRightsOnly() && this.isOwing());
  readonly kapatilabilir = computed(() => this.hasRightsOnly() && !this.isOwing());

  constructor(private readonly host: KampoDialogHost) {
    this.task = { host, enter: (work) => this.adim.set(work) };
  }

  /** Settles what an earlier opening has left behind, then asks for a code. */
  async ac(): Promise<void> {
    if (!this.storage.getRestId()) return this.bitir({ mesaj: text('OTURUM'), uyari: false });
    const ozet = await this.readAgain();
    if (!this.acik()) return;
    if (!ozet) return this.bitir({ mesaj: text('MASA_YOK'), uyari: false });
    const left = this.operations.tumBekleyenler().filter(({ desk_id }) => desk_id === ozet.deskId);
    void this.taking.kuyruguGonder();
    if (left.length) await this.during(() => this.settle(left, ozet));
    if (!this.acik() || left.some((one) => !isOfEarlierCheck(one, ozet))) return;
    if (ozet.digerIndirim !== 'yok') return this.bitir({ mesaj: otherDiscount(ozet), uyari: true });
    this.bitir();
    if (this.okutulabilir()) await this.okut();
  }

  /** False when the person stays, or something is under way. */
  async kapat(): Promise<boolean> {
    if (this.mesgul() || !this.acik()) return false;
    const unwritten = this.yazmaHatasi() && this.unwritten();
    // What the desk has refused would keep its guests from paying otherwise. Without an answer it may stand there.
    if (unwritten && !unwritten.yaziliyor)
      await this.during(() => this.balances.kampoBakiyeYarida(unwritten.request_id));
    const adet = this.adaylar().length;
    const isSure =
      !adet ||
      (await this.confirm.ask({
        title: this.translations.text(text('BEKLEYEN_KAPAT'), { adet, count: adet }),
        confirm: this.translations.text(text('KAPAT')),
      }));
    if (isSure && !this.mesgul()) this.acik.set(false);
    return isSure;
  }

  /** The window has gone, whoever closed it: ends when nothing is under way any more. */
  async end(): Promise<PaymentOutcome | RestOpen> {
    this.acik.set(false);
    await this.work;
    return this.sonuc;
  }

  async okut(): Promise<void> {
    if (!this.okutulabilir()) return;
    this.enter('okutuluyor');
    const scanned = await this.reader.scanQr().catch((error: Error) => error);
    if (!this.acik()) return;
    if (scanned instanceof Error) return this.bitir({ mesaj: readErrorKey(scanned), uyari: true });
    this.enter('dogrulaniyor');
    const result = await this.kampo.identify(scanned, this.desk());
    if (!this.acik()) return;
    const { sonuc, reason, istekId: istek_id, kimlik, title: baslik, mesaj } = result;
    if (!kimlik) {
      this.log('pos.kimlik_red', { sonuc, reason, istek_id });
      const isSilent = sonuc === 'baglanti';
      const otherwise = text(isSilent ? 'BAGLANTI' : 'DOGRULANAMADI');
      return this.bitir({ baslik, mesaj: mesaj || otherwise, uyari: !isSilent });
    }
    const { uni_id, kisi_turu, yemek_kalan } = kimlik.kisi;
    this.log('pos.kimlik', { uni_id, kisi_turu, yemek_kalan, mod: this.ozet()?.mod, istek_id });
    await this.check(kimlik);
  }

  /** One more right of the same person. */
  async onayla(): Promise<void> {
    const kimlik = this.answerQuestion('pos.ayni_kisi_onaylandi');
    if (kimlik) await this.kisiyiIsle(kimlik);
  }

  vazgec(): void {
    this.answerQuestion('pos.ayni_kisi_vazgecildi');
  }

  adayCikar(at: number): void {
    if (this.adim() === 'ozet') this.adaylar.update((all) => all.filter((_, i) => i !== at));
  }

  /** Takes the rights one after the other; the first that nobody answers for ends it. */
  async onaylaHepsi(): Promise<void> {
    if (!this.onaylanabilir()) return;
    await this.during(async () => {
      this.hata.set(null);
      const refusals: string[] = [];
      for (const aday of this.adaylar()) {
        const end = await this.taking.hakAl(this.task, aday.kimlik, 'indirim');
        if (end.durum === 'durdu') {
          this.yazmaHatasi.set(!!end.isUnwritten);
          // What was taken is not taken once more.
          if (end.isUnwritten) this.drop(aday);
          const mesaj = [...refusals, this.translations.text(end.mesaj)].join('\n');
          return this.bitir({ baslik: end.baslik, mesaj, uyari: false });
        }
        this.drop(aday);
        await this.showWritten(end);
        if ('mesaj' in end) refusals.push(`${aday.ad}: ${this.translations.text(end.mesaj)}`);
      }
      const mesaj = refusals.join('\n');
      this.bitir(mesaj ? { mesaj, uyari: true } : null);
      if (!this.kapatilabilir()) return;
      if (mesaj) this.toasts.always.warning(mesaj);
      await this.closeDesk();
    });
  }

  async masayiKapat(): Promise<void> {
    if (this.kapatilabilir()) await this.during(() => this.closeDesk());
  }

  /** The rest is paid otherwise. */
  kalaniOde(): void {
    if (this.kalanVar()) this.leave({ balance: null });
  }

  /** Brings to the desk what did not reach it before. */
  async yenidenYaz(): Promise<void> {
    const operation = this.unwritten();
    this.yazmaHatasi.set(false);
    if (!operation) return this.bitir();
    await this.during(async () => this.sonucuGoster(await this.taking.yaz(this.task, operation)));
  }

  private unwritten(): KampoPendingOperation | undefined {
    const ozet = this.ozet();
    return this.operations
      .tumBekleyenler()
      .find((one) => one.desk_id === ozet?.deskId && one.odeme && !isOfEarlierCheck(one, ozet));
  }

  private async settle(left: readonly KampoPendingOperation[], ozet: KampoDeskSummary): Promise<void> {
    this.adim.set('aliniyor');
    const isEarlier = (one: KampoPendingOperation) => isOfEarlierCheck(one, ozet);
    for (const one of left.filter(isEarlier)) await this.taking.eskiAdisyonHakki(one);
    for (const one of left.filter((each) => !isEarlier(each))) {
      await this.sonucuGoster(await this.taking.kurtar(this.task, one));
      if (!this.acik() || this.yazmaHatasi()) return;
    }
  }

  /** Who may pay, and how. */
  private async check(kimlik: KampoIdentity): Promise<void> {
    const { kisi, kampoOdeme, bilet, kod, mesaj } = kimlik;
    const refuse = (key: string, said = '') =>
      this.bitir({ baslik: kisi.ad, mesaj: said || text(key), uyari: true });
    const mayPay = kampoOdeme && !!bilet;
    const hasBalanceCode = kod?.['tur'] === 'bakiye' && !!this.ozet()?.bakiyeKodu;
    if (kisi.kisi_turu === 'ogrenci' || (kisi.kisi_turu === 'misafir' && hasBalanceCode)) {
      if (!mayPay) return refuse('OGRENCI', mesaj);
      if (this.adaylar().length) return refuse('ONCE_ONAYLA');
      return this.take(kimlik, 'bakiye');
    }
    const isKnown = kisi.kisi_turu === 'personel' || (kisi.kisi_turu === 'misafir' && this.kapli());
    if (!mayPay || !isKnown) return refuse('YETKISIZ', mesaj);
    const uni = kisi.uni_id;
    const waiting = this.adaylar().filter((aday) => uni && aday.uni === uni).length;
    if (kisi.yemek_kalan !== null && kisi.yemek_kalan < waiting + 1) return refuse('HAK_YOK');
    const done = this.kapli() ? this.odenenler() : (this.ozet()?.haklar ?? []);
    const adet = waiting + done.filter((one) => uni && String(one.uni_id ?? '').trim() === uni).length;
    if (!adet) return this.kisiyiIsle(kimlik);
    this.waiting = kimlik;
    this.onayKisi.set({ ad: kisi.ad, adet });
    this.enter('onay');
    this.log('pos.ayni_kisi_onay_soruldu', { uni_id: uni, adet, istek_id: kimlik.istekId });
  }

  private async kisiyiIsle(kimlik: KampoIdentity): Promise<void> {
    const { ad, uni_id } = kimlik.kisi;
    if (!this.kapli()) {
      this.adaylar.update((all) => [...all, { kimlik, ad, uni: uni_id }]);
      this.log('pos.aday_eklendi', { uni_id, adet: this.adaylar().length, istek_id: kimlik.istekId });
      return this.bitir();
    }
    if (!this.hasMeal()) return this.bitir({ baslik: ad, mesaj: text('KAP_URUNU_YOK'), uyari: true });
    await this.take(kimlik, 'kapli');
  }

  private take(kimlik: KampoIdentity, mod: KampoMode): Promise<void> {
    return this.during(async () => this.sonucuGoster(await this.taking.hakAl(this.task, kimlik, mod)));
  }

  private async sonucuGoster(end: KampoEnd): Promise<void> {
    if (end.durum === 'bakiye') {
      const { balance, isPart } = end;
      const words = { ad: String(balance.kisi['ad'] ?? ''), tutar: this.money(balance.tutar) };
      if (isPart) this.toasts.always.info(text('BAKIYE_KISMI'), words);
      return this.leave({ balance });
    }
    if (end.durum !== 'tamam') {
      const { baslik, mesaj, durum } = end;
      if (durum === 'durdu') this.yazmaHatasi.set(!!end.isUnwritten);
      return this.bitir({ baslik, mesaj, uyari: durum !== 'durdu' });
    }
    await this.showWritten(end);
    const hasNoMealLeft = this.kapli() && this.isOwing() && !this.hasMeal() && this.odenenler().length > 0;
    this.bitir(hasNoMealLeft ? { mesaj: text('KAPLI_KALMADI'), uyari: true } : null);
  }

  /** Says what a right has paid, and reads the desk as it is now. */
  private async showWritten(end: KampoEnd): Promise<void> {
    const written = end.durum === 'tamam' && end.yazilan;
    if (written) {
      const { right, urun, how } = written;
      const words = { ad: right.ad, urun, tutar: this.money(right.tutar) };
      const key = { tam: 'ODEME_KAPANDI', parcali: 'KAPLI_ODENDI', indirim: 'BASARILI' }[how];
      this.toasts.always.success(text(key), words);
      if (how === 'tam') return this.leave('paid');
      if (how === 'parcali') {
        this.sonuc = 'part';
        this.odenenler.update((all) => [...all, { ...right, urun }]);
      }
    }
    await this.readAgain();
  }

  private async closeDesk(): Promise<void> {
    this.enter('kapatiliyor');
    const sonuc = await this.host.masayiKapat();
    this.log('pos.masa_kapatma', { sonuc, hak_sayisi: this.ozet()?.haklar.length });
    if (!sonuc) return this.bitir({ mesaj: text('KAPATILAMADI'), uyari: false });
    this.toasts.always.success(text('KAPANDI'));
    this.leave('paid');
  }

  private answerQuestion(olay: string): KampoIdentity | null {
    const kimlik = this.adim() === 'onay' ? this.waiting : null;
    if (kimlik) this.log(olay, { uni_id: kimlik.kisi.uni_id, istek_id: kimlik.istekId });
    this.waiting = null;
    this.onayKisi.set(null);
    this.bitir();
    return kimlik;
  }

  /** The sale of the desk does not end before this has. */
  private during<T>(task: () => Promise<T>): Promise<T> {
    const work = task();
    this.work = work.catch(() => undefined);
    return work;
  }

  private async readAgain(): Promise<KampoDeskSummary | null> {
    const ozet = await this.host.ozet();
    if (ozet) this.ozet.set(ozet);
    return ozet;
  }

  private leave(sonuc: PaymentOutcome | RestOpen): void {
    this.sonuc = sonuc;
    this.bitir();
    this.adaylar.set([]);
    this.acik.set(false);
  }

  private bitir(hata: KampoBanner | null = null): void {
    this.hata.set(hata);
    this.adim.set('ozet');
  }

  private enter(adim: KampoStep): void {
    this.hata.set(null);
    this.adim.set(adim);
  }

  private drop(aday: Candidate): void {
    this.adaylar.update((all) => all.filter((one) => one !== aday));
  }

  private hasMeal(): boolean {
    return !!this.ozet()?.sepet.some(({ kampo_kap, price }) => kampo_kap && price > 0);
  }

  private desk(): KampoDesk {
    return { id: this.ozet()?.deskId ?? '', name: this.ozet()?.deskName ?? '' };
  }

  private log(olay: string, extra: Record<string, unknown>): void {
    this.kampo.log(olay, this.desk(), extra);
  }

  private money(amount: number): string {
    return formatAppCurrency(amount, this.currency());
  }
}

/** Why a code could not be read, as a key: here nobody can type it instead. */
export function readErrorKey(error: Error): string {
  const key = error instanceof ScanFailure ? error.key : '';
  if (key.endsWith('PERMISSION_DENIED')) return 'ORDERS_PAVO.KAMPO.CAMERA_DENIED';
  const isCameraOff = /^QR_SCANNER_OVERLAY|INSECURE_CONTEXT$/.test(key);
  return `ORDERS_PAVO.KAMPO.${isCameraOff ? 'NO_CAMERA' : 'READ_FAILED'}`;
}
