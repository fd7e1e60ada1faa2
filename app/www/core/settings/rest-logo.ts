import { firstPresent, recordOf, textOf } from '../records/server-record';

/** The address of the business's logo, in whatever form the record has it; '' for none. */
export function restLogoUrl(rest: { logo?: unknown } | null | undefined): string {
  const logo: unknown = Array.isArray(rest?.logo) ? rest.logo[0] : rest?.logo;
  const record = recordOf(logo);
  return textOf(record ? firstPresent(record, 'url', 'path', 'src', 'location') : logo);
}
