/*
 * Frames the signed-in screens: the navigation wraps the business notice and the outlet, and a
 * loading display stands above. The outlet is a ScreenOutlet, so that screens which KeptScreens
 * holds back stay in the document, hidden, instead of being taken out.
 */
import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { LoadingBarComponent } from '../loading/loading-bar.component';
import { LoadingIndicatorComponent } from '../loading/loading-indicator.component';
import { BusinessNoticeComponent } from './business-notice.component';
import { currentUrl } from './current-url';
import { ScreenOutlet } from './kept-screens';
import { NavbarComponent } from './navigation/navbar.component';

/** The frame of every signed-in screen that has the navigation beside it. */
@Component({
  selector: 'app-main-layout',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    LoadingBarComponent,
    LoadingIndicatorComponent,
    BusinessNoticeComponent,
    NavbarComponent,
    ScreenOutlet,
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
      <ng-container appScreenOutlet />
    </app-navbar>
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class MainLayout {
  private readonly url = currentUrl();
  /**
   * The prefix covers everything below /orders as well; on these addresses the bar takes the place
   * of the indicator, and the two are never shown together.
   */
  protected readonly isTakingOrders = computed(() => this.url().startsWith('/orders'));
}
