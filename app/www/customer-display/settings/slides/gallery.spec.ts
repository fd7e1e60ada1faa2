/*
 * Checks how sample categories are chosen for a business and how an upload is judged by name and
 * size. Each gallery case stores a retail restaurant, starts the load, answers its single request
 * and then compares the signals with the table.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { deployment } from '../../../core/requests/environment';
import { Gallery } from './gallery';
import { problemWith } from './image-upload';

const category = (id: string, sektorler?: string[]) => ({
  id,
  sektorler,
  ad: { tr: `${id} tr` },
  gorseller: [{ url: `${id}.png`, metin: { tr: { title: 'Merhaba' } } }],
});

// Null stands for a failed load. In the last row one entry lacks its sector list, and that
// discards the readable one too.
it.each<[string, unknown, string[] | null]>([
  ['what suits the business', [category('a', ['restoran']), category('b', ['magaza'])], ['b']],
  ['everything when nothing does', [category('a', ['restoran']), category('c', [])], ['a', 'c']],
  ['nothing of an empty gallery', undefined, []],
  ['a failure for a gallery that cannot be read', [category('b', ['magaza']), category('a')], null],
])('shows %s', async (_, kategoriler, shown) => {
  localStorage.setItem('rest', JSON.stringify({ _id: 'r1', settings: { ui_business_sector: 'retail' } }));
  TestBed.configureTestingModule({ providers: [Gallery, provideHttpClient(), provideHttpClientTesting()] });
  const gallery = TestBed.inject(Gallery);
  const loading = gallery.load();
  // The answer must come between load() and the await: before it there is no request to find, and
  // awaiting first would leave the promise waiting for it.
  TestBed.inject(HttpTestingController).expectOne(deployment.displaySamplesUrl).flush({ kategoriler });
  await loading;
  expect(gallery.categories()?.map(({ id }) => id) ?? null).toEqual(shown);
  expect(gallery.hasFailed()).toBe(shown === null);
  const first = gallery.selected();
  if (!first) return;
  expect(gallery.nameOf(first)).toBe(`${first.id} tr`);
  expect(gallery.textsOf(first.pictures[0])).toEqual({ title: 'Merhaba', subtitle: '' });
});

// Exactly 2,097,152 bytes pass and one more does not. The .heic file is also far too big, yet its
// type is reported.
it.each([
  ['menu.JPG', 2 * 1024 * 1024, ''],
  ['menu.png', 2 * 1024 * 1024 + 1, 'IMAGE_TOO_LARGE'],
  ['menu.heic', 9e9, 'INVALID_IMAGE_TYPE'],
])('the file %s of %d bytes', (name, size, problem) =>
  expect(problemWith({ name, size })).toBe(problem && `SETTINGS.CUSTOMER_DISPLAY.${problem}`),
);
