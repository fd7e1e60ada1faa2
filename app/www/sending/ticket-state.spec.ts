import { expect, it } from 'vitest';
import { TicketEvent, TicketState, after } from './ticket-state';
import type { TicketWord } from './what-still-holds';

it.each<[TicketWord, TicketState['then'], TicketEvent[], TicketState['stage']]>([
  ['cook', 'print', ['arrived'], 'printing'],
  ['cook', 'print', ['missing'], 'lost'],
  // A check shows it after all.
  ['cook', 'print', ['missing', 'arrived'], 'printing'],
  ['cook', 'wait for money', ['missing', 'left long ago', 'arrived'], 'unpaid'],
  ['cook', 'wait for money', ['arrived', 'left long ago'], 'unpaid'],
  ['cook', 'wait for money', ['arrived', 'wanted', 'not printed'], 'unprinted'],
  // Nobody prints what no server has said yes to.
  ['cook', 'print', ['wanted'], 'asked'],
  ['note', 'print', ['arrived'], 'gathering'],
  ['note', 'print', ['arrived', 'left behind'], 'printing'],
  ['cancel', 'print', ['arrived', 'left behind'], 'printing'],
  // Only people know whether the kitchen still wants to hear of it.
  ['cancel', 'print', ['left long ago', 'arrived'], 'unprinted'],
  ['cancel', 'print', ['arrived', 'left long ago'], 'unprinted'],
  ['serve', 'print', ['arrived', 'not printed', 'left behind'], 'unprinted'],
])('%s, then %s: %s', (word, then, events, stage) => {
  const start: TicketState = { stage: 'asked', word, then };
  expect(events.reduce(after, start).stage).toBe(stage);
});
