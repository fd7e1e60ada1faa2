import { recordOf } from '../../core/records/server-record';
import { RestSettings } from '../../core/session/session-records';
import {
  CustomerDisplayMediaConfig,
  readCustomerDisplayMedia,
  storedCustomerDisplayMedia,
} from '../../core/settings/customer-display-media';
import { SettingsForm } from '../../shell/settings/settings-form';
import { numbered } from './slides/slide-list';

export type DisplayForm = SettingsForm<CustomerDisplayMediaConfig>;

export const displayForm = (): DisplayForm => new SettingsForm(read, write);

function read({ customer_display: stored }: RestSettings): CustomerDisplayMediaConfig {
  const media = readCustomerDisplayMedia(stored);
  // The display counts a slideshow without slides as off; the switch shows what was chosen.
  return { ...media, enabled: recordOf(stored)?.['enabled'] !== false, items: numbered(media.items) };
}

const write = (media: CustomerDisplayMediaConfig): RestSettings => ({
  customer_display: storedCustomerDisplayMedia(media),
});

const MIN_SECONDS = 2;
const MAX_SECONDS = 60;

/** How long an image stays, within what the page offers. */
export const secondsOf = ({ intervalMs }: CustomerDisplayMediaConfig): number =>
  Math.min(MAX_SECONDS, Math.max(MIN_SECONDS, Math.round(intervalMs / 1000)));

export const imageSeconds = { least: MIN_SECONDS, most: MAX_SECONDS } as const;
