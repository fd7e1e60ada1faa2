import { foldTurkish } from '../../core/formats/fold-turkish';
import { ServerRecord, textOf } from '../../core/records/server-record';
import { TaxNumberKind } from './tax-number';

export interface BuyerName {
  name: string;
  kind: 'title' | 'person';
}

/** What the tax office knows about a buyer. */
export interface Taxpayer {
  /** Under which the invoice may go, the likeliest first. */
  names: readonly BuyerName[];
  office: string;
  officeCode: string;
  /** Since when the buyer is out of business, or in which words; '' for who may be invoiced. */
  inactive: string;
}

export function readTaxpayer(record: ServerRecord, kind: TaxNumberKind): Taxpayer {
  const text = (field: string) => oneLine(textOf(record[field]));
  const person: BuyerName = { name: oneLine(`${text('ad')} ${text('soyad')}`), kind: 'person' };
  const title: BuyerName = { name: text('unvan') || text('kimlikUnvani'), kind: 'title' };
  const names = kind === 'tuzel' ? [title, person] : [person, title];
  const status = text('faalTerkDurumu');
  const hasStopped = ['terk', 'kapan', 'pasif'].some((word) => foldTurkish(status).includes(word));
  const stoppedOn = text('isiBirakmaTarihi');
  return {
    names: names.filter(({ name }, i) => name && (!i || name !== names[0].name)),
    // Some devices write the field itself with the Turkish letter.
    office: text('vergiDairesiAdi') || text('vergiDairesiAdı'),
    officeCode: text('vergiDairesiKodu'),
    inactive: stoppedOn ? formatIsoDateForDisplay(stoppedOn) : hasStopped ? status : '',
  };
}

export const oneLine = (text: string): string => text.trim().replace(/\s+/g, ' ');

/** As Turkish papers write a day; what does not begin with one stays as it is. */
function formatIsoDateForDisplay(text: string): string {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)/.exec(text) ?? [];
  return day ? `${day}.${month}.${year}` : text;
}
