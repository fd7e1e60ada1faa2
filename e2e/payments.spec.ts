/*
 * Takes payments at a till in many ways and compares what the screen shows with what the server's
 * ledger holds. A test opens a table, takes the money in a dialog or at a device, then reads the
 * bookings through booked. A plain expect reads the ledger just once, so a change on the screen is
 * awaited first where there is one, and the ledger is polled where there is none. Faults and
 * devices are set at the backend before the step that meets them.
 */
import {
  Backend,
  changeSettings,
  expect,
  keys,
  longPress,
  pins,
  scannerOf,
  signIn,
  table,
  tap,
  test,
  unlock,
} from './fixtures.ts';

interface Booking {
  desk_name: string;
  kind: string;
  /**
   * Amounts by the number of the payment method. The tests show some of them: 0 is cash, 1 card,
   * 16 bank transfer and 99 the customer's account.
   */
  pays: Record<string, number>;
  customer_id?: string;
}

/**
 * Bookings of one table in the order of the ledger, cut down to what a test can know beforehand.
 * The customer's id becomes a mere yes or no, and a table without bookings gives an empty list.
 */
async function booked(backend: Backend, desk: string): Promise<unknown[]> {
  const { bookings } = await backend.control<{ bookings: Booking[] }>('ledger');
  return bookings
    .filter(({ desk_name }) => desk_name === desk)
    .map(({ kind, pays, customer_id }) => [kind, pays, !!customer_id]);
}

test('each way to pay comes to what the table owes', async ({ page, backend }) => {
  await signIn(page);
  await unlock(page, pins.cashier);

  // Each way has a name for its step, the taps that pay, and the bookings it must add. Each starts
  // from one Adana Kebap at ₺590.00 with the payment dialog already open.
  const ways: [name: string, pay: () => Promise<void>, bookings: unknown[]][] = [
    [
      'all of it, in cash',
      async () => {
        // 1000 given for 590 leaves 410 to hand back.
        await tap(page, /^Cash$/, ...keys('1000'));
        await expect(page.getByRole('dialog')).toContainText('Change ₺410.00');
        await page.keyboard.press('Enter');
      },
      [['all', { 0: 590 }, false]],
    ],
    [
      'three people',
      async () => {
        // 590 does not divide by three: two people pay 196.67 and the last one 196.66, which comes
        // to 590.00 again. The two card shares are booked as one sum, 393.33.
        await tap(page, 'Split by people', 'One more', /^Card/, /^Add ₺196.67 by/);
        await tap(page, /^Meal card/, /^Pluxee$/, 'Add ₺196.67 by Pluxee');
        await tap(page, /^Card/, /^Add ₺196.66 by/);
        await tap(page, 'Complete payment');
      },
      [['all', { 1: 393.33, 3: 196.67 }, false]],
    ],
    [
      'any amount',
      async () => {
        // 590 less the 100.50 typed in leaves 489.50, which the button for the remainder must
        // offer without further typing.
        await tap(
          page,
          'Enter amount',
          ...keys('100.5'),
          /^Bank transfer/,
          /^Add ₺100.50 by/,
          'All remaining',
          /^Cash/,
          /^Add ₺489.50 by/,
        );
        await tap(page, 'Complete payment');
      },
      [['all', { 0: 489.5, 16: 100.5 }, false]],
    ],
    [
      'on account',
      async () => {
        // The one way that needs a customer, so the booking carries an id and its last value is
        // true.
        await tap(page, /^Account/);
        await page.getByRole('dialog').getByRole('searchbox').fill('ayşe');
        await expect(page.getByRole('dialog')).toContainText(/Selected Customer\s*Ayşe Yılmaz/);
        await tap(page, 'Charge to account');
      },
      [['all', { 99: 590 }, true]],
    ],
  ];
  // The ledger keeps the bookings of earlier steps, and all steps use the same table. The list
  // therefore grows with each step, and the comparison also shows that no earlier booking was
  // changed or doubled.
  const before: unknown[] = [];
  for (const [name, pay, bookings] of ways)
    await test.step(name, async () => {
      await backend.control('guests/order', { desk: 'Masa 2', order: [[1, 'Adana Kebap']] });
      // Waiting for the amount makes sure that the guest's order has reached the till before the
      // table is opened.
      await table(page, 'Masa 2').filter({ hasText: '590' }).click();
      await page.getByRole('button', { name: 'Other', exact: true }).click();
      await pay();
      // The empty table is the sign that the payment is through. It must come before the ledger is
      // read, and before the next step orders at the same table.
      await expect(table(page, 'Masa 2')).toContainText('Empty');
      before.push(...bookings);
      expect(await booked(backend, 'Masa 2')).toEqual(before);
    });
});

