/*
 * Pins down which text key, tone and parameters come out for given settings and branch states,
 * without translating anything. Small helpers build the input from short state words and squeeze a
 * result into one string, so a table row reads at a glance. The tables cover a row of the list,
 * the summary, and the line about one platform.
 */
import { describe, expect, it } from 'vitest';
import { ORDER_PLATFORMS } from '../../checks/platforms/platforms';
import { RestSettings } from '../../core/session/session-records';
import { Branch } from '../branches/branches';
import { sampleBranch } from '../branches/sample-branch';
import { INTEGRATION_CATALOGUE, LISTED_PLATFORMS } from '../catalogue';
import { Words, platformLine, statusOf, summaryOf } from './integration-status';

const entry = (key: string) => INTEGRATION_CATALOGUE.find((one) => one.key === key)!;
/**
 * Keeps what follows the last dot of the key, then the parameters in the order in which they were
 * written: `count: 5, names: 'A, B'` ends in `5 A, B`. Swapping them in the code would fail these
 * rows.
 */
const told = (words: Words | null) =>
  words && [words.key.split('.').at(-1), ...Object.values(words.params ?? {})].join(' ');
/**
 * Names go by place, so the second state belongs to B. There are letters for six branches.
 */
const branches = (...states: Branch['state'][]) =>
  states.map((state, place) => sampleBranch('ABCDEF'[place]!, state));

// A platform absent from `LISTED_PLATFORMS` would get place -1 in the list and jump to its top.
it.each(ORDER_PLATFORMS)('an owner can connect %s', (platform) => {
  expect(INTEGRATION_CATALOGUE.map((service) => service.platform)).toContain(platform);
  expect(LISTED_PLATFORMS).toContain(platform);
});

describe('a row of the list', () => {
  it.each<[string, string, RestSettings, Branch[], string]>([
    ['that is off', 'fuudy', { fuudy: 0 }, [], 'off DESC_FUUDY'],
    [
      'of one open branch',
      'deliveryhero',
      { deliveryhero: 'true' },
      branches('open'),
      'on STATUS_ONE_OPEN A',
    ],
    [
      'of one that tells nothing',
      'deliveryhero',
      { deliveryhero: 1 },
      branches('unknown'),
      'on STATUS_CONNECTED',
    ],
    [
      'of many, four of them closed',
      'deliveryhero',
      { deliveryhero: true },
      branches('closed', 'today', 'closed', 'closed', 'open'),
      'on STATUS_RESTS_CLOSED 5 A, B, C +1',
    ],
    ['of terminals', 'pavo', { pavo: true, pavo_terminals: [{}, {}] }, [], 'on STATUS_TERMINALS 2'],
    ['of a service without any', 'pavo', { pavo: true }, [], 'on STATUS_CONNECTED'],
    ['of a maker that can do nothing without', 'ingenico', { ingenico: true }, [], 'error NO_DEVICE'],
    ['whose orders stay away', 'trendyol', { trendyol: true }, [], 'error STATUS_DEGRADED'],
  ])('%s', (_, key, settings, all, expected) => {
    // Trendyol is in trouble in all rows, yet that shows just where its own entry is asked for.
    const status = statusOf(entry(key), { settings, branches: all, troubled: new Set(['trendyol']) });
    expect(`${status.tone} ${told(status)}`).toBe(expected);
  });
});

describe('the summary', () => {
  it.each([
    ['nothing is on', [], [], ['HERO_OFF', 'HERO_OFF_DESC']],
    ['no branch has arrived', ['trendyol_eticaret'], [], ['HERO_PLATFORMS 1', 'HERO_NO_RESTS']],
    ['some are closed', ['deliveryhero'], branches('open', 'today'), ['HERO_OPEN 1', 'HERO_CLOSED_NAMES B']],
    ['all are open', ['deliveryhero'], branches('open', 'open'), ['HERO_OPEN 2', 'HERO_ALL_OPEN']],
    // Nobody knows whether those of a platform that can't be reached are open.
    ['nobody can tell', ['deliveryhero'], branches('error', 'error'), ['HERO_NONE_OPEN', null]],
  ])('when %s', (_, keys, all, expected) => {
    expect(summaryOf(keys.map(entry), all).map(told)).toEqual(expected);
  });

  it.each([
    [[], null],
    [['error', 'open'], 'REST_ERROR false'],
    [['open'], 'HERO_P_ONE_OPEN A true'],
    [['today'], 'HERO_P_ONE_CLOSED A false'],
    [['unknown'], 'REST_UNKNOWN false'],
    [['open', 'open', 'closed'], 'HERO_P_MIXED 2 1 true'],
    [['open', 'unknown'], 'HERO_P_OPEN 1 true'],
    [['closed', 'today'], 'HERO_P_CLOSED 2 false'],
  ] as const)('says of branches that are %j: %s', (states, expected) => {
    // Unknown branches aren't counted: `open, unknown` gives 1, not 2.
    const line = platformLine(entry('deliveryhero'), branches(...states));
    // Without a line, `line &&` passes null on, which the first row expects.
    expect(line && `${told(line)} ${line.isOn}`).toBe(expected);
  });
});
