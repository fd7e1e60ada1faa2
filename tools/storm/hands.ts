import type { Locator, Page } from '@playwright/test';
import { setTimeout as wait } from 'node:timers/promises';
import { openSales } from './owed.ts';
import type { PaymentDevice } from './payment-device.ts';
import { oneOf, type Random } from './weather.ts';
import { button } from './words.ts';

/** Many browsers may work on one machine. */
const SOON = { timeout: 3000 };
/** Long enough to see whether a button is there. */
const GLANCE = { timeout: 500 };

const send = button('ORDERS_V2.BUTTONS.SUBMIT_ORDER');
const goBack = button('ORDERS_V2.CREATE_PAGE_HC.BACK_ARIA');
const basket = button('BASKET.OPEN_BASKET');
const plan = button('FLOOR_PLAN.VIEW.FLOOR');
const cancel = button('COMMON.CANCEL');
const cash = button('PAYMENT_METHODS.CASH');

/** From the payment window to the money, button by button. */
const waysToPay: Record<string, RegExp[]> = {
  'a card, in the window': [
    button('ORDERS_V2.PAYMENT_MODAL.TILE.CARD'),
    button('ORDERS_V2.PAYMENT_MODAL.PRIMARY_PAY_SHORT'),
  ],
  'some lines': [
    button('ORDERS_V2.PAYMENT_MODAL.WHAT.ITEMS'),
    /^(?!Everything|One less).*₺/,
    button('ORDERS_V2.PAYMENT_MODAL.PRIMARY_NEXT'),
    button('ORDERS_V2.PAYMENT_MODAL.TILE.CARD'),
    button('ORDERS_V2.PAYMENT_MODAL.PRIMARY_PAY_SHORT'),
  ],
  'on account': [
    button('ORDERS_V2.PAYMENT_MODAL.WHAT.CARI'),
    /Ayşe/,
    button('ORDERS_V2.PAYMENT_MODAL.PRIMARY_CARI'),
  ],
};
const byCampus = [
  button('ORDERS_V2.PAYMENT_MODAL.TILE.OTHER'),
  /^Kampo$/,
  button('ORDERS_V2.PAYMENT_MODAL.PRIMARY_PAY_SHORT'),
];
const MOST_PEOPLE = 8;

/** What the hands of all tills know of each other. */
export interface Team {
  /** How often something was done to its end. What nobody ever does is tested by nobody. */
  readonly deeds: Map<string, number>;
  /** Where somebody is about to take money, and since when. */
  readonly paying: Map<string, number>;
  /** The tables whose discount somebody may have taken back, or given in another way. */
  readonly takenBack: Set<string>;
}

const PAYMENT_MS = 20_000;

/** Somebody who taps on a till without thinking. What has just gone, or is covered, fails after a moment. */
export class Hands {
  private readonly page: Page;
  private readonly device: PaymentDevice;
  private readonly team: Team;
  private readonly note: (text: string) => void;
  private readonly random: Random;
  /** The last tap was one that takes money. */
  isPaying = false;
  /** Its lock was taken from whoever takes the money there. */
  private takenOver: string | null = null;

  constructor(page: Page, device: PaymentDevice, team: Team, note: (text: string) => void, random: Random) {
    this.page = page;
    this.device = device;
    this.team = team;
    this.note = note;
    this.random = random;
  }

  async tap(): Promise<void> {
    const luck = this.random();
    this.isPaying = false;
    if (await this.dealsWithMessages(luck < 0.05)) return;
    if (await this.window().isVisible()) {
      return (await this.isBasket()) ? this.lookIntoBasket(luck) : this.answer(luck);
    }
    return this.page.url().includes('/orders/create2') ? this.serve(luck) : this.walk(luck);
  }

