import { Directive, computed, inject, input, linkedSignal } from '@angular/core';
import { ImageLoadCacheService } from './image-load-cache.service';

/**
 * A picture that is fetched when it comes near, with a skeleton until it is there. One that cannot be had leaves its
 * place empty:
 *
 *   <img appImageLazyLoad [src]="address" alt="…" />
 */
@Directive({
  selector: 'img[appImageLazyLoad]',
  host: {
    // Stands before the address: without it the browser would fetch at once.
    loading: 'lazy',
    decoding: 'async',
    '[attr.src]': 'address()',
    '[class.skeleton]': 'isLoaded() === undefined',
    '[class.invisible]': 'isLoaded() === false',
    '(load)': 'settle(true)',
    '(error)': 'settle(false)',
  },
})
export class ImageLazyLoadDirective {
  private readonly cache = inject(ImageLoadCacheService);

  readonly src = input.required<string>();

  protected readonly isLoaded = linkedSignal(() => this.cache.get(this.src()));
  protected readonly address = computed(() => (this.isLoaded() === false ? null : this.src()));

  protected settle(isLoaded: boolean): void {
    this.cache.set(this.src(), isLoaded);
    this.isLoaded.set(isLoaded);
  }
}
