import { RestSettings } from '../../core/session/session-records';
import {
  OrderScreenConfig,
  normalizeOrderScreenConfig,
  storedOrderScreenConfig,
} from '../../core/settings/order-screen-config';
import { readFlag } from '../../core/settings/setting-values';
import { SettingsForm } from '../../shell/settings/settings-form';

export interface OrderScreenSettings extends OrderScreenConfig {
  /** There is a pickup board at all. */
  module: boolean;
  /** Guests follow their order in the menu on their phones. */
  dock: boolean;
}

export const orderScreenForm = (): SettingsForm<OrderScreenSettings> => new SettingsForm(read, write);

const read = (settings: RestSettings): OrderScreenSettings => ({
  module: readFlag(settings['siparis_ekrani'], false),
  dock: settings['active_order_dock'] === undefined || !!settings['active_order_dock'],
  ...normalizeOrderScreenConfig(settings['order_screen']),
});

const write = ({ module, dock, ...config }: OrderScreenSettings): RestSettings => ({
  siparis_ekrani: module,
  active_order_dock: dock,
  // Whichever room was ticked first makes no difference.
  order_screen: storedOrderScreenConfig({ ...config, saloonIds: config.saloonIds.toSorted() }),
});
