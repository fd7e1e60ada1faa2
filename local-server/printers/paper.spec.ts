/*
 * Sends hand-built printer bytes through `readPaper` and compares the drawn text. `esc` and `gs`
 * build commands, and `print` joins them with plain strings into one stream, so state set by one
 * part holds for those after it.
 */
import { expect, it } from 'vitest';
import { readPaper } from './paper.ts';

const esc = (name: string, ...values: number[]) => [27, name.charCodeAt(0), ...values];
const gs = (name: string, ...values: number[]) => [29, name.charCodeAt(0), ...values];
/**
 * Latin-1 gives one byte a letter: '\xfe' goes out as 254, which code page 28 shows as ş.
 */
const print = (...parts: (string | number[])[]) =>
  readPaper(
    Uint8Array.from(
      parts.flatMap((part) => (typeof part === 'string' ? [...Buffer.from(part, 'latin1')] : part)),
    ),
  );

it('shows a ticket as it lies on the counter', () => {
  // Byte 213 is the euro only on page 19, so page 28 is restored for the text that follows.
  const euro = [28, 46, ...esc('t', 19), 213, ...esc('t', 28)];
  expect(
    print(
      [...esc('@'), ...esc('t', 28), ...esc('a', 1)],
      'KAVRO POS\n',
      [...esc('E', 1), ...gs('!', 17)],
      'Siparis No: 12\n',
      [...esc('E', 0), ...gs('!', 0), ...esc('a', 0)],
      'MUSTERI:                             ',
      esc('E', 1),
      'Ayse Yilmaz',
      esc('E', 0),
      '\nCaf\xe9 \xfe 3.00 ',
      euro,
      '\n',
      [...esc('a', 2), ...gs('!', 1)],
      'Masa: 4\n',
      [...esc('p', 1, 25, 250), ...esc('d', 1), ...gs('V', 0)],
    ),
  ).toMatchInlineSnapshot(`
    "│                   KAVRO POS                    │
    │                 Siparis No: 12                 │ double bold
    │MUSTERI:                             Ayse Yilmaz│ bold "Ayse Yilmaz"
    │Café ş 3.00 €                                   │
    │                                         Masa: 4│ tall
    » the drawer opens (pin 5, 50 ms)
    │                                                │
    ✂╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌╌
    "
  `);
});

it('folds a row where the paper ends, also for wide letters', () => {
  // 34 is 0x22: width and height are both 2 + 1 = 3, so 48 columns hold 16 letters.
  const rows = print(gs('!', 34), 'A long heading in triple size\n').split('\n');
  expect(rows[0]).toContain('│A long heading i ');
  expect(rows[1]).toContain('│n triple size ');
});

it('points out what a printer would not do as meant', () => {
  // The slice drops the 0, which would otherwise be noted as an unknown control byte.
  const paper = print('left', esc('a', 1), ' still left\n', gs('(', 0).slice(0, 2), 'no line feed');
  expect(paper).toContain('│left still left ');
  expect(paper).toMatch(
    /» alignment changed within a row[^]*» unknown command GS \([^]*» the last row waits/,
  );
});
