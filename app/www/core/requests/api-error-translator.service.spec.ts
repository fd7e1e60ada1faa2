/*
 * Follows a server failure to the sentence shown: first one text to its dictionary key, then whole
 * error objects to a text. The second part loads a tiny dictionary, since a key without a text
 * there is passed over.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it } from 'vitest';
import { Translations } from '../languages/translations';
import { ApiErrorTranslatorService, mapCandidateToKey } from './api-error-translator.service';

// Lower-case codes with a part such as `urun_` go under `detail`, others directly under
// `api.error`. `Bad_Code` mixes cases, so it fits neither code pattern and gives null.
it.each([
  ['Desk not found', 'api.error.table_not_found'],
  ['Invalid email or password', 'api.error.invalid_email_or_password'],
  ['SİLİNECEK SALON BULUNAMADI VEYA ZATEN SİLİNMİŞ.', 'api.error.saloon_not_found_or_already_deleted'],
  ['"Teras" adında bir salon zaten mevcut.', 'api.error.saloon_name_already_exists'],
  ['NOT_FOUND', 'api.error_code.not_found'],
  ['FORBIDDEN', 'api.error.forbidden'],
  ['INVALID_PRICE', 'api.error.invalid_price'],
  ['urun_silme', 'api.error.detail.urun_silme'],
  ['bahane_not_found', 'api.error.bahane_not_found'],
  ['api.error.session_revoked', 'api.error.session_revoked'],
  ['Bad_Code', null],
  ['<html>Bad gateway</html>', null],
])('%s', (message, key) => expect(mapCandidateToKey(message)).toBe(key));

describe('the message for an error', () => {
  beforeEach(() =>
    TestBed.inject(Translations).use('en', {
      GENERIC: 'Something went wrong.',
      api: {
        error: { unknown: 'Please try again.', session_expired: 'Session over', items_not_found: 'No items' },
      },
    }),
  );

  // Candidates are tried in a fixed order: `reason` comes before `message`, and the body's
  // `errors` before the outer `message`. A string as body yields no candidate, which leaves the
  // fallback.
  it.each([
    [
      'the reason before the message',
      { reason: 'session expired', message: 'items not found' },
      'Session over',
    ],
    ['the body of a failed request', { error: { errors: ['items not found'] }, message: 'Http' }, 'No items'],
    [
      'the next one when there is no text',
      { reason: 'invalid desk_id', message: 'items not found' },
      'No items',
    ],
    [
      'a detail of an inner error',
      { error: { error: { details: [{ message: 'items not found' }] } } },
      'No items',
    ],
    ['the fallback', { error: '<html>' }, 'Something went wrong.'],
    ['the fallback for nothing at all', null, 'Something went wrong.'],
  ])('%s', (_, error, text) =>
    expect(TestBed.inject(ApiErrorTranslatorService).toMessage(error, 'GENERIC')).toBe(text),
  );

  it('takes a ready sentence as fallback, and has one of its own', () => {
    const translator = TestBed.inject(ApiErrorTranslatorService);
    expect(translator.toMessage({}, 'Masa taşınamadı.')).toBe('Masa taşınamadı.');
    // An empty fallback counts as none, so the text of `api.error.unknown` is used.
    expect(translator.toMessage({}, '')).toBe('Please try again.');
  });
});
