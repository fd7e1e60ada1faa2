import {
  ApplicationRef,
  ChangeDetectionStrategy,
  Component,
  ComponentRef,
  ElementRef,
  Injectable,
  createComponent,
  effect,
  inject,
  input,
  output,
} from '@angular/core';
import { topWindow } from '../../shell/window/window-stack';
import { FloorViewMode } from '../floor/floor-settings';
import { TableFloorViewComponent } from '../floor/table-floor-view.component';
import { TableGridListComponent } from './table-grid-list.component';

const views = { grid: TableGridListComponent, floor: TableFloorViewComponent };

/** The tables outlive the screen: whoever comes back from an order finds them as they are, not made anew. */
@Injectable({ providedIn: 'root' })
class KeptViews {
  private readonly application = inject(ApplicationRef);
  private readonly kept = new Map<FloorViewMode, ComponentRef<object>>();

  /** Gives the way to take it off the screen again. */
  showIn(place: HTMLElement, mode: FloorViewMode): () => void {
    const environmentInjector = this.application.injector;
    const view = this.kept.get(mode) ?? createComponent<object>(views[mode], { environmentInjector });
    this.kept.set(mode, view);
    this.application.attachView(view.hostView);
    // What has changed meanwhile is there from the first frame on, and does not fade in.
    view.changeDetectorRef.detectChanges();
    place.replaceChildren(view.location.nativeElement);
    return () => {
      // Nobody sees it then: what changes on the desks is drawn when it is shown again.
      if (!topWindow()) return this.application.detachView(view.hostView);
      // The menu of a desk would lie over the next screen, and nothing could close it any more.
      this.kept.delete(mode);
      view.destroy();
    };
  }
}

/** The desks of the selected room, in a grid or on its plan. */
@Component({
  selector: 'app-kept-view',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: '',
  host: {
    class: 'flex flex-col',
    '[class.flex-1]': "mode() === 'floor'",
    '[class.min-h-0]': "mode() === 'floor'",
  },
})
export class KeptViewComponent {
  readonly mode = input.required<FloorViewMode>();
  readonly shown = output<void>();

  constructor() {
    const views = inject(KeptViews);
    const place = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    effect((onCleanup) => {
      const mode = this.mode();
      let hide = () => {};
      // A frame of its own: the screen around the tables has just been made.
      const frame = requestAnimationFrame(() => {
        hide = views.showIn(place, mode);
        this.shown.emit();
      });
      onCleanup(() => {
        cancelAnimationFrame(frame);
        hide();
      });
    });
  }
}
