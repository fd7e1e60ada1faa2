import { Injectable, computed, inject, signal } from '@angular/core';
import { Translations } from '../languages/translations';
import { normalizeId, recordId } from '../records/record-id';
import { listOf, recordOf, textOf } from '../records/server-record';
import { environment } from '../requests/environment';
import { FailureToasts } from '../requests/failure-toasts';
import { LONG_WAIT_MS, NoAnswer, Refusal, ServerCalls, silently } from '../requests/server-calls';
import { SessionOver } from '../requests/server-failures';
import { TokenStorageService } from '../session/token-storage.service';
import { keepOnDevice, readFromDevice } from '../storage/device-storage';
import { Toasts } from '../toasts/toasts';
import { Menu, MenuProduct, readMenu } from './menu';

/** With the id of a business that this device has known products of. */
const SELLS = 'menu_sells.';

/** The menus of the business: everything it sells. */
@Injectable({ providedIn: 'root' })
export class MenuService {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly failures = inject(FailureToasts);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly all = signal<readonly Menu[]>([]);

  private readonly known = signal<'awaited' | 'missing' | 'known'>('awaited');
  /** The question whose answer the menus are: one that was asked before may take longer. */
  private answered = 0;
  private asked = 0;

  readonly menus = this.all.asReadonly();
  /** Without menus: whether the server has said that there are none, has not answered, or is still being asked. */
  readonly state = this.known.asReadonly();
  /** Many shops and salons photograph nothing: there an empty frame says nothing either. */
  readonly hasPictures = computed(() =>
    this.all().some((menu) =>
      menu.sub_categories.some((category) => category.products.some((product) => product['imageURL'])),
    ),
  );
  private readonly productsById = computed(() => {
    const products = this.all().flatMap((menu) =>
      menu.sub_categories.flatMap((category) => category.products),
    );
    // A product may stand in several categories: the first one counts.
    return new Map(products.reverse().map((product) => [recordId(product), product]));
  });

  private readonly isNew = signal(false);
  /** An answer without products says so on a device that has never known any: elsewhere the server is in trouble. */
  readonly sellsNothing = this.isNew.asReadonly();

  getMenusValue(): readonly Menu[] {
    return this.all();
  }

  findMenuProductById(id: unknown): MenuProduct | null {
    return this.productsById().get(normalizeId(id)) ?? null;
  }

  /** The next session may be another business's. */
  forget(): void {
    this.all.set([]);
    this.known.set('awaited');
    this.isNew.set(false);
  }

  /** It was changed here: whoever sells the product next sees it before the menus are read again. */
  setPrice(productId: string, price: number): void {
    const isOther = (product: MenuProduct) => recordId(product) !== productId;
    this.all.update((menus) =>
      menus.map((menu) => ({
        ...menu,
        sub_categories: menu.sub_categories.map((category) => ({
          ...category,
          products: category.products.map((product) => (isOther(product) ? product : { ...product, price })),
        })),
      })),
    );
  }

  /** A failed request leaves the menus as they are, and so does an answer without any. */
  async fetchMenus({ silent = false, ownToast = false } = {}): Promise<readonly Menu[]> {
    const { session } = this.storage;
    const params = { rest_id: this.calls.restId() };
    const question = ++this.asked;
    // A shop's whole stock takes its time on a phone's line.
    const options = { silent, ownToast: true, waitMs: LONG_WAIT_MS, isLarge: true };
    if (!silent && this.known() === 'missing') this.known.set('awaited');
    const menus = await this.calls
      .get(environment.get_menu_url, params, readMenus, options)
      .catch((error: unknown) => {
        if (!ownToast) this.failures.explain('MENU.FETCH_ERROR', error);
        if (this.known() !== 'known' && !this.storage.isOver(session))
          this.known.set(error instanceof Refusal ? 'known' : 'missing');
        throw error;
      });
    // Whoever signs in next may belong to another business.
    if (this.storage.isOver(session)) throw new SessionOver();
    if (question < this.answered) return this.all();
    if (!menus.length && this.all().length) {
      // A business that sells nothing from one moment to the next is a server in trouble.
      if (!ownToast) this.toasts.warning(this.translations.text('MENU.EMPTY_ANSWER'));
      throw new NoAnswer({ reason: 'An empty menu came in place of a full one' });
    }
    this.answered = question;
    this.all.set(menus);
    this.known.set('known');
    const key = SELLS + params.rest_id;
    if (this.productsById().size) keepOnDevice(key, '1');
    this.isNew.set(!readFromDevice(key));
    return menus;
  }

  /** Changes whenever any device changes the menus; '' when the server does not say. */
  fetchMenuVersion(): Promise<string> {
    const params = { rest_id: this.calls.restId() };
    const readVersion = (data: unknown) => textOf(recordOf(data)?.['version']);
    return this.calls.get(environment.menu_version_url, params, readVersion, silently);
  }
}

const readMenus = (data: unknown): readonly Menu[] => listOf(data).map(readMenu);
