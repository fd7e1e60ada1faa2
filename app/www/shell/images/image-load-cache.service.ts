import { Injectable } from '@angular/core';

const MOST = 1000;

/** What became of the pictures that were asked for: what failed is not fetched again, what came needs no skeleton. */
@Injectable({ providedIn: 'root' })
export class ImageLoadCacheService {
  private readonly outcomes = new Map<string, boolean>();

  get(address: string): boolean | undefined {
    return this.outcomes.get(address);
  }

  set(address: string, isLoaded: boolean): void {
    this.outcomes.set(address, isLoaded);
    if (this.outcomes.size > MOST) this.outcomes.delete(this.outcomes.keys().next().value!);
  }
}