  /** Answers what is asked, and goes back. `tries` is how often that was tried before. */
  async leave(tries: number): Promise<void> {
    if (await this.dealsWithMessages()) return;
    if (!(await this.window().isVisible())) return this.press(goBack);
    if (await this.answersDevice()) return;
    // One window may lie on the other. A question comes again, and guests who have given money keep theirs open; a basket
    // asks nothing, and each of its lines would open two more.
    if (tries % 4 < 2 || (await this.isBasket())) return this.page.keyboard.press('Escape');
    const quit = this.window().getByRole('button', { name: cancel }).last();
    if (tries % 4 === 2 && (await quit.isVisible())) return this.click(quit);
    // The last one mostly agrees.
    const last = (await this.buttons()).at(-1);
    if (last) await this.click(last).catch(() => this.putMessageAside());
  }

  /** What waits for somebody may lie over the answers to a question. */
  private putMessageAside(): Promise<void> {
    return this.page.locator('[data-sonner-toast] [data-close-button]').last().click(SOON);
  }

  private isBasket(): Promise<boolean> {
    return this.window().locator('app-basket-panel').isVisible();
  }

  /** What stands in the window that is open, if any. */
  async question(): Promise<string> {
    return (await this.window().isVisible())
      ? (await this.window().innerText(SOON)).replace(/\s+/g, ' ')
      : '';
  }

  /** The kitchen knows nothing of an order, or a card was charged and somebody has to have it recorded. */
  async dealsWithMessages(alsoCancels = false): Promise<boolean> {
    const toasts = this.page.locator('[data-sonner-toast]');
    // Below a window nothing can be tapped but messages.
    const top = (await this.window().isVisible()) ? this.window() : this.page;
    const wanted = [
      top.getByRole('button', { name: button('ORDERS_V2.ALERTS.HELD_PRINT') }),
      toasts.getByRole('button', { name: button('ORDERS_V2.ALERTS.PRINT_AGAIN') }),
      toasts.getByRole('button', { name: button('COMMON.SAVE') }),
      toasts.getByRole('button', { name: button('PAY_TOAST.ANSWER') }),
    ];
    if (alsoCancels) wanted.push(toasts.getByRole('button', { name: cancel }));
    const first = wanted.reduce((some, other) => some.or(other)).first();
    if (!(await first.isVisible())) return false;
    await this.click(first);
    return true;
  }

  /** Between the tables. */
  private async walk(luck: number): Promise<void> {
    const { page, random } = this;
    const tiles = page.locator('app-table-button .tile');
    const tile = (name: string) => tiles.filter({ has: page.getByText(name, { exact: true }) }).first();
    const isHere = this.takenOver && (await tile(this.takenOver).isVisible());
    if (isHere && luck < 0.7) return this.open(tile(this.takenOver!));
    this.takenOver = null;
    const rival = this.paidElsewhere();
    if (rival && luck < 0.15) {
      await this.click(tile(rival), 'right');
      await this.click(this.window().getByRole('button', { name: button('DESK_CONTEXT.RESET_LOCK') }));
      this.takenOver = rival;
      return this.did('a lock reset during a payment');
    }
    if (luck < 0.05) return this.press(button('NAV.LOCK'));
    const rooms = page.locator('button.saloon').filter({ hasNotText: plan });
    if (luck < 0.12) return this.click(oneOf(await rooms.all(), random));
    if (luck < 0.15) return this.press(button('TABLES.ADD_TABLE'));
    // Few tables, so that the tills meet.
    const chosen = oneOf((await tiles.all()).slice(0, 4), random);
    if (luck < 0.22) await this.click(chosen, 'right');
    else await this.open(chosen);
  }

  /** The table is read before it opens, and its guests may have to be counted. */
  private async open(tile: Locator): Promise<void> {
    await this.click(tile);
    const isOpen = async () =>
      this.page.url().includes('/orders/create2') || (await this.window().isVisible());
    for (let looks = 0; looks < 20 && !(await isOpen()); looks++) await wait(100);
  }

