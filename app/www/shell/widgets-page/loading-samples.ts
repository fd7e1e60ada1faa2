/*
 * Lets somebody try the two loading displays: a button picks the bar or the cover, and the shared
 * LoadingService is then switched on for two seconds.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { LoadingService } from '../../core/loading/loading.service';
import { LoadingBarComponent } from '../loading/loading-bar.component';
import { LoadingIndicatorComponent } from '../loading/loading-indicator.component';

@Component({
  selector: 'app-loading-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LoadingBarComponent, LoadingIndicatorComponent],
  template: `
    <div class="flex gap-2">
      <button type="button" class="btn" (click)="load('bar')">A bar</button>
      <button type="button" class="btn" (click)="load('cover')">A cover</button>
    </div>
    @if (shown() === 'bar') {
      <app-loading-bar />
    } @else {
      <app-loading-indicator />
    }
  `,
})
export class LoadingSamples {
  private readonly loading = inject(LoadingService);
  protected readonly shown = signal<'bar' | 'cover'>('bar');

  /**
   * The view is chosen before loading starts, so the right one is in place. Each press pairs its
   * show() with one hide(), 2000 ms later.
   */
  protected load(view: 'bar' | 'cover'): void {
    this.shown.set(view);
    this.loading.show();
    setTimeout(() => this.loading.hide(), 2000);
  }
}
