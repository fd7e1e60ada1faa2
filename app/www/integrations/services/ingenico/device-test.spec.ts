/*
 * Runs testDevice() on made-up answers of a bridge and its device, one row for each case, and
 * compares the text, its parameters and whether the result counts as good.
 */
import { expect, it } from 'vitest';
import { IngenicoService } from '../../../checkout/ingenico/ingenico.service';
import { testDevice } from './device-test';

const terminal = { name: 'Kasa', ip: '10.0.0.5', device: 'KASA1' };
/**
 * A tax of 1000 is divided by 100 and reads %10; the second rate has none and falls back to %0.
 */
const rates = [{ dep: 0, name: 'KDV 1', tax: 1000 }, { name: 'KDV 2' }];

it.each([
  ['is not there', '', null, 'TEST_UNREACHABLE', { url: 'http://10.0.0.5:8081' }],
  ['works on a sale', 'pong', null, 'TEST_NO_DEVICE', undefined],
  ['has no tax rates', 'pong', { device: 'kasa1', rates: [] }, 'TEST_NO_DEVICE', undefined],
  ['can choose no device', 'pong', { rates }, 'TEST_OLD_BRIDGE', undefined],
  ['lets another one answer', 'pong', { device: 'KASA2', rates }, 'TEST_UNKNOWN_DEVICE', { detail: 'KASA2' }],
  ['answers', 'pong', { device: 'kasa1', rates }, 'TEST_OK', { count: 2 }],
])('says that a device %s', async (_, pong, taxes, text, params) => {
  const ingenico = {
    ping: async () => pong,
    // Null in a row makes the device refuse to answer, which testDevice() reports as
    // TEST_NO_DEVICE.
    taxes: async () => taxes ?? Promise.reject(new Error('busy')),
  } as unknown as IngenicoService;
  const result = await testDevice(ingenico, terminal);
  expect(result).toMatchObject({ text, params, isGood: text === 'TEST_OK' });
  if (result.isGood) expect(result.rates).toEqual(['KDV 1: %10', 'KDV 2: %0']);
});
