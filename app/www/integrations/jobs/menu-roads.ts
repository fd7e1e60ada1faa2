import { OrderPlatform } from '../../checks/platforms/platforms';
import { environment } from '../../core/requests/environment';

/** Those between which and the till a menu can travel. */
export type MenuPlatform = Exclude<OrderPlatform, 'reztoran'>;

/** Where a platform keeps a menu: a branch of the business there, or its whole account. */
export interface MenuPlace {
  readonly platform: MenuPlatform;
  /** Of the branch; '' for an account. */
  readonly code: string;
  /** Of the business, where the platform asks for it. */
  readonly chain?: string;
  readonly name: string;
  /** Below the name, such as "Store code 4021". */
  readonly text: string;
}

interface MenuRoad {
  readonly start: string;
  readonly status: string;
  /** The till's menu goes to the platform; on the other roads the platform's comes here. */
  readonly isSent?: boolean;
  /** What the person reads when a code is missing; without it there are none. */
  readonly codeMissing?: string;
}

export const MENU_ROADS: Readonly<Record<MenuPlatform, MenuRoad>> = {
  deliveryhero: {
    start: environment.deliveryhero_sync_menu_url,
    status: environment.deliveryhero_sync_menu_status_url,
    isSent: true,
    codeMissing: 'CODES_REQUIRED',
  },
  trendyol: {
    start: environment.trendyol_sync_menu_url,
    status: environment.trendyol_sync_menu_status_url,
    codeMissing: 'STORE_REQUIRED',
  },
  fuudy: {
    start: environment.fuudy_sync_menu_url,
    status: environment.fuudy_sync_menu_status_url,
  },
  migrosyemek: {
    start: environment.migrosyemek_sync_menu_url,
    status: environment.migrosyemek_sync_menu_status_url,
    codeMissing: 'STORE_REQUIRED',
  },
};
