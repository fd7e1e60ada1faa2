/*
 * Checks which rows and quick actions the hub gives to somebody, depending on his rights, the
 * settings of the business and the screens that exist. Each case goes through `hub`, which makes
 * routes from addresses, puts the settings and the person into the token storage and only then
 * builds the component. Most expected links are derived from HUB_ROWS, so a new row joins the
 * expectations by itself.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { expect, it } from 'vitest';
import { Personnel, RestSettings } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { HUB_ROWS, THEME_EDITOR } from './hub-rows';
import { SettingsComponent } from './settings.component';

const addresses = HUB_ROWS.map(({ link }) => link);
const manager: Personnel = { email: 'Lale', ayarlara_gir: true, calisan_ekle: true, menu_duzenle: true };
const atTheCounter = { siparis_ekrani: true, order_screen: { dogrudan_satis: true } };

/** What the hub leads to, in a system that has screens at these addresses. */
function hub(member: Personnel, settings: RestSettings, screens = addresses) {
  // Router paths have no leading slash: '/settings/payments' becomes 'settings/payments'.
  // THEME_EDITOR turns into 'heme-studio', which does no harm, as its row shows without a route.
  const routes = screens.map((screen) => ({ path: screen.slice(1), component: SettingsComponent }));
  TestBed.configureTestingModule({ providers: [provideRouter(routes)] });
  const storage = TestBed.inject(TokenStorageService);
  storage.setRest({ _id: 'r1', settings });
  storage.setPersonnel(member);
  // Made as a bare class: `inject` works, but no template is drawn. The brackets below reach its
  // protected members.
  const page = TestBed.runInInjectionContext(() => new SettingsComponent());
  // The second part of the key names the action: 'SETTINGS.END_DAY.BUTTON' gives 'END_DAY'.
  return {
    links: page['groups']().flatMap(({ rows }) => rows.map(({ link }) => link)),
    actions: page['actions']().map(({ title }) => title.split('.')[1]),
  };
}

it('shows a manager every row, in order', () => expect(hub(manager, atTheCounter).links).toEqual(addresses));

// Each case lists the links that must be absent. Comparing with the filtered list also proves that
// the other rows stay, in their order.
it.each<[string, Personnel, RestSettings, missing: string[]]>([
  [
    'who manages neither staff nor menu',
    { email: 'Can', ayarlara_gir: true },
    atTheCounter,
    ['/settings/restaurant', '/login/products'],
  ],
  [
    'whose rights stand in a map of an older till',
    { email: 'Can', ayarlara_gir: true, permissions: { calisan_ekle: true, menu_duzenle: true } },
    atTheCounter,
    ['/settings/restaurant', '/login/products'],
  ],
  ['who sells at tables only', manager, { siparis_ekrani: true }, ['/orders/prep']],
  [
    'of a cosmetics store',
    manager,
    { ui_business_sector: 'cosmetics_store', order_screen: { dogrudan_satis: true } },
    ['/settings/order-screen', '/orders/prep'],
  ],
])('leaves out what is nothing for somebody %s', (_, member, settings, missing) =>
  expect(hub(member, settings).links).toEqual(addresses.filter((link) => !missing.includes(link))),
);

it('leads nowhere where there is no screen yet', () =>
  expect(hub(manager, atTheCounter, ['/settings/payments']).links).toEqual([
    '/settings/payments',
    THEME_EDITOR,
  ]));

it('offers the end of the day and the cash to whoever may do it, and nothing else to a cashier', () => {
  const manages = { email: 'Can', ayarlara_gir: true, kasa_aktarma: true };
  expect(hub(manages, {}).actions).toEqual(['UPDATE', 'KASA_DEVRI']);
  // TestBed refuses to be configured again once something was injected from it, so the second
  // `hub` needs a reset.
  TestBed.resetTestingModule();
  // Without ayarlara_gir his menu_duzenle opens no row, while each action asks for its own
  // permission only.
  const cashier = { email: 'Can', gunsonu_al: true, kasa_aktarma: true, menu_duzenle: true };
  expect(hub(cashier, atTheCounter)).toEqual({ links: [], actions: ['END_DAY', 'KASA_DEVRI'] });
});
