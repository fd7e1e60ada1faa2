import { Injectable } from '@angular/core';

/** The menus of the business. */
@Injectable({ providedIn: 'root' })
export class MenuService {
  async fetchMenus(_options?: { silent?: boolean }): Promise<unknown[]> {
    return [];
  }
}
