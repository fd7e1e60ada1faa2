import type { Routes } from '@angular/router';
import { REPORTS_RIGHTS, SETTINGS_HUB_RIGHTS } from '../../../core/permissions/permission.service';
import type { Permission } from '../../../core/permissions/permissions';
import type { LineIconName } from '../../drawings/line-icons';

export interface NavItem {
  key: string;
  labelKey: string;
  icon: LineIconName;
  href: string;
  /** Whether every address below belongs to it too. */
  isArea?: boolean;
  /** Another area that belongs to it. */
  alsoAt?: string;
  /** Only staff who hold one of them see the section. */
  permissions?: readonly Permission[];
}

export const NAV_ITEMS: readonly NavItem[] = [
  { key: 'tables', labelKey: 'NAV.TABLES', icon: 'table', href: '/orders/table' },
  { key: 'orders', labelKey: 'NAV.ORDERS', icon: 'bag', href: '/orders' },
  { key: 'prep', labelKey: 'NAV.PREP', icon: 'chef', href: '/orders/prep' },
  {
    key: 'reports',
    labelKey: 'NAV.REPORTS',
    icon: 'chart',
    href: '/reports',
    isArea: true,
    permissions: REPORTS_RIGHTS,
  },
  {
    key: 'customers',
    labelKey: 'NAV.CUSTOMERS',
    icon: 'users',
    href: '/customers',
    isArea: true,
    permissions: ['musteri_listesi'],
  },
  {
    key: 'settings',
    labelKey: 'NAV.SETTINGS',
    icon: 'sliders',
    href: '/settings',
    isArea: true,
    alsoAt: '/floor-plan',
    permissions: SETTINGS_HUB_RIGHTS,
  },
];

/** The section that an address belongs to. */
export function sectionOf(url: string): string | null {
  const path = url.split(/[?#]/)[0];
  const isIn = (area?: string) => !!area && `${path}/`.startsWith(`${area}/`);
  const section = NAV_ITEMS.find(
    ({ href, isArea, alsoAt }) => path === href || (isArea && isIn(href)) || isIn(alsoAt),
  );
  return section?.key ?? null;
}

/** The most cells that the tab bar of a phone holds. */
export const NAV_TAB_LIMIT = 5;

/** What stands in the tab bar, and what under its "More". */
export function splitTabs(items: readonly NavItem[]): { tabs: readonly NavItem[]; more: readonly NavItem[] } {
  if (items.length <= NAV_TAB_LIMIT) return { tabs: items, more: [] };
  return { tabs: items.slice(0, NAV_TAB_LIMIT - 1), more: items.slice(NAV_TAB_LIMIT - 1) };
}

/** Whether the route table has a screen of its own for the address; one that catches all others doesn't count. */
export function hasScreen(routes: Routes, address: string): boolean {
  return leadsTo(routes, address.split('/').filter(Boolean));
}

function leadsTo(routes: Routes, way: string[]): boolean {
  return routes.some((route) => {
    if (route.path === undefined || route.path === '**' || route.redirectTo !== undefined) return false;
    const own = route.path.split('/').filter(Boolean);
    if (own.some((part, index) => part !== way[index])) return false;
    if (route.loadChildren) return true;
    if (route.children) return leadsTo(route.children, way.slice(own.length));
    return way.length === own.length;
  });
}
