/*
 * Puts the current target into words for the settings. A wireless target is looked up among the
 * paired displays, a wired one among the selectable screens. Nothing is kept here: the result
 * depends on the arguments, and on the time for a wireless display.
 */
import { Translations } from '../../../core/languages/translations';
import { ScreenDevice, isOnline } from '../../../shell/pairing/public.service';
import { CustomerDisplayLink } from '../../customer-display-link';
import { CustomerDisplayScreen, screenOf } from '../../link/display-target';

type Texts = Pick<Translations, 'text'>;
type Link = Pick<
  CustomerDisplayLink,
  'platform' | 'target' | 'selectableScreens' | 'screensAllowed' | 'browserWindowOpen'
>;

export interface TargetInfo {
  name: string;
  /** '' when there is nothing to say about it. */
  status: string;
  isOn: boolean;
}

/** Where the guests of this till look, in words, and whether anything is shown there. */
export function targetInfo(link: Link, paired: readonly ScreenDevice[], translations: Texts): TargetInfo {
  const text = (key: string, params = {}) => translations.text('SETTINGS.CUSTOMER_DISPLAY.' + key, params);
  const target = link.target();
  if (target.kind === 'wireless') {
    const display = paired.find(({ id }) => id === target.id);
    const isOn = !!display && isOnline(display);
    // The list's name comes first, as it may be newer. If the display is gone or its name is
    // empty, the name kept in the target is used.
    const name = text('WIRELESS_LABEL', { name: display?.name || target.name });
    return { name, isOn, status: text(isOn ? 'STATUS_ONLINE' : 'STATUS_OFFLINE') };
  }
  const isInBrowser = link.platform === 'web';
  const screen = screenOf(target, link.selectableScreens());
  if (!screen) {
    // Without permission a browser cannot tell which screens exist, so a missing one is reported
    // as none known rather than not found.
    const isUnknown = isInBrowser && !link.screensAllowed();
    return { name: text(isUnknown ? 'SCREEN_NONE' : 'WIRED_NOT_FOUND'), isOn: false, status: '' };
  }
  // Outside a browser a screen that is found counts as connected; in a browser its window must be
  // open too.
  const isOn = !isInBrowser || link.browserWindowOpen();
  const status = text(isOn ? 'STATUS_CONNECTED' : 'STATUS_WINDOW_CLOSED');
  return { name: screenLabel(screen, link, translations), isOn, status };
}

/** Phones do not tell what the screen is called that is plugged into them. */
export function screenLabel(
  { name, width, height }: CustomerDisplayScreen,
  { platform }: Pick<Link, 'platform'>,
  translations: Texts,
): string {
  const isPhone = platform === 'android' || platform === 'ios';
  const label = isPhone ? translations.text('SETTINGS.CUSTOMER_DISPLAY.WIRED_DEFAULT_NAME') : name;
  // The size is added when both numbers are known and not zero: 'Guest · 1280 × 800', otherwise
  // just 'Guest'.
  return width && height ? `${label} · ${width} × ${height}` : label;
}
