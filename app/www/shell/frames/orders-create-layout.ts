import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { LoadingBarComponent } from '../loading/loading-bar.component';

/** The frame of the order screen: the whole window belongs to the order. */
@Component({
  selector: 'app-orders-create-layout',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RouterOutlet, LoadingBarComponent],
  template: `
    <app-loading-bar />
    <router-outlet />
  `,
  host: { role: 'main', class: 'flex min-h-0 flex-1 flex-col pt-[env(safe-area-inset-top)]' },
})
export class OrdersCreateLayout {}
