import { Duty } from '../../core/duties/duty-shelf';
import { ServerRecord, amountOf, isSet, recordOf, textOf } from '../../core/records/server-record';
import { roundMoney } from '../../core/formats/round-money';

/** What the campus service says to a request. Its words are Turkish, and so are the names of its records here. */
export interface KampoResult {
  /**
   * "tamam" (done), "red" (refused), "vazgecildi" (given up there), "isleniyor" (not known yet), "tekrar_dene" (to be tried
   * once more), or "baglanti" when nobody has answered.
   */
  sonuc: string;
  mesaj: string;
  reason?: string;
  title?: string;
  /** The answer's data; absent when nobody has answered. */
  veri?: ServerRecord;
  /** Under which number the service has written the request down. */
  istekId?: string;
  /** A no from a server in trouble: what was asked for may have happened all the same. */
  isShaky?: boolean;
}

export const NO_ANSWER: KampoResult = { sonuc: 'baglanti', mesaj: '', reason: 'kasa_baglanti' };

/** Nobody knows yet what becomes of it. */
export const isOpenResult = ({ sonuc, isShaky }: KampoResult): boolean =>
  sonuc === 'baglanti' || sonuc === 'isleniyor' || !!isShaky;

/** It went back, or the campus says in its own words why it won't. Else it is asked for again. */
export const isRefundOver = (result: KampoResult): boolean =>
  result.sonuc === 'tamam' || (result.sonuc !== 'tekrar_dene' && !!result.mesaj && !isOpenResult(result));

export function readKampoResult(answer: ServerRecord, istekId?: string): KampoResult {
  const veri = recordOf(answer['data']) ?? {};
  return {
    sonuc: textOf(veri['sonuc']) || (answer['status'] === true ? 'tamam' : 'red'),
    mesaj: textOf(answer['message']) || textOf(veri['mesaj']),
    reason: textOf(veri['reason']) || undefined,
    title: textOf(veri['title']) || undefined,
    veri,
    istekId,
  };
}

/** Somebody who has shown a code. */
export interface KampoIdentity {
  kisi: {
    ad: string;
    uni_id: string;
    /** "personel" (works there), "ogrenci" (a student) or "misafir" (a guest). */
    kisi_turu: string;
    /** Meals left today; null for no limit. */
    yemek_kalan: number | null;
  };
  /** May pay with Kampo. */
  kampoOdeme: boolean;
  /** Goes with the payment of this very code, as it came. */
  bilet: unknown;
  /** Why the person is refused, in the service's words. */
  mesaj: string;
  /** What one meal right is worth on a check. */
  indirimTutari: number | null;
  istekId?: string;
  /** The kind "bakiye" pays from a balance. */
  kod: ServerRecord | null;
}

export function readIdentity(veri: ServerRecord, istekId?: string): KampoIdentity {
  const kisi = recordOf(veri['kisi']);
  const left = kisi?.['yemek_kalan'];
  return {
    kisi: {
      ad: textOf(kisi?.['ad']),
      uni_id: textOf(kisi?.['uni_id']),
      kisi_turu: textOf(kisi?.['kisi_turu']),
      yemek_kalan: left === null || left === undefined || left === '' ? null : amountOf(left),
    },
    kampoOdeme: isSet(veri['kampo_odeme']),
    bilet: veri['bilet'],
    mesaj: textOf(veri['mesaj']),
    indirimTutari: amountOf(veri['indirim_tutari']) || null,
    istekId,
    kod: recordOf(veri['kod']),
  };
}

/** A right or money that the service has taken off somebody. Its further fields stay as they came. */
export interface KampoMealPayment extends ServerRecord {
  tutar: number;
  /** "tam" pays all that was owed, "kismi" a part of it from a balance. */
  odeme_turu: string;
  full_name: string;
  /** The line that a meal in portions was paid for. */
  esas: { key: string; name: string };
}

