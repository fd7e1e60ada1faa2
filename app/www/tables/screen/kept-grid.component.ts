import {
  ApplicationRef,
  ChangeDetectionStrategy,
  Component,
  ComponentRef,
  DestroyRef,
  ElementRef,
  Injectable,
  createComponent,
  inject,
  output,
} from '@angular/core';
import { TableGridListComponent } from './table-grid-list.component';

/** The tiles outlive the screen: whoever comes back from an order finds them as they are, not made anew. */
@Injectable({ providedIn: 'root' })
class KeptGrid {
  private readonly application = inject(ApplicationRef);
  private grid: ComponentRef<TableGridListComponent> | null = null;

  showIn(place: HTMLElement): void {
    this.grid ??= createComponent(TableGridListComponent, { environmentInjector: this.application.injector });
    this.application.attachView(this.grid.hostView);
    // What has changed meanwhile is there from the first frame on, and does not fade in.
    this.grid.changeDetectorRef.detectChanges();
    place.append(this.grid.location.nativeElement);
  }

  /** Nobody sees it: what changes on the desks is drawn when it is shown again. */
  hide(): void {
    if (this.grid) this.application.detachView(this.grid.hostView);
  }
}

@Component({
  selector: 'app-kept-grid',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: '',
  host: { class: 'block' },
})
export class KeptGridComponent {
  readonly shown = output<void>();

  constructor() {
    const grid = inject(KeptGrid);
    const place = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // A frame of its own: the screen around the tiles has just been made.
    const frame = requestAnimationFrame(() => {
      grid.showIn(place);
      this.shown.emit();
    });
    inject(DestroyRef).onDestroy(() => {
      cancelAnimationFrame(frame);
      grid.hide();
    });
  }
}
