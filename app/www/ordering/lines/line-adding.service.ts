import { Injectable, inject } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { MenuProduct } from '../../core/menus/menu';

/** Turns what is tapped into lines of the open desk, and takes lines back. */
@Injectable({ providedIn: 'root' })
export class LineAdding {
  private readonly basket = inject(BasketService);

  async addToBasket(product: MenuProduct, _card?: HTMLElement): Promise<void> {
    this.basket.addToBasket(product);
  }
}
