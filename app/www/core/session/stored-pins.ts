import { pbkdf2 } from '@noble/hashes/pbkdf2.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { Personnel } from './session-records';

/** As many as a slow till works off for thirty staff members within a few milliseconds. */
const ROUNDS = 10;

/** Staff records for this device's storage: in place of the PIN they hold what it takes to check one. */
export function protectStaffPins(staff: readonly Personnel[]): Personnel[] {
  return staff.map((member) => {
    const kept = protectPin(member);
    if (kept.pin_digest) kept.pin_begins_longer = staff.some((other) => mayBegin(member, other));
    return kept;
  });
}

/** One record alone, which says nothing about the PINs of others. */
export function protectPin({ pass, ...kept }: Personnel): Personnel {
  return isSet(pass) ? { ...kept, ...digestPin(String(pass)) } : kept;
}

export function pinMatches(member: Personnel, candidate: string): boolean {
  return (
    !!member.pin_digest &&
    member.pin_length === candidate.length &&
    member.pin_digest === digest(candidate, member.pin_salt ?? '')
  );
}

function digestPin(pin: string): Pick<Personnel, 'pin_salt' | 'pin_digest' | 'pin_length'> {
  const salt = asText(crypto.getRandomValues(new Uint8Array(16)));
  return { pin_salt: salt, pin_digest: digest(pin, salt), pin_length: pin.length };
}

/** Whether the member's PIN begins the other's longer one. */
function mayBegin(member: Personnel, other: Personnel): boolean {
  const pin = isSet(member.pass) ? String(member.pass) : null;
  const length = pin?.length ?? member.pin_length ?? 0;
  if (isSet(other.pass)) {
    const longer = String(other.pass);
    if (longer.length <= length) return false;
    return pin === null ? pinMatches(member, longer.slice(0, length)) : longer.startsWith(pin);
  }
  if ((other.pin_length ?? 0) <= length) return false;
  // A digest doesn't tell how its PIN begins. What was found when both were known still holds; a new PIN counts
  // as a beginning, so that nobody is signed in as somebody else.
  return pin !== null || member.pin_begins_longer !== false;
}

const isSet = (pass: Personnel['pass']): boolean => pass !== undefined && pass !== null && pass !== '';

function digest(pin: string, salt: string): string {
  const bytes = new TextEncoder();
  // The browser's own makes its callers wait, and exists on secure pages only.
  return asText(pbkdf2(sha256, bytes.encode(pin), bytes.encode(salt), { c: ROUNDS, dkLen: 32 }));
}

const asText = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes));
