import { withListChange } from '../../core/records/list-changes';
import { changedFields } from '../../core/records/same-record';
import { ServerRecord, isSet, listOf, recordsOf, textOf } from '../../core/records/server-record';
import { COUNTED, CustomerFields, CustomerType, isInUse, readCustomer } from '../customer';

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
  /** The first one gets what is sent to the customer. One line at least, to write in. */
  mails: readonly string[];
  addresses: readonly CustomerAddress[];
}

export const emptyAddress: CustomerAddress = { adres: '', tarif: '', bolge: '', city: '' };

/** `country` stands there for whoever has none. */
export function formOf(
  record: ServerRecord,
  customerType: CustomerType = 'callerUser',
  country = '',
): CustomerForm {
  const text = (field: string) => textOf(record[field]);
  const name = text('name') === '-' ? '' : text('name');
  const kind = text('musteri_tipi').toLowerCase();
  const mails = [...new Set([text('mail'), ...listOf(record['mails']).map(textOf)])].filter(Boolean);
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
    ulke: text('ulke') || country,
    il: text('il'),
    ilce: text('ilce'),
    is_active: isInUse(record),
    send_sms: isSet(record['send_sms']),
    send_mail: isSet(record['send_mail']),
    mails: mails.length ? mails : [''],
    addresses: addresses.length ? addresses : [emptyAddress],
  };
}

/** The addresses of a customer; older records keep them under their former name. */
export function addressesOf(record: ServerRecord): CustomerAddress[] {
  const lists = [record['adresList'], record['adres']].map(listOf);
  return recordsOf(lists.find(({ length }) => length)).map((line) => ({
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

/** The key of what to say about the first that is missing; null when the form is complete. */
export function whatIsMissing(form: CustomerForm): string | null {
  const missing = requiredFields(form).find((field) => !form[field].trim());
  if (!missing) return null;
  const isPerson = form.customerType === 'cariUser' && ['ad', 'soyad'].includes(missing);
  return `CUSTOMERS.TOAST.REQUIRED_${isPerson ? 'NAME_SURNAME' : asked[missing]}`;
}

const asked: Record<RequiredField, string> = {
  ad: 'NAME',
  soyad: 'NAME_SURNAME',
  musteri_tipi: 'CUSTOMER_TYPE',
  sirket: 'COMPANY',
  musteri_vkn: 'VKN',
  vergi_dairesi: 'TAX_OFFICE',
  ulke: 'COUNTRY',
  il: 'CITY',
  ilce: 'DISTRICT',
};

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

/** The newest record with what was changed in the form since it was opened: somebody else may have changed the rest. */
export function changedRecordOf(
  newest: ServerRecord,
  opened: CustomerForm,
  form: CustomerForm,
): CustomerFields {
  const current = formOf(newest);
  const before = newRecordOf(current);
  const [was, is] = [trimmed(opened), trimmed(form)];
  const after = newRecordOf({
    ...current,
    ...changedFields(was, is),
    addresses: withListChange(current.addresses, { before: was.addresses, after: is.addresses }),
    mails: withListChange(current.mails, { before: was.mails, after: is.mails }),
  });
  const changed = changedFields(before, after);
  const { ad, soyad, adresList, address } = after;
  const kept = Object.entries(newest).filter(([field]) => !COUNTED.includes(field));
  return {
    ...Object.fromEntries(kept),
    ...changed,
    // The form shows one for who has none.
    ...(current.customerType === 'cariUser' && !textOf(newest['ulke']) && { ulke: is.ulke }),
    // Older records know only the whole name, and keep their addresses under another one.
    ...('name' in changed && { ad, soyad }),
    ...('adresList' in changed && {
      adres: adresList,
      // It may have come from elsewhere, such as a platform.
      address: address || (newest['address'] === before['address'] ? '' : newest['address']),
    }),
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
