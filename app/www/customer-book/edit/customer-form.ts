import { ServerRecord, isSet, listOf, recordOf, textOf } from '../../core/records/server-record';
import { CustomerFields, CustomerType, readCustomer } from '../customer';

/** Where something is delivered: the address, how to find it, its region and its city. */
export interface CustomerAddress {
  adres: string;
  tarif: string;
  bolge: string;
  city: string;
}

/** A customer as people fill it in. */
export interface CustomerForm {
  customerType: CustomerType;
  ad: string;
  soyad: string;
  tel: string;
  note: string;
  /** "gercek" for a person, "tuzel" for a company; empty until somebody has chosen. */
  musteri_tipi: string;
  sirket: string;
  musteri_vkn: string;
  vergi_dairesi: string;
  ulke: string;
  il: string;
  ilce: string;
  is_active: boolean;
  send_sms: boolean;
  send_mail: boolean;
  /** One line at least, to write in. */
  mails: readonly string[];
  addresses: readonly CustomerAddress[];
}

export const emptyAddress: CustomerAddress = { adres: '', tarif: '', bolge: '', city: '' };

export function formOf(record: ServerRecord, customerType: CustomerType = 'callerUser'): CustomerForm {
  const text = (field: string) => textOf(record[field]);
  const name = text('name') === '-' ? '' : text('name');
  const kind = text('musteri_tipi').toLowerCase();
  const mails = listOf(record['mails']).map(textOf).filter(Boolean);
  const addresses = addressesOf(record);
  return {
    customerType: readCustomer(record)?.customerType ?? customerType,
    // Older records know only the whole name.
    ad: text('ad') || text('soyad') ? text('ad') : name,
    soyad: text('soyad'),
    tel: text('tel') || text('phone'),
    note: text('note'),
    musteri_tipi: ['gercek', 'tuzel'].includes(kind) ? kind : '',
    sirket: text('sirket'),
    musteri_vkn: text('musteri_vkn'),
    vergi_dairesi: text('vergi_dairesi'),
    ulke: text('ulke') || 'Türkiye',
    il: text('il'),
    ilce: text('ilce'),
    is_active: record['is_active'] !== false,
    send_sms: isSet(record['send_sms']),
    send_mail: isSet(record['send_mail']),
    mails: mails.length ? mails : [text('mail')],
    addresses: addresses.length ? addresses : [emptyAddress],
  };
}

/** The addresses of a customer; older records keep them under their former name. */
export function addressesOf(record: ServerRecord): CustomerAddress[] {
  const lists = [record['adresList'], record['adres']].map(listOf);
  return (lists.find(({ length }) => length) ?? [])
    .map(recordOf)
    .filter((line) => line !== null)
    .map((line) => ({
      adres: textOf(line['adres']),
      tarif: textOf(line['tarif']),
      bolge: textOf(line['bolge']),
      city: textOf(line['city']),
    }));
}

const ofCompany = ['sirket', 'musteri_vkn', 'vergi_dairesi'] as const;
const ofPerson = ['ad', 'soyad'] as const;
const ofAccount = ['ulke', 'il', 'ilce'] as const;
export type RequiredField =
  (typeof ofCompany)[number] | (typeof ofPerson)[number] | (typeof ofAccount)[number] | 'musteri_tipi';

/** What a customer of this kind can't do without, in the order in which it is asked for. */
export function requiredFields(form: CustomerForm): readonly RequiredField[] {
  if (form.customerType === 'callerUser') return ['ad'];
  if (!form.musteri_tipi) return ['musteri_tipi', ...ofAccount];
  return [...(form.musteri_tipi === 'tuzel' ? ofCompany : ofPerson), ...ofAccount];
}

export const missingFields = (form: CustomerForm): readonly RequiredField[] =>
  requiredFields(form).filter((field) => !form[field].trim());

/** The record of a new customer. */
export function newRecordOf(form: CustomerForm): CustomerFields {
  const { customerType, addresses, mails: lines, ...fields } = trimmed(form);
  const isOnAccount = customerType === 'cariUser';
  const { musteri_tipi, ulke, il, ilce, ...common } = fields;
  const mails = lines.filter(Boolean);
  const adresList = isOnAccount ? [] : addresses.filter((line) => Object.values(line).some(Boolean));
  return {
    ...common,
    ...(isOnAccount && { musteri_tipi, ulke, il, ilce }),
    name: `${common.ad} ${common.soyad}`.trim(),
    phone: common.tel,
    mail: mails[0] ?? '',
    mails,
    adresList,
    address: adresList[0]?.adres ?? '',
  };
}

/**
 * The newest record with what was changed in the form since it was opened, and with nothing else: somebody may have
 * changed other fields meanwhile. The number names the customer, and stays.
 */
export function changedRecordOf(
  newest: ServerRecord,
  opened: CustomerForm,
  form: CustomerForm,
): CustomerFields {
  const [before, after] = [opened, form].map(newRecordOf) as [CustomerFields, CustomerFields];
  const changes = Object.entries(after).filter(
    ([field, value]) =>
      !['tel', 'phone'].includes(field) && JSON.stringify(value) !== JSON.stringify(before[field]),
  );
  const isOnAccount = form.customerType === 'cariUser';
  const changed = Object.fromEntries(changes);
  return {
    ...newest,
    ...changed,
    // A caller's form has no lines for them, and older records have the addresses under both names.
    ...(!isOnAccount && { mail: newest['mail'], mails: newest['mails'] }),
    ...('adresList' in changed && { adres: changed['adresList'] }),
  };
}

function trimmed(form: CustomerForm): CustomerForm {
  const trim = (value: unknown): unknown => {
    if (typeof value === 'string') return value.trim();
    if (Array.isArray(value)) return value.map(trim);
    if (value && typeof value === 'object')
      return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, trim(inner)]));
    return value;
  };
  return trim(form) as CustomerForm;
}
