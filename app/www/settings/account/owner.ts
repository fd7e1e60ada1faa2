import { textOf } from '../../core/records/server-record';
import { SessionUser } from '../../core/session/session-records';

export interface Owner {
  name: string;
  email: string;
  phone: string;
  /** Whether offers and news may be sent. */
  marketing: boolean;
}

/** Who the signed-in account belongs to; what is not known is ''. */
export function ownerOf(account: SessionUser | null): Owner {
  const parts = [account?.['first_name'], account?.['last_name']].map(textOf).filter(Boolean);
  return {
    name: parts.join(' ') || textOf(account?.full_name),
    email: textOf(account?.email),
    phone: textOf(account?.['phone']),
    marketing: account?.marketing_consent === true,
  };
}

/** The first letters of the first two words, as a reader of the interface language writes them. */
export function firstInitials(name: string, language: string): string {
  const words = name.split(/\s+/).filter(Boolean).slice(0, 2);
  return words.map((word) => [...word][0].toLocaleUpperCase(language || 'tr')).join('');
}