test('a slow scanner unlocks no till and pays no table', async ({ page, backend }) => {
  const scan = await scannerOf(page);
  await signIn(page);
  await expect(page.getByRole('heading', { name: 'Enter your PIN' })).toBeVisible();
  await scan('8690504123457', 100);
  // Neither a welcome nor a miss.
  await expect(page.locator('app-pin-pad').getByRole('status')).toHaveText('');
  await unlock(page, pins.manager);

  await table(page, 'Masa 1').click();
  await page.getByRole('button', { name: 'Other', exact: true }).click();
  await tap(page, /^Cash$/, ...keys('2000'));
  // The table owes 1845.50, so 2000 gives 154.50 change. Digits from the scanner that got into the
  // amount would alter it.
  await scan('8690504123457', 100);
  await expect(page.getByRole('dialog')).toContainText('Change ₺154.50');
  // The scan has not confirmed the dialog either: nothing is booked until Enter is pressed below.
  expect(await booked(backend, 'Masa 1')).toEqual([]);
  await page.keyboard.press('Enter');
  await expect.poll(() => booked(backend, 'Masa 1')).toEqual([['all', { 0: 1845.5 }, false]]);
});

test('money that one guest has given outlives the payment window', async ({ page, other, backend }) => {
  await signIn(page);
  await unlock(page, pins.manager);
  await table(page, 'Masa 1').click();
  await page.getByRole('button', { name: 'Other', exact: true }).click();
  // 900 of the 1845.50 is taken, but the payment is not completed, so there is no booking yet.
  await tap(page, 'Enter amount', ...keys('900'), /^Cash/, /^Add ₺900.00 by/);

  // Whoever goes elsewhere by himself is asked.
  await backend.control('guests/ask', { desk: 'Masa 2', kind: 'waiter' });
  await page.getByRole('button', { name: 'Go to table' }).click();
  await expect(page.getByRole('dialog').last()).toContainText('Leave without recording ₺900.00?');
  await tap(page, 'Stay');
  await expect(page.getByRole('dialog')).toContainText('₺900.00');

  // Whoever is sent away reads of it.
  await signIn(other);
  await unlock(other, pins.waiter);
  await longPress(other, table(other, 'Masa 1'));
  // The waiter takes the table from the till that holds it. Opening it on the other page then
  // sends the first till back to its tables, with a notice of the money.
  await tap(other, 'Reset Lock', 'Reset anyway');
  await table(other, 'Masa 1').click();
  await expect(other).toHaveURL(/orders\/create2/);
  await expect(page.getByText('Masa 1: ₺900.00 was collected')).toBeVisible({ timeout: 20_000 });
  await expect(page).toHaveURL(/orders\/table/);
  await other.getByRole('button', { name: 'Back' }).click();
  await expect(table(page, 'Masa 1')).not.toContainText('In use');

  // The reload drops all that the page held in memory; the 900 has to be found again afterwards.
  await page.reload();
  await unlock(page, pins.manager);
  await table(page, 'Masa 1').click();
  // 1845.50 less the 900 from before the reload leaves 945.50. The ledger then has a single
  // booking with both sums.
  await tap(page, 'All remaining', /^Card/, /^Add ₺945.50 by/, 'Complete payment');
  await expect(table(page, 'Masa 1')).toContainText('Empty');
  expect(await booked(backend, 'Masa 1')).toEqual([['all', { 0: 900, 1: 945.5 }, false]]);
  await expect(page.getByText('was collected')).toHaveCount(0);
});

test('some guests pay for what they had, and the others stay', async ({ page, backend }) => {
  await signIn(page);
  await unlock(page, pins.cashier);
  await table(page, 'Masa 1').click();
  await page.getByRole('button', { name: 'Other', exact: true }).click();
  await tap(page, 'Pick items', /^Ayran/, /^Mercimek/, /^Mercimek/, 'One less: Mercimek Çorbası');
  // The selected items come to 255.00. The tap does not book it yet but opens the question of how
  // many guests stay.
  await tap(page, /^How is it paid/, /^Card/, /^Take ₺255.00 by/);

  // Whoever does not say who stays has not paid, and finds everything as it was.
  await page
    .getByRole('dialog', { name: 'How many guests stay?' })
    .getByRole('button', { name: 'Close' })
    .click();
  // Only the question has closed; the payment dialog is still there with its selection, so the
  // same button works again below.
  await expect(page.getByRole('dialog')).toHaveCount(1);
  expect(await booked(backend, 'Masa 1')).toEqual([]);
  await tap(page, /^Take ₺255.00 by/, 'OK');
  await expect(page.getByRole('dialog')).toBeHidden();
  expect(await booked(backend, 'Masa 1')).toEqual([['partial', { 1: 255 }, false]]);
  // 1845.50 less 255.00 leaves 1590.50 for the guests who stay.
  await expect(page.locator('app-basket-summary')).toContainText('Remaining ₺1,590.50');
});

