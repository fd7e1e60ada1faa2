import { Injectable, computed, effect, inject } from '@angular/core';
import { foldTurkish } from '../../core/formats/fold-turkish';
import { whenIdle } from '../../core/loading/when-idle';
import { MenuProduct } from '../../core/menus/menu';
import { MenuService } from '../../core/menus/menu.service';
import { AFTER_NAME, getProductSearchIndex } from './search-text';

/** So many take a slow till a few milliseconds. */
const PRODUCTS_AT_ONCE = 1000;

/** Finds products while one types. Their texts are prepared when menus arrive, in moments in which nobody waits. */
@Injectable({ providedIn: 'root' })
export class ProductSearch {
  private readonly menus = inject(MenuService).menus;
  private readonly index = computed(() => {
    const categories = this.menus().flatMap((menu) => menu.sub_categories);
    return new SearchIndex(categories.flatMap((category) => category.products));
  });

  constructor() {
    effect((onCleanup) => {
      const index = this.index();
      const prepare = () => {
        if (index.prepare(PRODUCTS_AT_ONCE)) stop = whenIdle(prepare);
      };
      let stop = whenIdle(prepare);
      onCleanup(() => stop());
    });
  }

  /**
   * First what is called so, then what begins so: whoever types "ayran" and Enter wants no dish that comes with it. Else in
   * the order of the menus; a product that stands in two categories comes twice.
   */
  find(term: string): MenuProduct[] {
    return this.index().find(foldTurkish(term));
  }
}

class SearchIndex {
  private texts: string[] = [];

  constructor(private readonly products: readonly MenuProduct[]) {}

  /** Prepares some more; false when all are. */
  prepare(count: number): boolean {
    const next = this.products.slice(this.texts.length, this.texts.length + count);
    if (next.length) this.texts = this.texts.concat(getProductSearchIndex(next));
    return this.texts.length < this.products.length;
  }

  find(term: string): MenuProduct[] {
    this.prepare(Infinity);
    const [called, beginning, others]: MenuProduct[][] = [[], [], []];
    for (const [i, product] of this.products.entries()) {
      const text = this.texts[i];
      const at = text.indexOf(term);
      if (at > 0) others.push(product);
      else if (at === 0) (text[term.length] === AFTER_NAME ? called : beginning).push(product);
    }
    return [...called, ...beginning, ...others];
  }
}
