import { Injectable } from '@angular/core';
import { recordOf } from '../../core/records/server-record';
import { RestSettings } from '../../core/session/session-records';
import {
  CustomerDisplayMediaConfig,
  readCustomerDisplayMedia,
  storedCustomerDisplayMedia,
} from '../../core/settings/customer-display-media';
import { displayStyleOf, isHexColor } from '../../core/settings/customer-display-style';
import { SettingsForm } from '../../shell/settings/settings-form';
import { numbered } from './slides/slide-list';

/** What the business has decided about its customer displays; one for the page and its windows. */
@Injectable()
export class DisplayForm extends SettingsForm<CustomerDisplayMediaConfig> {
  constructor() {
    super(read, write);
  }
}

function read({ customer_display: stored }: RestSettings): CustomerDisplayMediaConfig {
  const media = readCustomerDisplayMedia(stored);
  // A slideshow without slides counts as off elsewhere; here the switch stays as it was left.
  return { ...media, enabled: recordOf(stored)?.['enabled'] !== false, items: numbered(media.items) };
}

const write = (media: CustomerDisplayMediaConfig): RestSettings => ({
  customer_display: storedCustomerDisplayMedia(media),
});

/** How long an image may stay, in seconds. */
export const imageSeconds = { least: 2, most: 60 } as const;

export const secondsOf = ({ intervalMs }: Pick<CustomerDisplayMediaConfig, 'intervalMs'>): number =>
  Math.min(imageSeconds.most, Math.max(imageSeconds.least, Math.round(intervalMs / 1000)));

type Look = Pick<CustomerDisplayMediaConfig, 'style' | 'colors'>;

/** The colour that stands out: the chosen one, or the style's own. */
export const accentOf = ({ style, colors }: Look): string =>
  colors.accent?.trim().toLowerCase() ?? displayStyleOf(style).accent;

/** The style's own accent is stored as none, and so is what is no colour. */
export function withAccent({ style, colors }: Look, color: string): Pick<Look, 'colors'> {
  const accent = color.trim().toLowerCase();
  const isOwn = accent === displayStyleOf(style).accent;
  return { colors: { ...colors, accent: isHexColor(accent) && !isOwn ? accent : undefined } };
}
