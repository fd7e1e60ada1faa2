import { HttpClient, HttpHeaders } from '@angular/common/http';
import { Injectable, computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { normalizeId, recordId } from '../records/record-id';
import { environment } from '../requests/environment';
import { FailureToasts } from '../requests/error-toast.interceptor';
import { ownToast, withSkipLoading } from '../requests/request-options';
import { ApiResponse } from '../session/session-records';
import { TokenStorageService } from '../session/token-storage.service';
import { Menu, MenuProduct, readMenu } from './menu';

/** The menus of the business: everything it sells. */
@Injectable({ providedIn: 'root' })
export class MenuService {
  private readonly http = inject(HttpClient);
  private readonly storage = inject(TokenStorageService);
  private readonly failures = inject(FailureToasts);
  private readonly all = signal<readonly Menu[]>([]);

  readonly menus = this.all.asReadonly();
  readonly totalMenuCount = computed(() => this.all().length);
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

  /** An answer without a list empties the menus; a failed request leaves them as they are. */
  async fetchMenus({ silent = false } = {}): Promise<readonly Menu[]> {
    const restId = this.storage.requireRestId();
    const { session } = this.storage;
    const answer = await this.ask<unknown[]>(environment.get_menu_url, restId, silent).catch(
      (error: unknown) => {
        this.failures.explain('MENU.FETCH_ERROR', error);
        throw error;
      },
    );
    // Whoever signs in next may belong to another business.
    if (this.storage.isOver(session)) throw new Error('The session ended while the menus were read');
    const menus = answer.status === true && Array.isArray(answer.data) ? answer.data.map(readMenu) : [];
    this.all.set(menus);
    return menus;
  }

  /** Changes whenever any device changes the menus; '' when the server does not say. */
  async fetchMenuVersion(): Promise<string> {
    const restId = this.storage.requireRestId();
    const answer = await this.ask<{ version?: unknown }>(environment.menu_version_url, restId, true);
    return String(answer.data?.version ?? '').trim();
  }

  private ask<T>(url: string, rest_id: string, silent: boolean): Promise<ApiResponse<T>> {
    const headers = withSkipLoading(new HttpHeaders(), silent);
    return firstValueFrom(
      this.http.get<ApiResponse<T>>(url, { params: { rest_id }, headers, context: ownToast() }),
    );
  }
}
