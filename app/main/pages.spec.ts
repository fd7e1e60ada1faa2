/*
 * Tries the page server against a real folder on disk, then the policy it sends with HTML, then
 * the check on addresses that are to be opened outside. The folder is laid out once and shared, as
 * the tests only read from it.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { answerPage } from './pages.ts';
import { outsideAddress } from './safety.ts';

const folder = mkdtempSync(join(tmpdir(), 'kavro-'));
// A folder whose name has an extension: the extension check lets it pass, so the check for a real
// file must stop it.
mkdirSync(join(folder, 'www', 'assets.d'), { recursive: true });
// Its path starts with the same letters as www, so a comparison without the separator would let it
// through.
mkdirSync(join(folder, 'www-old'));
writeFileSync(join(folder, 'www', 'index.html'), '<script>start()</script>');
writeFileSync(join(folder, 'www', 'kö şk.json'), '{}');
writeFileSync(join(folder, 'secret.json'), 'secret');
writeFileSync(join(folder, 'www-old', 'a.js'), 'secret');
writeFileSync(join(folder, 'splash.html'), 'splash');

const entryPage = '<script>start()</script>';

// The slashes are written as %2F because the URL parser resolves a plain "../" itself, and the
// path would no longer lead out.
it.each([
  ['the root', 'app://index.html', entryPage],
  ['a place in the application', 'app://index.html/orders/table', entryPage],
  ['a missing file', 'app://index.html/gone.png', entryPage],
  ['a folder', 'app://index.html/assets.d', entryPage],
  ['a file', 'app://index.html/k%C3%B6%20%C5%9Fk.json', '{}'],
  ['a name that cannot be decoded', 'app://index.html/%E0%A4%A.json', entryPage],
  ['a way out of the folder', 'app://index.html/..%2Fsecret.json', entryPage],
  ['a neighbour of the folder', 'app://index.html/..%2Fwww-old%2Fa.js', entryPage],
  ['the splash page', 'app://splash.html/', 'splash'],
])('answers %s', async (_, url, content) => {
  expect(await (await answerPage(url, folder)).text()).toBe(content);
});

it('lets only the scripts run that the pages were built with', async () => {
  const policy = (await answerPage('app://index.html/', folder)).headers.get('Content-Security-Policy');
  expect(policy).toContain("script-src 'self' 'wasm-unsafe-eval' 'sha256-");
  // The quote before unsafe lets 'wasm-unsafe-eval' pass, and [^;]* stops at the end of the
  // directive, since style-src does hold 'unsafe-inline'.
  expect(policy).not.toMatch(/script-src[^;]*'unsafe/);
});

it('opens only addresses outside that cannot start anything on this computer', () => {
  expect(outsideAddress('https://example.com/a?b')).toBe('https://example.com/a?b');
  expect(outsideAddress('tel:+90 212')).toBe('tel:+90 212');
  for (const url of ['file:///bin/sh', 'C:\\Windows\\calc.exe', 'ms-settings:', '\\\\host\\share', '', null])
    expect(() => outsideAddress(url)).toThrow('Bu adres açılamaz');
});
