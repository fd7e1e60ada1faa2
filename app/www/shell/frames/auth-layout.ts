import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { LoadingIndicatorComponent } from '../loading/loading-indicator.component';

/** The frame of the sign-in screens. */
@Component({
  selector: 'app-auth-layout',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RouterOutlet, LoadingIndicatorComponent],
  template: `
    <app-loading-indicator />
    <router-outlet />
  `,
  host: { role: 'main', class: 'flex min-h-0 flex-1 flex-col' },
})
export class AuthLayout {}
