/*
 * Holds the rows of the hub as plain data, together with the groups they fall into. A row carries
 * its own conditions, a permission and a question to the settings service, but nothing is decided
 * here: SettingsComponent goes through the groups, picks the rows of each and asks those
 * conditions. One row has THEME_EDITOR for a link, which that component must tell apart from an
 * address.
 */
import { Permission } from '../../core/permissions/permissions';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconName } from '../../shell/drawings/line-icons';

/** A row of the hub. It shows as soon as its address has a screen. */
export interface HubRow {
  group: HubGroup;
  title: string;
  text: string;
  icon: LineIconName;
  /**
   * Begins with a slash, save for THEME_EDITOR.
   */
  link: string;
  /** Only staff who hold it see the row. */
  permission?: Permission;
  /**
   * Called inside a computed signal, so a row comes and goes with the settings only if the answer
   * is read from signals. A row without it has no such condition.
   */
  isShown?: (settings: RestSettingsService) => boolean;
}

/**
 * The hub shows the groups in this order. `as const` keeps the words as literal types, so a row
 * with a misspelt group does not compile.
 */
export const HUB_GROUPS = ['BUSINESS', 'ORDERS', 'SCREENS', 'CONNECTIONS'] as const;
type HubGroup = (typeof HUB_GROUPS)[number];

/** Stands in the place of an address: the theme editor opens over the hub. */
export const THEME_EDITOR = 'theme-studio';

/**
 * Keep the rows of a group together and the groups in the order of HUB_GROUPS: the hub gathers
 * rows by group, and the spec compares the result with the order of this list.
 */
export const HUB_ROWS: readonly HubRow[] = [
  {
    group: 'BUSINESS',
    title: 'SETTINGS.TABS.RESTAURANT',
    text: 'SETTINGS.SECTIONS.RESTAURANT_DESC',
    icon: 'store',
    link: '/settings/restaurant',
    permission: 'calisan_ekle',
  },
  {
    group: 'BUSINESS',
    title: 'SETTINGS.TABS.PAYMENT_METHODS',
    text: 'SETTINGS.SECTIONS.PAYMENT_DESC',
    icon: 'card',
    link: '/settings/payments',
  },
  {
    group: 'BUSINESS',
    title: 'SETTINGS.LOYALTY.NAV_TITLE',
    text: 'SETTINGS.SECTIONS.LOYALTY_DESC',
    icon: 'gift',
    link: '/settings/loyalty',
  },
  {
    group: 'BUSINESS',
    title: 'ONBOARDING.PRODUCTS.NAV_TITLE',
    text: 'ONBOARDING.PRODUCTS.NAV_DESC',
    icon: 'upload',
    link: '/login/products',
    permission: 'menu_duzenle',
  },
  {
    group: 'ORDERS',
    title: 'SETTINGS.PREFERENCES.NAV_TITLE',
    text: 'SETTINGS.SECTIONS.PREFERENCES_DESC',
    icon: 'sliders',
    link: '/settings/preferences',
  },
  {
    group: 'ORDERS',
    title: 'SETTINGS.TABS.PRINTERS',
    text: 'SETTINGS.SECTIONS.PRINTERS_DESC',
    icon: 'printer',
    link: '/settings/printers',
  },
  {
    group: 'ORDERS',
    title: 'SETTINGS.TABS.ORDER_RECEIPT',
    text: 'SETTINGS.SECTIONS.ORDER_RECEIPT_DESC',
    icon: 'note',
    link: '/settings/order-receipt',
  },
  {
    group: 'ORDERS',
    title: 'SETTINGS.TABS.TABLE_SALOON',
    text: 'SETTINGS.SECTIONS.TABLE_SALOON_DESC',
    icon: 'dining',
    link: '/settings/table-saloon',
  },
  {
    group: 'SCREENS',
    title: 'THEME_EDITOR.TITLE',
    text: 'SETTINGS.SECTIONS.THEMES_DESC',
    icon: 'half',
    link: THEME_EDITOR,
  },
  {
    group: 'SCREENS',
    title: 'SETTINGS.ORDER_SCREEN.NAV_TITLE',
    text: 'SETTINGS.SECTIONS.ORDER_SCREEN_DESC',
    icon: 'bag-check',
    link: '/settings/order-screen',
    // In the spec a cosmetics store loses this row although it has dogrudan_satis.
    isShown: (settings) => !settings.isOrderScreenHidden(),
  },
  {
    group: 'SCREENS',
    title: 'SETTINGS.CUSTOMER_DISPLAY.NAV_TITLE',
    text: 'SETTINGS.SECTIONS.CUSTOMER_DISPLAY_DESC',
    icon: 'desktop',
    link: '/settings/customer-display',
  },
  {
    group: 'SCREENS',
    title: 'ORDERS_PREP.NAV_TITLE',
    text: 'ORDERS_PREP.NAV_DESC',
    icon: 'chef',
    link: '/orders/prep',
    // A business with siparis_ekrani alone goes without this row, as the spec's case of tables
    // only shows.
    isShown: (settings) => settings.isDogrudanSatisEnabled(),
  },
  {
    group: 'CONNECTIONS',
    title: 'SETTINGS.TABS.INTEGRATIONS',
    text: 'SETTINGS.SECTIONS.INTEGRATIONS_DESC',
    icon: 'plug',
    link: '/settings/integrations',
  },
];
