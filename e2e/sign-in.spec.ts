/*
 * Walks through the ways into a till: registration with setup and menu import, the PIN pad, a
 * renewed password, and an account deletion that is refused at first. The registration runs once
 * per entry in devices, with the same steps but touch or keyboard as input. The PIN tests use
 * mouse, keys and raw touch events, because the pad has to count digits correctly whichever way
 * they arrive. Confirmation codes are read from the backend by lastCode, so a code must have been
 * requested before it is called.
 */
import type { Locator, Page } from '@playwright/test';
import { type Backend, expect, follow, pins, signIn, test, unlock } from './fixtures.ts';

const devices = [
  { name: 'on a phone, by touch', viewport: { width: 360, height: 740 }, hasTouch: true },
  { name: 'on a till, by keyboard', viewport: { width: 1366, height: 768 }, hasTouch: false },
];

// The name goes into the title and the rest is handed to test.use as browser options, so a new
// device needs no other change.
for (const { name, ...device } of devices) {
  test.describe(name, () => {
    test.use({ ...device, locale: 'fr-FR' });

    test('a stranger registers, sets up a beauty salon, imports a menu and unlocks', async ({
      page,
      backend,
    }) => {
      // Tapping needs a context with touch. The other device focuses the control and presses
      // Enter, so a button that answers only to the mouse would fail here.
      const press = async (control: Locator) => {
        if (device.hasTouch) return control.tap();
        await control.focus();
        await page.keyboard.press('Enter');
      };
      const button = (text: string) => page.getByRole('button', { name: text, exact: true });
      // On the till the digits go to the page as keys without a field being focused; on the phone
      // the buttons of the pad are tapped one by one.
      const typePin = async (pin: string) => {
        if (!device.hasTouch) return page.keyboard.type(pin);
        for (const digit of pin) await button(digit).tap();
      };

      await page.goto('/');
      await press(button('S’inscrire'));
      await page.getByLabel('Prénom').fill('Zoé');
      await page.getByLabel('Nom', { exact: true }).fill('Martin');
      await page.getByLabel('E-mail', { exact: true }).fill('zoe@salon.test');
      await page.getByRole('textbox', { name: 'Téléphone' }).fill('532 111 22 33');
      await page.getByLabel('Mot de passe', { exact: true }).fill('secret');
      await press(button('Créer un compte'));
      // The first attempt leaves the box unticked on purpose: it has to be refused with a reason,
      // and the same button must work after the tick.
      await expect(page.getByText('Acceptez la notice de confidentialité')).toBeVisible();
      await page.getByRole('checkbox').first().check();
      await press(button('Créer un compte'));
      await expect(page).toHaveURL(/\/login\/verify/);
      // The code is inserted wherever the focus is, so the field has to have it first. A code such
      // as 123456 goes in as "123 456" and must still be accepted.
      await expect(page.getByLabel('Code de confirmation')).toBeFocused();
      // Mail programs copy it with a blank.
      await page.keyboard.insertText((await lastCode(backend)).replace(/^.../, '$& '));

      await press(button('Créer mon établissement'));
      await press(page.getByRole('button', { name: 'Salon de beauté' }));
      await press(button('Continuer'));
      await expect(page.getByLabel('Nom de l’établissement')).toBeVisible();
      await press(button('Continuer'));
      await expect(page.getByText('Saisissez le nom de votre établissement.')).toBeVisible();
      await page.getByLabel('Nom de l’établissement').fill('Salon Zoé');
      await press(button('Continuer'));
      await press(button('6'));
      await press(button('Continuer'));
      // One step back from the step after the chairs. Going on again without choosing must keep
      // the 6, which the summary confirms further down.
      await page.goBack();
      await expect(page.getByRole('heading', { name: 'Combien de fauteuils' })).toBeVisible();
      await press(button('Continuer'));
      // The PIN is entered twice under different headings. Waiting for the heading keeps the
      // second entry from landing in the first step.
      for (const title of ['Choisissez un code PIN', 'Saisissez à nouveau le code PIN']) {
        await expect(page.getByRole('heading', { name: title })).toBeVisible();
        await typePin('2468');
        await press(button('Continuer'));
      }
      await expect(page.getByText('6 fauteuils')).toHaveCount(2);
      await press(button('Créer mon établissement'));

      await expect(page.getByRole('heading', { name: 'Saisissez votre code PIN' })).toBeVisible();
      // The phone number kept its preset country.
      await expect(page.getByText('Turquie · Tickets : Turc · ₺')).toBeVisible();
      await expect(page.getByText('Paramètres › Salon › Informations › Pays')).toBeVisible();
      // The file is the template in the app's own assets, so this also shows that the template can
      // be imported as it is. Its path is relative to the directory the tests are started from.
      await follow(page, '/login/products');
      await page
        .getByLabel('Importer le fichier')
        .setInputFiles('app/www/assets/templates/kavro-urun-sablonu.xlsx');
      await expect(page.getByText('Vos articles ont été ajoutés')).toBeVisible();
      await expect(page.getByText('3 articles ajoutés')).toBeVisible();
      await press(button('Terminé'));

      await expect(button('Déverrouiller')).toBeVisible();
      // The PIN chosen during setup has to open the till, which ties the last step to the first
      // ones.
      await typePin('2468');
      await press(button('Déverrouiller'));
      await expect(page).toHaveURL(/\/orders\/table/);
    });
  });
}

