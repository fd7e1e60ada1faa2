import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { LoadingBarComponent } from '../loading/loading-bar.component';
import { LoadingIndicatorComponent } from '../loading/loading-indicator.component';
import { BusinessNoticeComponent } from './business-notice.component';
import { currentUrl } from './current-url';
import { NavbarComponent } from './navigation/navbar.component';

/** The frame of every signed-in screen that has the navigation beside it. */
@Component({
  selector: 'app-main-layout',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    RouterOutlet,
    LoadingBarComponent,
    LoadingIndicatorComponent,
    BusinessNoticeComponent,
    NavbarComponent,
  ],
  template: `
    <!-- Who takes orders goes on while the server is awaited. -->
    @if (isTakingOrders()) {
      <app-loading-bar />
    } @else {
      <app-loading-indicator />
    }
    <app-navbar>
      <app-business-notice />
      <router-outlet />
    </app-navbar>
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class MainLayout {
  private readonly url = currentUrl();
  protected readonly isTakingOrders = computed(() => this.url().startsWith('/orders'));
}
