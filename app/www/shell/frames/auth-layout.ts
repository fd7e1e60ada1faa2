/*
 * Frames the sign-in screens around a router outlet and shows the loading indicator beside it,
 * except on addresses where nobody should be held up by the server.
 */
import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { LoadingIndicatorComponent } from '../loading/loading-indicator.component';
import { currentUrl } from './current-url';

/** The frame of the sign-in screens. */
@Component({
  selector: 'app-auth-layout',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RouterOutlet, LoadingIndicatorComponent],
  template: `
    <!-- The next guest does not wait for the server, and the till opens without it. -->
    @if (!isLocked()) {
      <app-loading-indicator />
    }
    <router-outlet />
  `,
  host: { role: 'main', class: 'flex min-h-0 flex-1 flex-col' },
})
export class AuthLayout {
  private readonly url = currentUrl();
  /**
   * This compares the beginning of the address, so deeper paths and query parameters after the
   * prefix count as locked too.
   */
  protected readonly isLocked = computed(() => this.url().startsWith('/login/personel'));
}
