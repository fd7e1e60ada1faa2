import { amountOf, recordOf } from '../core/records/server-record';

/** The guests at a table by kind; all 0 where the business counts heads only. */
export interface KuverDetail {
  /** Women. */
  kadin: number;
  /** Men. */
  erkek: number;
  /** Children. */
  cocuk: number;
}

/** How many guests sit at a desk. */
export interface KuverAnswer {
  kuver: number;
  kuver_detay: KuverDetail;
}

export const ZERO_KUVER_DETAIL: Readonly<KuverDetail> = { kadin: 0, erkek: 0, cocuk: 0 };

export function readKuverDetail(value: unknown): KuverDetail {
  const detail = recordOf(value);
  return {
    kadin: amountOf(detail?.['kadin']),
    erkek: amountOf(detail?.['erkek']),
    cocuk: amountOf(detail?.['cocuk']),
  };
}

/** The guests at a desk. Where nobody counts them there is one; where they are asked for and nobody did, none. */
export function getEffectiveDeskKuver({ kuver, kuver_detay }: KuverAnswer, areCounted: boolean): number {
  const { kadin, erkek, cocuk } = kuver_detay;
  return kadin + erkek + cocuk || kuver || (areCounted ? 0 : 1);
}
