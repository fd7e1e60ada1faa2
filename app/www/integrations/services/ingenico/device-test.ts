import { baseUrl } from '../../../checkout/ingenico/bridge-address';
import { checkDeviceAnswer } from '../../../checkout/ingenico/device-check';
import { IngenicoService } from '../../../checkout/ingenico/ingenico.service';
import { formatAppPercent } from '../../../core/formats/app-number';
import { listOf, numberOf, recordOf, textOf } from '../../../core/records/server-record';
import { IngenicoTerminal } from '../../../core/settings/payment-terminals';

/** What a test has shown; its text stands in the page's group. */
export interface DeviceTest {
  readonly isGood: boolean;
  readonly text: string;
  readonly params?: Record<string, string | number>;
  /** The device's tax rates, such as "KDV 1: %10". */
  readonly rates?: readonly string[];
}

/** Asks the bridge whether it is there, and the device for its tax rates: whoever can read them can print a receipt. */
export async function testDevice(ingenico: IngenicoService, terminal: IngenicoTerminal): Promise<DeviceTest> {
  const isThere = (await ingenico.ping(terminal).catch(() => '')) === 'pong';
  if (!isThere) return no('TEST_UNREACHABLE', { url: baseUrl(terminal.ip) });
  const answer = await ingenico.taxes(terminal).catch(() => null);
  if (answer === null) return no('TEST_NO_DEVICE');
  const check = checkDeviceAnswer(terminal, answer);
  if (!check.ok)
    return check.reason === 'old_bridge'
      ? no('TEST_OLD_BRIDGE')
      : no('TEST_UNKNOWN_DEVICE', { detail: check.detail || textOf(terminal.device) });
  const rates = listOf(recordOf(answer)?.['rates']).map(rateLabel);
  if (!rates.length) return no('TEST_NO_DEVICE');
  return { isGood: true, text: 'TEST_OK', params: { count: rates.length }, rates };
}

const no = (text: string, params?: DeviceTest['params']): DeviceTest => ({ isGood: false, text, params });

/** The device counts hundredths of a percent. */
function rateLabel(rate: unknown): string {
  const { name, tax } = recordOf(rate) ?? {};
  return `${textOf(name)}: ${formatAppPercent((numberOf(tax) ?? 0) / 100)}`;
}
