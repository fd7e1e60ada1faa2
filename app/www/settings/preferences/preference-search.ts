import { foldTurkish } from '../../core/formats/fold-turkish';
import { Business, Preference, PreferenceGroup } from './preference';

/** The words of a search; each has to stand somewhere in what is found. */
const termsOf = (search: string): string[] => foldTurkish(search).split(/\s+/).filter(Boolean);

/** A group whose heading matches shows all its rows. `textsOf` gives everything that a row says. */
export function findPreferences(
  groups: readonly PreferenceGroup[],
  search: string,
  textsOf: (part: Preference | PreferenceGroup) => readonly string[],
): PreferenceGroup[] {
  const terms = termsOf(search);
  const matches = (part: Preference | PreferenceGroup) => {
    const text = foldTurkish(textsOf(part).join('\n'));
    return terms.every((term) => text.includes(term));
  };
  return groups
    .map((group) => (matches(group) ? group : { ...group, rows: group.rows.filter(matches) }))
    .filter(({ rows }) => rows.length);
}

/** What the business has in sight, whatever is searched. */
export function shownPreferences(groups: readonly PreferenceGroup[], now: Business): PreferenceGroup[] {
  const isShown = ({ isShown }: Preference | PreferenceGroup) => isShown?.(now) ?? true;
  return groups.filter(isShown).map((group) => ({ ...group, rows: group.rows.filter(isShown) }));
}
