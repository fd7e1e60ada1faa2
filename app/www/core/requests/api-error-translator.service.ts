import { Injectable, inject } from '@angular/core';
import { Translations } from '../languages/translations';
import { SERVER_MESSAGES } from './server-messages';

/** Turns what the server says about a failure into a sentence for the person at the till. */
@Injectable({ providedIn: 'root' })
export class ApiErrorTranslatorService {
  private readonly translations = inject(Translations);

  /** `error` is a failed request, an answer with `status` false or a text; `fallback` a key or a ready text. */
  toMessage(error: unknown, fallback = 'api.error.unknown'): string {
    return this.translations.text(this.resolveKey(error) ?? (fallback || 'api.error.unknown'));
  }

  /** The first thing in the error that the dictionaries have a text for. */
  resolveKey(error: unknown): string | null {
    const keys = extractCandidates(error).map(mapCandidateToKey);
    return keys.find((key) => key !== null && this.translations.has(key)) ?? null;
  }
}

/** What an error says about itself, the most precise first. */
function extractCandidates(error: unknown): string[] {
  if (typeof error === 'string') return [error];
  const whole = asRecord(error);
  const body = asRecord(whole['error'] ?? error);
  const inner = asRecord(body['error']);
  return [
    body['reason'],
    inner['code'],
    body['error_code'],
    firstOf(body['errors']),
    body['message'],
    inner['message'],
    asRecord(firstOf(inner['details']))['message'],
    whole['message'],
  ]
    .map((value) => String(value ?? '').trim())
    .filter((text) => text !== '');
}

export function mapCandidateToKey(candidate: string): string | null {
  const text = candidate.trim();
  if (text.startsWith('api.error')) return text;
  // Turkish sentences need "İ" read as "i", English ones "I".
  const turkish = text.toLocaleLowerCase('tr');
  return (
    SERVER_MESSAGES.get(turkish) ??
    SERVER_MESSAGES.get(text.toLowerCase()) ??
    keyOfSentence(turkish) ??
    keyOfCode(text)
  );
}

/** Sentences that name a saloon or a table. */
function keyOfSentence(text: string): string | null {
  if (text.includes('adında bir salon zaten mevcut')) return 'api.error.saloon_name_already_exists';
  if (text.includes('adında bir masa zaten mevcut')) return 'api.error.table_name_already_exists';
  if (text.startsWith('something went wrong while clearing table')) return 'api.error.table_clear_failed';
  return null;
}

const GENERIC_CODES = [
  'BAD_REQUEST',
  'UNAUTHORIZED',
  'NOT_FOUND',
  'METHOD_NOT_ALLOWED',
  'INTERNAL_SERVER_ERROR',
];

function keyOfCode(text: string): string | null {
  const code = text.toLowerCase();
  if (GENERIC_CODES.includes(text)) return `api.error_code.${code}`;
  if (/^[A-Z0-9_]+$/.test(text)) return `api.error.${code}`;
  if (!/^[a-z0-9_]+$/.test(text)) return null;
  // These name a staff permission that is missing, or a rule of the check.
  const isDetail = /siparis_|urun_|servis_|adisyon_/.test(text);
  return isDetail ? `api.error.detail.${code}` : `api.error.${code}`;
}

const firstOf = (list: unknown): unknown => (Array.isArray(list) ? list[0] : undefined);

const asRecord = (value: unknown): Record<string, unknown> =>
  value && typeof value === 'object' ? (value as Record<string, unknown>) : {};