  /** At an open table. */
  private async serve(luck: number): Promise<void> {
    const { page, random } = this;
    const isTakenOver = this.takenOver === (await this.openDesk());
    this.takenOver = null;
    if (isTakenOver && luck < 0.5) return this.moveGuests();
    if (isTakenOver && luck < 0.8) return this.takeMoney(cash);
    if (luck < 0.06) return; // Busy with the guests.
    if (luck < 0.36)
      return this.click(oneOf(await page.locator('app-menu-product-card button').all(), random));
    // Waiters with a phone take orders and no money. What is sent already stands in the basket.
    const isPhone = luck < 0.88 && (await page.getByRole('button', { name: basket }).isVisible());
    if (isPhone && !(await page.getByRole('button', { name: send }).isVisible())) return this.press(basket);
    if (luck < 0.58 || isPhone) {
      await this.press(send);
      return this.did('an order sent');
    }
    if (luck < 0.63) return this.takeMoney(cash);
    if (luck < 0.68) return this.takeOff50();
    if (luck < 0.73) return this.takeMoney(button('PAYMENTS.METHODS.CREDIT_CARD'));
    if (luck < 0.78) return this.payInWindow();
    if (luck < 0.82) return this.voidDish();
    if (luck < 0.84) return this.moveGuests();
    if (luck < 0.88) return this.click(oneOf(await page.locator('[data-opens-line]').all(), random));
    if (luck < 0.91) return void (await page.goBack(SOON));
    await this.press(goBack);
  }

  /** On a phone it covers everything else. */
  private async lookIntoBasket(luck: number): Promise<void> {
    const sheet = this.window();
    if (luck < 0.4) await this.click(oneOf(await sheet.locator('[data-opens-line]').all(), this.random));
    else if (luck < 0.6) {
      await this.press(send, sheet);
      this.did('an order sent from the basket');
    } else if (luck < 0.7) await this.takeMoney(cash, sheet);
    else await this.page.keyboard.press('Escape');
  }

  private async takeMoney(how: RegExp, where?: Locator): Promise<void> {
    await this.aboutToPay();
    await this.press(how, where);
    this.did(how === cash ? 'cash' : 'a card');
  }

  private async payInWindow(): Promise<void> {
    await this.press(button('ORDERS_V2.PAYMENT.OTHER'));
    await this.aboutToPay();
    const way = oneOf(['split', ...Object.keys(waysToPay)], this.random);
    if (this.device.name === 'campus' && this.random() < 0.7) await this.pressAll(byCampus);
    else if (way === 'split') await this.split();
    else await this.pressAll(waysToPay[way]);
    this.did(way);
  }

  private async split(): Promise<void> {
    await this.press(button('ORDERS_V2.PAYMENT_MODAL.WHAT.SPLIT'), this.window());
    const complete = this.window().getByRole('button', { name: button('ORDERS_V2.PAYMENT_MODAL.COMPLETE') });
    for (let person = 0; person < MOST_PEOPLE && !(await complete.isVisible()); person++)
      await this.pressAll([
        oneOf(
          [button('ORDERS_V2.PAYMENT_MODAL.TILE.CASH'), button('ORDERS_V2.PAYMENT_MODAL.TILE.CARD')],
          this.random,
        ),
        button('ORDERS_V2.PAYMENT_MODAL.PRIMARY_ADD_SHORT'),
      ]);
    await this.click(complete);
  }

  /** Of the table that is open. On narrow screens they stand in a menu. */
  private async pressDeskAction(name: RegExp): Promise<void> {
    const menu = this.page.getByRole('button', {
      name: button('ORDERS_V2.CREATE_PAGE_HC.DESK_ACTIONS_ARIA'),
    });
    if (await menu.isVisible()) await this.click(menu);
    await this.press(name);
  }

  private async takeOff50(): Promise<void> {
    await this.pressDeskAction(button('ORDERS_V2.BUTTONS.APPLY_DISCOUNT'));
    const mode = this.window().getByRole('tab', { name: button('ORDERS_V2.DISCOUNT.MODE_AMOUNT') });
    await mode.click(SOON);
    await this.page.keyboard.type('50');
    await this.window().getByRole('button', { name: 'Memnuniyetsizlik' }).click(SOON);
    const apply = button('ORDERS_V2.DISCOUNT.APPLY_AMOUNT');
    await this.window().getByRole('button', { name: apply }).click(SOON);
    this.did('₺50 off');
  }

