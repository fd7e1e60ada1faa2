import { Injectable, computed, inject, signal } from '@angular/core';
import { normalizeId, recordId } from '../records/record-id';
import { listOf, recordOf, textOf } from '../records/server-record';
import { environment } from '../requests/environment';
import { FailureToasts } from '../requests/failure-toasts';
import { LONG_WAIT_MS, ServerCalls, silently } from '../requests/server-calls';
import { SessionOver } from '../requests/server-failures';
import { TokenStorageService } from '../session/token-storage.service';
import { Menu, MenuProduct, readMenu } from './menu';

/** The menus of the business: everything it sells. */
@Injectable({ providedIn: 'root' })
export class MenuService {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly failures = inject(FailureToasts);
  private readonly all = signal<readonly Menu[]>([]);

  private readonly loading = signal(false);
  /** The question whose answer the menus are: one that was asked before may take longer. */
  private answered = 0;
  private asked = 0;

  readonly menus = this.all.asReadonly();
  readonly isLoading = this.loading.asReadonly();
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

  getMenusValue(): readonly Menu[] {
    return this.all();
  }

  findMenuProductById(id: unknown): MenuProduct | null {
    return this.productsById().get(normalizeId(id)) ?? null;
  }

  updateMenus(menus: readonly Menu[]): void {
    this.all.set(menus);
  }

  /** A failed request leaves the menus as they are. */
  async fetchMenus({ silent = false, ownToast = false } = {}): Promise<readonly Menu[]> {
    const { session } = this.storage;
    const params = { rest_id: this.calls.restId() };
    const question = ++this.asked;
    // A shop's whole stock takes its time on a phone's line.
    const options = { silent, ownToast: true, waitMs: LONG_WAIT_MS, isLarge: true };
    this.loading.set(true);
    const menus = await this.calls
      .get(environment.get_menu_url, params, readMenus, options)
      .catch((error: unknown) => {
        if (!ownToast) this.failures.explain('MENU.FETCH_ERROR', error);
        throw error;
      })
      .finally(() => this.loading.set(false));
    // Whoever signs in next may belong to another business.
    if (this.storage.isOver(session)) throw new SessionOver();
    if (question < this.answered) return this.all();
    this.answered = question;
    this.all.set(menus);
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