test('a look at the sign-in costs a newcomer nothing that was typed', async ({ page }) => {
  await page.goto('/login?register=1');
  const country = page.getByRole('button', { name: 'Select Country' });
  await country.click();
  await page.getByPlaceholder('Search').fill('France');
  await page.getByRole('button', { name: 'France (+33)' }).click();
  await page.getByRole('textbox', { name: 'Phone' }).fill('612345678');
  await page.getByRole('button', { name: 'Sign in' }).click();
  await page.getByRole('button', { name: 'Sign up' }).click();
  // Both halves of the number survive the switch to sign-in and back: the country stays +33, and
  // 612345678 is shown grouped as 6 12 34 56 78.
  await expect(country).toContainText('+33');
  await expect(page.getByRole('textbox', { name: 'Phone' })).toHaveValue('6 12 34 56 78');
});

test('a PIN typed with two thumbs loses no digit and keeps its order', async ({ page, context }) => {
  await signIn(page);
  // The keys are measured before the first touch. The index of a digit serves as the id of its
  // finger, so a repeated digit still counts as another finger, and 20 pixels in from the corner
  // is the point touched.
  const keys = await Promise.all(
    [...pins.manager].map(async (digit, id) => {
      const box = await page.getByRole('button', { name: digit, exact: true }).boundingBox();
      return { id, x: box!.x + 20, y: box!.y + 20 };
    }),
  );
  // Playwright's own tap puts one finger down and lifts it again. Overlapping fingers need raw
  // touch events, which list the fingers that are on the screen at that moment.
  const hand = await context.newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: typeof keys) =>
    hand.send('Input.dispatchTouchEvent', { type, touchPoints });
  // For digits a, b, c the fingers on the screen are a, then a and b, then b, then b and c, then
  // c, then none. A pad that waits for all fingers to leave would lose digits here.
  await touch('touchStart', keys[0]);
  for (let i = 1; i < keys.length; i++) {
    // Each finger comes down before the one before it leaves.
    await touch('touchStart', keys[i - 1], keys[i]);
    await touch('touchMove', keys[i]);
  }
  await touch('touchEnd');
  await expect(page).toHaveURL(/\/orders\/table/);
});

test('the lock screen refuses a wrong PIN, and keys meant for a window over it', async ({ page }) => {
  await signIn(page);
  await expect(page.getByRole('heading', { name: 'Enter your PIN' })).toBeVisible();
  await page.keyboard.type('9999');
  await expect(page.getByText("That PIN didn't match.")).toBeVisible();
  // The right PIN is spread over the rest of the test: 1 and a held 2 now, 3 and 4 at the end. A 2
  // counted more than once would spoil it.
  await page.keyboard.type('1');
  // A key that is held down counts once.
  for (let times = 0; times < 3; times++) await page.keyboard.down('2');
  await page.keyboard.up('2');

  await page.getByRole('button', { name: 'Sign out' }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
  // These keys belong to the dialog. Had the lock screen taken them, 1234 would be complete and
  // the till open behind it, which the URL check rules out.
  await page.keyboard.type('34');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page).toHaveURL(/\/login\/personel/);
  await page.keyboard.type('34');
  await expect(page).toHaveURL(/\/orders\/table/);
});

test('wrong PINs make a till wait, also after a reload and in another window', async ({ page, context }) => {
  await signIn(page);
  const title = (window: Page) => window.getByRole('heading', { name: 'Enter your PIN' });
  await expect(title(page)).toBeVisible();
  // The last two wait themselves, so that the next pause outlasts the start of a slow browser.
  for (let miss = 0; miss < 7; miss++) {
    // Keys would come as fast as a scanner's.
    await page.getByRole('button', { name: '9', exact: true }).click({ clickCount: 4 });
    await expect(page.getByText("That PIN didn't match.")).toBeVisible();
  }
  const other = await context.newPage();
  // One window starts anew and the other for the first time, so the count of wrong PINs has to
  // outlive a page and hold for both.
  await Promise.all([page.reload(), other.goto('/')]);
  for (const window of [page, other]) {
    await expect(title(window)).toBeVisible();
    await window.keyboard.type(pins.waiter);
    await expect(window.getByText('Too many wrong PINs')).toBeVisible();
  }
  // Nothing is typed again: the right PIN entered during the pause has to open the till once the
  // pause is over.
  await expect(other).toHaveURL(/\/orders\/table/);
});

