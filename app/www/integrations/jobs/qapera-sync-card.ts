import {
  ApplicationRef,
  Injectable,
  computed,
  createComponent,
  effect,
  inject,
  untracked,
} from '@angular/core';
import { isPublicScreen } from '../../core/session/public-screens';
import { SessionStore } from '../../core/session/session-stores';
import { currentUrl } from '../../shell/frames/current-url';
import { ORDER_SCREEN } from '../../tables/desks/desk-leaving.service';
import { QaperaBulkSyncDockService } from './qapera-bulk-sync-dock.service';
import { QaperaSyncDockComponent } from './qapera-sync-dock.component';

/** Shows above whatever screen is open how far the products are on their way to Qapera. */
@Injectable({ providedIn: 'root' })
export class QaperaSyncCard implements SessionStore {
  private readonly application = inject(ApplicationRef);
  private readonly dock = inject(QaperaBulkSyncDockService);
  private readonly url = currentUrl();

  private readonly isShown = computed(() => {
    const url = this.url();
    // It would lie over the keys of a locked till, and over what an order needs.
    const isInTheWay = isPublicScreen(url) || url.startsWith('/login') || url.startsWith(ORDER_SCREEN);
    return !!this.dock.state() && !isInTheWay;
  });

  constructor() {
    effect((onCleanup) => {
      if (this.isShown()) onCleanup(untracked(() => this.show()));
    });
  }

  sessionStarted(): void {
    this.dock.resume();
  }

  sessionEnded(): void {
    this.dock.leave();
  }

  /** Gives the way to take it off the screen. */
  private show(): () => void {
    const card = createComponent(QaperaSyncDockComponent, { environmentInjector: this.application.injector });
    this.application.attachView(card.hostView);
    document.body.append(card.location.nativeElement);
    return () => card.destroy();
  }
}