  private async voidDish(): Promise<void> {
    await this.click(oneOf(await this.page.locator('[data-opens-line]').all(), this.random));
    await this.press(button('ORDERS_V2.ACTIONS.DELETE'), this.window());
    // What was not sent just goes.
    const reason = this.window().locator('button.reason').first();
    await reason.click(SOON);
    await this.press(button('ORDERS_V2.DELETE_REASON_MODAL.SUBMIT'), this.window());
    this.did('a dish voided');
  }

  /** All guests of the table, with their check. */
  private async moveGuests(): Promise<void> {
    await this.pressDeskAction(button('ORDERS_V2.BUTTONS.MOVE'));
    await this.press(button('ORDERS_V2.MOVE.CONTINUE'), this.window());
    const tables = this.window().getByRole('group').last().locator('button:enabled');
    await tables.first().waitFor(SOON);
    await this.click(oneOf((await tables.all()).slice(0, 5), this.random));
    // Where the business wants it, a question follows.
    for (let step = 0; step < 2 && (await this.window().isVisible()); step++)
      await this.press(button('ORDERS_V2.MOVE.TITLE'), this.window());
    this.did('guests moved');
  }

  /** Guests to be counted, a question or a menu: any button is an answer. */
  private async answer(luck: number): Promise<void> {
    const isReading = await this.window().locator('video').isVisible();
    if (isReading && luck < 0.9) return;
    if (await this.answersDevice()) return;
    const buttons = await this.buttons();
    if (luck < 0.2 || !buttons.length) return this.page.keyboard.press('Escape');
    // The last one mostly agrees.
    await this.click(luck < 0.8 ? buttons.at(-1)! : oneOf(buttons, this.random));
  }

  private async answersDevice(): Promise<boolean> {
    const known = this.device.answerTo(await this.question(), await openSales(this.page));
    if (known) await this.press(known, this.window());
    return !!known;
  }

  /** The guests want what they have ordered, and on a plan nobody finds the tiles. */
  private buttons(): Promise<Locator[]> {
    const dropped = button('ORDERS_V2.ALERTS.HELD_DROP');
    const isOn = 'button:enabled:not([aria-disabled=true])';
    const wanted = this.window().locator(isOn).filter({ hasNotText: dropped });
    return wanted.filter({ hasNotText: plan }).all();
  }

  private async pressAll(names: readonly RegExp[]): Promise<void> {
    for (const name of names) await this.press(name, this.window());
  }

  private async press(name: RegExp, where: Locator | Page = this.page): Promise<void> {
    const wanted = where.getByRole('button', { name }).first();
    await wanted.waitFor(SOON);
    await this.click(wanted);
  }

  private async click(what: Locator, mouse: 'left' | 'right' = 'left'): Promise<void> {
    const text = await what.innerText(GLANCE);
    const name = text.replace(/\s+/g, ' ').trim() || (await what.getAttribute('aria-label', GLANCE));
    if (await what.isDisabled(GLANCE)) throw new Error(`"${name}" is off`);
    const desk = await this.openDesk();
    // Whoever taps there without thinking may do anything to a discount.
    if (await this.window().locator('app-discount-summary').first().isVisible())
      this.team.takenBack.add(desk);
    this.note(`taps ${mouse === 'right' ? 'long ' : ''}on "${name}"${desk && ` at ${desk}`}`);
    await what.click({ ...SOON, button: mouse, noWaitAfter: true });
  }

  private openDesk(): Promise<string> {
    return this.page.evaluate(
      () => document.querySelector('app-orders-create-v2 h1')?.textContent?.trim() ?? '',
    );
  }

  private async aboutToPay(): Promise<void> {
    this.isPaying = true;
    const desk = await this.openDesk();
    if (desk) this.team.paying.set(desk, Date.now());
  }

  private paidElsewhere(): string | undefined {
    for (const [desk, since] of this.team.paying) if (Date.now() - since < PAYMENT_MS) return desk;
    return undefined;
  }

  private did(what: string): void {
    this.team.deeds.set(what, (this.team.deeds.get(what) ?? 0) + 1);
  }

  /** Those that close stay on the screen for a moment. */
  private window(): Locator {
    return this.page.locator('[role=dialog]:not(.window-leaving [role=dialog])').last();
  }
}