test('holding the 0 opens the cash drawer and types nothing, a tap types it', async ({ page, context }) => {
  // Init scripts run before the page's own code, so this has to stand before signIn loads the
  // page. The stub takes the place of the desktop printer and reports success, and the stored
  // setting switches the drawer on.
  await page.addInitScript(() => {
    Object.assign(window, { desktopApi: { printer: { print: async () => ({ ok: true }) } } });
    localStorage.setItem('kavro.cash_drawer', JSON.stringify({ enabled: true, printer: 'Adisyon' }));
  });
  await signIn(page);
  const zero = page.getByRole('button', { name: '0', exact: true });
  const { x, y } = (await zero.boundingBox())!;
  const thumb = await context.newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]) =>
    thumb.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: places.map((place) => ({ x: x + place, y: y + 20 })),
    });
  // The thumb slides from 10 to 40 pixels within the key, which still has to count as a tap. With
  // 123 after it that makes the four digits 0123, so the refusal shows that the 0 was typed.
  await touch('touchStart', 10);
  for (const place of [20, 30, 40]) await touch('touchMove', place);
  await touch('touchEnd');
  await page.keyboard.type('123');
  await expect(page.getByText("That PIN didn't match.")).toBeVisible();

  await zero.hover();
  // The button stays down until the drawer has opened. The PIN that follows is accepted only if
  // the long press left no 0 behind.
  await page.mouse.down();
  await expect(page.getByText('Drawer opened.')).toBeVisible();
  await page.mouse.up();
  await unlock(page);
});

test('a refused account deletion leaves the owner signed in', async ({ page, backend }) => {
  const account = { email: 'new@demo.test', password: 'secret', kvkk_accepted: true };
  // The account is registered directly at the backend, as the test is about what follows the
  // confirmation code, not about the form.
  await fetch(`${backend.url}/auth/register`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(account),
  });
  await page.goto(`/login/verify?email=${account.email}`);
  await page.getByLabel('Confirmation code').fill(await lastCode(backend));
  await page.getByRole('button', { name: 'Delete My Account' }).click();

  const path = '/auth/request_delete';
  // The refusal comes with status 200 and says so only in its body. The second click on the same
  // button is expected to get through.
  await backend.control('faults', { method: 'POST', path, status: 200, body: { status: false } });
  await page.getByRole('button', { name: 'Delete Account' }).click();
  await expect(page.getByText('Account deletion request could not be sent.')).toBeVisible();
  await page.getByRole('button', { name: 'Delete Account' }).click();
  await expect(page.getByText('Your account deletion request has been received.')).toBeVisible();
  await expect(page).toHaveURL(/\/login$/);
});

test('a forgotten password is renewed with the code from the e-mail', async ({ page, backend }) => {
  await page.goto('/login');
  await page.getByLabel('Email', { exact: true }).fill('owner@demo.test');
  await page.getByRole('button', { name: 'Forgot your password?' }).click();
  await page.getByRole('button', { name: 'Send code' }).click();
  // Code and password are both wrong. The length is complained about first, and when only the code
  // is wrong the new password has to stay in its field.
  await page.getByLabel('Confirmation code').fill('000000');
  await page.getByLabel('New password').fill('12345');
  await page.getByRole('button', { name: 'Save password' }).click();
  await expect(page.getByText('The password must be at least 6 characters.')).toBeVisible();
  await page.getByLabel('New password').fill('123456');
  await page.getByRole('button', { name: 'Save password' }).click();
  await expect(page.getByText("The code didn't match.")).toBeVisible();
  await expect(page.getByLabel('New password')).toHaveValue('123456');
  await page.getByLabel('Confirmation code').fill(await lastCode(backend));
  await page.getByRole('button', { name: 'Save password' }).click();
  // Saving with the right code signs the owner in as well: the PIN comes next, without another
  // sign-in.
  await unlock(page);
});

/**
 * Takes the last entry, relying on the backend listing codes oldest first. It reads once and does
 * not wait, and with no code in the list it throws.
 */
async function lastCode(backend: Backend): Promise<string> {
  const codes = await backend.control<{ code: string }[]>('codes');
  return codes.at(-1)!.code;
}
