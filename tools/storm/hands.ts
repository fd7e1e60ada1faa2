import type { Locator, Page } from '@playwright/test';
import { openSales, type PaymentDevice } from './payment-device.ts';
import { oneOf, type Random } from './weather.ts';

const SOON = { timeout: 1000 };

/** From the payment window to the money, button by button. */
const waysToPay: (string | RegExp)[][] = [
  [/^Card/, /^Take/],
  ['Split by people', /^Card/, /^Add/, /^Cash/, /^Add/, 'Complete payment'],
  ['Pick items', /^(?!Everything|One less).*₺/, /^How is it paid/, /^Card/, /^Take/, 'OK'],
  [/^Account/, /Ayşe/, 'Charge to account'],
];
const byCampus = [/^Other/, /^Kampo$/, /^Take/];

/** Somebody who taps on a till without thinking. What has just gone, or is covered, fails after a moment. */
export class Hands {
  private readonly page: Page;
  private readonly device: PaymentDevice;
  private readonly random: Random;
  /** The last tap was one that takes money. */
  isPaying = false;

  constructor(page: Page, device: PaymentDevice, random: Random) {
    this.page = page;
    this.device = device;
    this.random = random;
  }

  async tap(): Promise<void> {
    const { page, random } = this;
    const luck = random();
    this.isPaying = false;
    if (await this.dealsWithMessages()) return;
    if (await this.window().isVisible()) return this.answer(luck);
    if (page.url().includes('/orders/create2')) return this.serve(luck);
    if (luck < 0.05) return this.press('Lock');
    if (luck < 0.12) return oneOf(await page.locator('button.saloon').all(), random).click(SOON);
    if (luck < 0.15) return this.press('Add Table');
    // Few tables, so that the tills meet.
    const tiles = (await page.locator('app-table-button .tile').all()).slice(0, 4);
    await oneOf(tiles, random).click({ ...SOON, button: luck < 0.22 ? 'right' : 'left' });
  }

  /** Answers what is asked, and goes back. */
  async leave(): Promise<void> {
    if (await this.window().isVisible()) await this.answer(0.5);
    else await this.press('Go back');
  }

  private async serve(luck: number): Promise<void> {
    const { page, random } = this;
    if (luck < 0.1) return; // Busy with the guests.
    if (luck < 0.4)
      return oneOf(await page.locator('app-menu-product-card button').all(), random).click(SOON);
    if (luck < 0.6) return this.press('Send Order');
    this.isPaying = luck < 0.8;
    if (luck < 0.66) return this.press('Cash');
    if (luck < 0.72) return this.press('Credit Card');
    if (luck < 0.8) return this.payInWindow();
    if (luck < 0.87) return oneOf(await page.locator('[data-opens-line]').all(), random).click(SOON);
    if (luck < 0.9) return void (await page.goBack(SOON));
    await this.press('Go back');
  }

  private async payInWindow(): Promise<void> {
    await this.press('Other');
    const isAtCampus = this.device.name === 'campus' && this.random() < 0.7;
    for (const name of isAtCampus ? byCampus : oneOf(waysToPay, this.random))
      await this.window().getByRole('button', { name }).first().click(SOON);
  }

  private press(name: string): Promise<void> {
    return this.page.getByRole('button', { name, exact: true }).click(SOON);
  }

  /** The kitchen knows nothing of an order, or a card was charged and somebody has to have it recorded. */
  async dealsWithMessages(): Promise<boolean> {
    const wanted = { name: /^(Print again|Print tickets)$/ };
    const toRecord = this.page
      .locator('[data-sonner-toast]')
      .getByRole('button', { name: 'Save', exact: true });
    const button = this.page.getByRole('button', wanted).or(toRecord).first();
    if (!(await button.isVisible())) return false;
    await button.click(SOON);
    return true;
  }

  private window(): Locator {
    return this.page.locator('.app-window, [role=dialog]').last();
  }

  /** Guests to be counted, a question or a menu: any button is an answer. */
  private async answer(luck: number): Promise<void> {
    const isReading = await this.window().locator('video').isVisible();
    if (isReading && luck < 0.9) return;
    const question = await this.window().innerText(SOON);
    const known = this.device.answerTo(question, await openSales(this.page));
    if (known) return this.window().getByRole('button', { name: known, exact: true }).click(SOON);
    // The guests want what they have ordered.
    const buttons = await this.window()
      .locator('button:enabled')
      .filter({ hasNotText: "Don't prepare" })
      .all();
    if (luck < 0.2 || !buttons.length) return this.page.keyboard.press('Escape');
    // The last one mostly agrees.
    await (luck < 0.8 ? buttons[buttons.length - 1] : oneOf(buttons, this.random)).click(SOON);
  }
}
