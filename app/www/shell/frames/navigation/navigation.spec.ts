/*
 * Checks the plain functions behind the navigation: which section an address belongs to, how
 * sections are split into tabs, which have a screen, and how names become initials.
 */
import type { Routes } from '@angular/router';
import { expect, it } from 'vitest';
import { NAV_ITEMS, hasScreen, sectionOf, splitTabs } from './nav-sections';
import { initialsOf } from './staff-name';

// `/orders` is no area, so `/orders/create` belongs to nothing, while `/customers/42` does belong.
// `/reportsx` fails because areas are compared with a slash at the end.
it.each([
  ['/orders/table?saloon=2', 'tables'],
  ['/orders#new', 'orders'],
  ['/orders/prep', 'prep'],
  ['/orders/create', null],
  ['/ordersx', null],
  ['/customers/42', 'customers'],
  ['/reportsx', null],
  ['/floor-plan/7', 'settings'],
])('%s belongs to the section %s', (url, section) => expect(sectionOf(url)).toBe(section));

it('six sections are four tabs and "More", five fit', () => {
  const keys = ({ tabs, more }: ReturnType<typeof splitTabs>) => [tabs, more].map((each) => each.length);
  expect(keys(splitTabs(NAV_ITEMS))).toEqual([4, 2]);
  expect(keys(splitTabs(NAV_ITEMS.slice(1)))).toEqual([5, 0]);
});

it('only a screen of its own brings a section into the navigation', () => {
  const loadComponent = async () => class {};
  const routes: Routes = [
    { path: '', pathMatch: 'full', redirectTo: 'customers' },
    {
      path: '',
      loadComponent,
      children: [
        { path: 'orders/table', loadComponent },
        { path: 'settings', children: [{ path: '', loadComponent }] },
        { path: 'reports', children: [{ path: 'daily', loadComponent }] },
        { path: 'customers/:id', loadComponent },
      ],
    },
    { path: '**', loadComponent },
  ];
  // Settings counts through its child with the empty path. Customers has only a redirect and a
  // route that wants an id, and reports only a child that wants `daily`.
  const shown = NAV_ITEMS.filter((item) => hasScreen(routes, item.href)).map((item) => item.key);
  expect(shown).toEqual(['tables', 'settings']);
});

// The first and the last word count, and the small i gets its Turkish capital with the dot.
it.each([
  ['bar', 'BA'],
  ['ikinci', 'İK'],
  ['salon iki kasa', 'SK'],
  ['', '·'],
])('the initials of "%s" are %s', (name, initials) => expect(initialsOf(name)).toBe(initials));
