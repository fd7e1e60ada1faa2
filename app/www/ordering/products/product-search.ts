import { Injectable, computed, effect, inject } from '@angular/core';
import { foldTurkish } from '../../core/formats/fold-turkish';
import { whenIdle } from '../../core/loading/when-idle';
import { MenuProduct } from '../../core/menus/menu';
import { MenuService } from '../../core/menus/menu.service';
import { AFTER_NAME, BETWEEN, asCode, getProductSearchIndex } from './search-text';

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
   * First what has this very code, then what is called so, then what begins so: whoever types "ayran" and Enter wants no dish
   * that comes with it. Else in the order of the menus; a product that stands in two categories comes twice.
   */
  find(term: string): MenuProduct[] {
    return this.index().find(foldTurkish(term));
  }

  /** What a scanner reads is one product or none, never one whose code only contains it. */
  withCode(code: string): MenuProduct | undefined {
    return this.index().withCode(foldTurkish(code)).next().value;
  }
}

/** All texts stand in one: to go through it takes the browser a fraction of the time that thousands of them take. */
class SearchIndex {
  private text = '';
  /** Where the text of each product ends. */
  private readonly ends: number[] = [];

  constructor(private readonly products: readonly MenuProduct[]) {}

  /** Prepares some more; false when all are. */
  prepare(count: number): boolean {
    const { ends, products } = this;
    if (ends.length === products.length) return false;
    const next = getProductSearchIndex(products.slice(ends.length, ends.length + count));
    for (const text of next) ends.push((ends.at(-1) ?? 0) + text.length + BETWEEN.length);
    // A text that is only added to is put together when somebody searches it: at the first letter.
    this.text = [this.text, ...next.map((text) => text + BETWEEN)].join('');
    return true;
  }

  find(term: string): MenuProduct[] {
    const coded = new Set(this.withCode(term));
    const [called, beginning, others]: MenuProduct[][] = [[], [], []];
    const { text, ends, products } = this;
    for (const [i, at] of this.places(term)) {
      if (coded.has(products[i])) continue;
      const isBeginning = at === (ends[i - 1] ?? 0);
      if (!isBeginning) others.push(products[i]);
      else (text[at + term.length] === AFTER_NAME ? called : beginning).push(products[i]);
    }
    return [...coded, ...called, ...beginning, ...others];
  }

  *withCode(code: string): Generator<MenuProduct, undefined> {
    for (const [i] of this.places(asCode(code))) yield this.products[i];
    return undefined;
  }

  /** Each product that has it, with the first place where. */
  private *places(term: string): Generator<[number, number]> {
    this.prepare(Infinity);
    const { text, ends } = this;
    for (let i = 0, at = text.indexOf(term); at >= 0; at = text.indexOf(term, ends[i])) {
      while (ends[i] <= at) i++;
      yield [i, at];
    }
  }
}