test('a payment under way is neither taken twice nor left, and outlives its page', async ({
  page,
  backend,
}) => {
  await signIn(page);
  await unlock(page, pins.cashier);
  // The answer to the payment comes 1.5 seconds late, which leaves time to click twice, step back
  // or reload while it is under way.
  const slowly = { method: 'POST', path: '/table/pay_all', kind: 'late-answer', delayMs: 1500 };
  const cash = page.getByRole('button', { name: 'Cash', exact: true });

  await table(page, 'Masa 1').click();
  await backend.control('faults', slowly);
  // Two clicks in a row must end in the single booking that is checked below.
  await cash.dblclick();
  await page.goBack();
  await expect(page.getByText('The payment is being taken')).toBeVisible();
  await expect(page).toHaveURL(/orders\/create2/);
  await expect(table(page, 'Masa 1')).toContainText('Empty');
  expect(await booked(backend, 'Masa 1')).toEqual([['all', { 0: 1845.5 }, false]]);

  await table(page, 'Masa 4').click();
  await backend.control('faults', slowly);
  await cash.click();
  // The booking is awaited before the reload, so the payment is known to have reached the server.
  // The page may be gone before its answer arrives, and the table must be empty all the same.
  await expect.poll(() => booked(backend, 'Masa 4')).toHaveLength(1);
  await page.reload();
  await unlock(page, pins.cashier);
  await expect(table(page, 'Masa 4')).toContainText('Empty');
});

test('a guest who has paid a platform pays here only for what was added here', async ({ page, backend }) => {
  const order = [[1, 'Adana Kebap']];
  const { _id, name } = await backend.control<{ _id: string; name: string }>('platforms/order', { order });
  await signIn(page);
  await unlock(page, pins.cashier);
  // The platform order has a table of its own, and the two drinks are added to it by its id. 590
  // is already paid, so 150 is left to pay here.
  await backend.control('guests/order', { desk: _id, order: [[2, 'Ayran']] });
  await table(page, name).click();
  await expect(page.locator('app-basket-summary')).toContainText(
    /Paid via Trendyol\s*−₺590.00\s*Total\s*₺150.00/,
  );
  await page.getByRole('button', { name: 'Other payment method' }).click();
  await tap(page, /^Multinet$/, 'Close with Multinet');
  // Both parts stand in one booking: 150 taken here and the 590 that the platform has collected.
  await expect.poll(() => booked(backend, name)).toEqual([['all', { 4: 150, 26: 590 }, false]]);
  // Unlike the numbered tables, which stay and turn empty, this one disappears once it is paid.
  await expect(table(page, name)).toHaveCount(0);
});

test('a card terminal gets an invoice with a large payment, and one without a till closes its table', async ({
  page,
  backend,
}) => {
  await backend.control('devices/pavo-terminal', { on: true, guest: 'pays' });
  await backend.control('devices/tsm', { on: true });
  await signIn(page);
  // With the limit at 1000, the 1845.50 of Masa 1 is large enough for the till to ask for invoice
  // details before the card is charged.
  await changeSettings(page, backend, { fatura_limit: 1000 });
  await unlock(page, pins.cashier);

  await table(page, 'Masa 1').click();
  await page.getByRole('button', { name: 'Credit Card' }).click();
  const invoice = page.getByRole('dialog');
  await invoice.getByLabel('Tax number or national ID').fill('1234567890');
  await expect(invoice.getByRole('button', { name: 'Lale Gıda Ltd. Şti.' })).toBeVisible();
  await invoice.getByLabel('Province').fill('ist');
  await invoice.getByRole('button', { name: 'İstanbul' }).click();
  // Nothing is clicked before typing. The text arrives as the district only if choosing the
  // province has moved the focus on.
  await page.keyboard.type('Şişli');
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/\/orders\/table/);
  expect(await booked(backend, 'Masa 1')).toEqual([['all', { 1: 1845.5 }, false]]);
  const requests = await backend.requests();
  const sale = requests.find(({ path }) => path === '/pavo/gmp_build_sale_data');
  // Only the named fields are compared; whatever else the sale contains may change freely.
  expect(sale?.body).toMatchObject({ invoice: { vkNo: '1234567890', il: 'İstanbul', ilce: 'Şişli' } });

  const [{ _id: desk_id }] = (await backend.control<{ _id: string; name: string }[]>('desks')).filter(
    ({ name }) => name === 'Masa 9',
  );
  // The terminal acts on the table by its id while no till has it open. The amount must vanish
  // from the list before the ledger is read.
  await backend.control('devices/tsm/act', { desk_id });
  await expect(table(page, 'Masa 9')).not.toContainText('₺');
  expect(await booked(backend, 'Masa 9')).toEqual([['all', { 1: 5004 }, false]]);
});