/** Null for an answer that tells of no money. */
export function readMealPayment(value: unknown): KampoMealPayment | null {
  const record = recordOf(value);
  const tutar = roundMoney(amountOf(record?.['tutar']));
  if (!record || !tutar) return null;
  const esas = recordOf(record['esas']);
  return {
    ...record,
    tutar,
    odeme_turu: textOf(record['odeme_turu']),
    full_name: textOf(record['full_name']),
    esas: { key: textOf(esas?.['key']), name: textOf(esas?.['name']) },
  };
}

/** For what a person pays: a right takes something off the check, a meal in portions is paid, a balance pays any part. */
export type KampoMode = 'indirim' | 'kapli' | 'bakiye';

/** The desk as the service is told of it. */
export interface KampoDesk {
  id: string;
  name: string;
}

/** The check for which something is taken. Numbers begin anew each day: yesterday's may have had the same. */
export interface KampoCheck {
  adisyon_no: string;
  /** When it was opened, in milliseconds; 0 when the server does not say. */
  adisyon_acilis: number;
}

/** A payment that was asked for and is not settled yet, as it is stored on this device. */
export interface KampoPendingOperation extends Partial<KampoCheck>, Duty {
  mod: KampoMode;
  desk_id: string;
  desk_name: string;
  /** By it the service knows the payment, however often it is asked. */
  request_id: string;
  olusturma: number;
  kisi_ad: string;
  uni_id?: string;
  kisi_turu: string;
  /** The request as it was sent. */
  govde: ServerRecord;
  /** Set once the service has taken something. */
  odeme?: KampoMealPayment;
  /** The service has to be told that nobody waits for the payment any more. */
  vazgec_bekliyor?: boolean;
  /** Since then the server may have it in its books: an answer can get lost. */
  yaziliyor?: number;
  /** Somebody has decided that the money goes back. */
  iade_bekliyor?: boolean;
}

/** Null for what nobody could ask about. */
export function readOperation(value: unknown): KampoPendingOperation | null {
  const record = recordOf(value);
  const desk_id = textOf(record?.['desk_id']);
  const request_id = textOf(record?.['request_id']);
  if (!record || !desk_id || !request_id) return null;
  return {
    ...(record as unknown as KampoPendingOperation),
    mod: (textOf(record['mod']) || 'indirim') as KampoMode,
    desk_id,
    desk_name: textOf(record['desk_name']),
    request_id,
    govde: recordOf(record['govde']) ?? {},
    odeme: readMealPayment(record['odeme']) ?? undefined,
  };
}

export const deskOf = ({ desk_id, desk_name }: KampoPendingOperation): KampoDesk => ({
  id: desk_id,
  name: desk_name,
});

/** One person's right as it stands on a check. */
export interface KampoRight extends ServerRecord {
  request_id: string;
  tutar: number;
  ad: string;
  uni_id: string;
  kisi_turu: string;
}

/** The right that an operation has brought. */
export function rightOf(operation: KampoPendingOperation, odeme: KampoMealPayment): KampoRight {
  const { request_id, kisi_ad, uni_id = '', kisi_turu } = operation;
  const last_insert_id = textOf(recordOf(odeme['meal'])?.['last_insert_id']);
  const dusulen = odeme['dusulen'];
  return {
    request_id,
    tutar: odeme.tutar,
    ...(dusulen !== undefined && dusulen !== null && { dusulen: Number(dusulen) }),
    ad: odeme.full_name || kisi_ad,
    uni_id,
    kisi_turu: kisi_turu || 'personel',
    ...(last_insert_id && { last_insert_id }),
    ts: new Date().toISOString(),
  };
}

/** Whose right or money a payment of the desk holds, as the server books it. */
export interface KampoPerson extends ServerRecord {
  request_id: string;
}

/** Money from a balance that waits for the rest of its check to be paid. */
export interface KampoBalance {
  tutar: number;
  kisi: KampoPerson;
}

export function balanceOf(operation: KampoPendingOperation, odeme: KampoMealPayment): KampoBalance {
  const { request_id, ad } = rightOf(operation, odeme);
  const { tutar } = odeme;
  return { tutar, kisi: { ...recordOf(odeme['kisi_kaydi']), ad, request_id, bakiye_tutar: tutar } };
}
