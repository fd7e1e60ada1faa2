/*
 * Checks which products ProductSearch finds for a term and in which order, on one small menu with
 * names, prices, codes and options.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { readMenu } from '../../core/menus/menu';
import { MenuService } from '../../core/menus/menu.service';
import { ProductSearch } from './product-search';

const products = [
  {
    _id: '65f0ada1ece2badecafe0001',
    name: 'Işıklı Çay',
    price: 45,
    imageURL: 'http://x/ada.png',
    is_new: true,
  },
  {
    _id: '2',
    name: 'Kebap',
    price: 590,
    kdv: 18,
    sorgus: [{ name: 'Acı', types: [{ name: 'İSOT', price: 12.5 }] }],
  },
  { _id: '3', name: 'Zeytin', barcode: '8690504000015', desc: 'Ayvalık’tan' },
  { _id: '4', name: 'Acı sos', price: 20 },
  { _id: '5', name: 'Acı', price: 10 },
  { _id: '6', name: 'Deterjan 45', barkod: '8690000001045', price: 1045 },
  { _id: '7', name: 'Ekmek', plu: 1045 },
  { _id: '8', name: 'Sakız', codes: ['8690000000017', ' 45 '] },
];

// For '45', Sakız leads because one of its codes is exactly 45 once trimmed; the others only
// contain it, as a price or within 1045, and keep the menu's order. 'ada' stands only in an id and
// an image address, which are not searched.
it.each([
  ['ISIK', 'Işıklı Çay'],
  ['  ışık ', 'Işıklı Çay'],
  ['cay', 'Işıklı Çay'],
  ['isot', 'Kebap'],
  ['acı', 'Acı,Acı sos,Kebap'],
  ['12.5', 'Kebap'],
  ['18', 'Kebap'],
  ['8690504000015', 'Zeytin'],
  ['ayvalik', 'Zeytin'],
  ['1045', 'Ekmek,Deterjan 45'],
  ['45', 'Sakız,Işıklı Çay,Deterjan 45,Ekmek'],
  ['ada', ''],
  ['true', ''],
])('finds for "%s" %s', (term, found) => {
  TestBed.configureTestingModule({ providers: [{ provide: MenuService, useValue: { menus: () => menus } }] });
  // A category without products and a menu without categories must not disturb the search.
  const menus = [readMenu({ sub_categories: [{ products }, {}] }), readMenu({})];
  const names = TestBed.inject(ProductSearch)
    .find(term)
    .map(({ name }) => name);
  expect(names.join()).toBe(found);
});
