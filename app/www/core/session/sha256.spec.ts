/*
 * Checks `sha256` and `pbkdf2` against a well-known digest and against Node's own `crypto`.
 */
import { createHash, pbkdf2Sync } from 'node:crypto';
import { expect, it } from 'vitest';
import { pbkdf2, sha256 } from './sha256';

const bytes = (length: number) => Uint8Array.from({ length }, (_, i) => i * 7);
const hex = (digest: Uint8Array) => Buffer.from(digest).toString('hex');

it('gives the digest that everybody knows', () => {
  expect(hex(sha256(new TextEncoder().encode('abc')))).toBe(
    'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
  );
});

// The end mark and the length take 9 bytes: 55 still fit one block of 64, 56 need a second; 119
// and 120 meet the same edge one block on.
it.each([0, 55, 56, 64, 65, 119, 120])('pads a message of %i bytes', (length) =>
  expect(hex(sha256(bytes(length)))).toBe(createHash('sha256').update(bytes(length)).digest('hex')),
);

// 70 bytes exceed a block, so that key is hashed first.
it.each([
  [4, 1],
  [4, 20],
  [70, 3],
])('stretches a password of %i bytes over %i rounds', (length, rounds) =>
  expect(hex(pbkdf2(bytes(length), bytes(16), rounds))).toBe(
    pbkdf2Sync(bytes(length), bytes(16), rounds, 32, 'sha256').toString('hex'),
  ),
);
