/*
 * Holds what the builder is told about signing for a platform and an environment, without building
 * anything. The first table compares the options exactly, order included; the second expects a
 * throw.
 */
import { expect, it } from 'vitest';
import { signing } from './build-installers.ts';

const feed = { KAVRO_UPDATE_HOST: 'https://updates.example.com' };
const publisher = '--config.win.signtoolOptions.publisherName=';

// The semicolon at the end of the two names adds no third, empty publisher.
it.each([
  ['an application that never updates needs no publisher', 'win32', {}, []],
  ['other systems check updates in their own way', 'darwin', feed, []],
  [
    'a renewed certificate has another name',
    'win32',
    { ...feed, KAVRO_PUBLISHER: 'CN=Kavro, O=Kavro; CN=Kavro Ltd;' },
    ['--config.win.forceCodeSigning=true', `${publisher}CN=Kavro, O=Kavro`, `${publisher}CN=Kavro Ltd`],
  ],
])('%s', (_, platform, env, options) => expect(signing(platform, env)).toEqual(options));

it.each([
  ['win32', { ...feed, KAVRO_PUBLISHER: ' ; ' }, 'KAVRO_PUBLISHER'],
  ['linux', { KAVRO_UPDATE_HOST: 'http://updates.example.com' }, 'https'],
  ['linux', { KAVRO_UPDATE_HOST: 'updates.example.com' }, 'https'],
])('builds no installer whose updates could come from anybody: %s, %j', (platform, env, reason) =>
  expect(() => signing(platform, env)).toThrow(reason),
);
