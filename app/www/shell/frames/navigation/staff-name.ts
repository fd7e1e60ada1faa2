import type { Personnel } from '../../../core/session/session-records';

/** What the staff member at the till is called; empty with nobody signed in. */
export function staffName(member: Personnel | null): string {
  return (member?.name || member?.full_name || member?.email || '').trim();
}

/** Two letters that stand for a person, as a Turkish reader writes them. */
export function initialsOf(name: string): string {
  const words = name.split(/\s+/).filter(Boolean);
  const letters =
    words.length > 1 ? firstLetters(words[0]) + firstLetters(words.at(-1)!) : firstLetters(name, 2);
  return letters.toLocaleUpperCase('tr') || '·';
}

const firstLetters = (word: string, count = 1): string => [...word].slice(0, count).join('');
