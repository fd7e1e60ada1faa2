import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { NgxSonnerToaster } from 'ngx-sonner';
import { ConfirmComponent } from '../window/confirm.component';

@Component({
  selector: 'app-root',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RouterOutlet, NgxSonnerToaster, ConfirmComponent],
  template: `
    <div class="behind-windows flex min-h-0 flex-1 flex-col"><router-outlet /></div>
    <app-confirm />
    <ngx-sonner-toaster
      position="top-center"
      offset="16px"
      [visibleToasts]="4"
      [duration]="5000"
      closeButton
    />
  `,
})
export class RootComponent {}
