import { RestSettings } from '../../core/session/session-records';
import { OrderScreenConfig, storedOrderScreenConfig } from '../../core/settings/order-screen-config';
import { SETTINGS } from '../../core/settings/settings';
import { SettingsForm } from '../../shell/settings/settings-form';

export interface OrderScreenSettings extends OrderScreenConfig {
  /** There is a pickup board at all. */
  module: boolean;
  /** Guests follow their order in the menu on their phones. */
  dock: boolean;
}

export const orderScreenForm = (): SettingsForm<OrderScreenSettings> => new SettingsForm(read, write);

const read = (settings: RestSettings): OrderScreenSettings => ({
  module: SETTINGS.isOrderScreenModuleEnabled.of(settings),
  dock: settings['active_order_dock'] === undefined || !!settings['active_order_dock'],
  ...SETTINGS.getOrderScreenConfig.of(settings),
});

const write = ({ module, dock, ...config }: OrderScreenSettings): RestSettings => ({
  siparis_ekrani: module,
  active_order_dock: dock,
  // Whichever room was ticked first makes no difference.
  order_screen: storedOrderScreenConfig({ ...config, saloonIds: config.saloonIds.toSorted() }),
});
