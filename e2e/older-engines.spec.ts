/*
 * Takes newer built-in functions out of the browser and then orders and pays for a dish, to see
 * that the pages manage without them. The init script has to be registered before `signIn` loads
 * the first page, and it runs again with each load. Errors thrown in the page are gathered along
 * the way and must be none at the end, since a failure need not stop the order itself.
 */
import { expect, keys, pins, signIn, table, tap, test, unlock } from './fixtures.ts';

test('on the oldest engine that the pages start on, a dish with options is ordered and paid', async ({
  page,
}) => {
  const errors: string[] = [];
  page.on('pageerror', ({ message }) => errors.push(message));
  // What came after Chrome 111 or Safari 16.4 and has to be either brought along or done without.
  await page.addInitScript(() => {
    // Each line has the object first, then the names to delete from it. The prototype shared by
    // iterators is reached through an array's iterator, so it needs no global `Iterator`. The list
    // is complete before the first deletion.
    const newer: [holder: object | undefined, ...names: string[]][] = [
      [Promise, 'withResolvers', 'try'],
      [Map, 'groupBy'],
      [Object, 'groupBy'],
      [Array, 'fromAsync'],
      [URL, 'canParse', 'parse'],
      [AbortSignal, 'any'],
      [ArrayBuffer.prototype, 'transfer'],
      [Element.prototype, 'checkVisibility', 'moveBefore'],
      [HTMLElement.prototype, 'showPopover', 'togglePopover'],
      [Set.prototype, 'union', 'intersection', 'difference', 'isSubsetOf', 'isSupersetOf', 'isDisjointFrom'],
      [globalThis, 'Iterator', 'requestIdleCallback', 'BarcodeDetector'],
      [
        Object.getPrototypeOf(Object.getPrototypeOf([].values())),
        ...[
          'map',
          'filter',
          'flatMap',
          'take',
          'drop',
          'some',
          'every',
          'find',
          'reduce',
          'forEach',
          'toArray',
        ],
      ],
    ];
    // `Reflect.deleteProperty` answers false instead of throwing when a property cannot be
    // deleted, and a name that the browser lacks does no harm.
    for (const [holder, ...names] of newer) for (const name of names) Reflect.deleteProperty(holder!, name);
  });

  await signIn(page);
  await unlock(page, pins.manager);
  await table(page, 'Masa 2').click();
  await tap(page, 'one more', 'OK');
  await page.locator('app-menu-product-card').filter({ hasText: 'Adana Kebap' }).click();
  await page.getByRole('dialog').getByText('Duble').click();
  await page.getByRole('dialog').getByText('Pilav').click();
  await tap(page, 'Add to Basket');
  await page.getByRole('button', { name: 'Other', exact: true }).click();
  await tap(page, /^Cash/, ...keys('1200'));
  // 1200 given and 9.00 back means that 1,191.00 was due, options included.
  await expect(page.getByRole('dialog')).toContainText('Change ₺9.00');
  await page.keyboard.press('Enter');
  await expect(table(page, 'Masa 2')).toContainText('Empty');
  expect(errors).toEqual([]);
});
