import { Location } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { stayAwake } from '../../core/native/stay-awake';
import { AuthService } from '../../core/session/auth.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { restLogoUrl } from '../../core/settings/rest-logo';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LiveBoardComponent } from './live-board.component';
import { OwnTickets } from './own-tickets';

/** The pickup board on a device of the business that is signed in. */
@Component({
  selector: 'app-order-screen',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LiveBoardComponent],
  providers: [OwnTickets],
  template: `
    <app-live-board
      showBack
      [config]="config()"
      [tickets]="tickets()"
      [restName]="settings.getRestName()"
      [logoUrl]="logoUrl()"
      (back)="leave()"
    />
  `,
  host: { role: 'main', class: 'flex min-h-0 flex-1 flex-col' },
})
export class OrderScreenComponent {
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly storage = inject(TokenStorageService);
  protected readonly settings = inject(RestSettingsService);

  protected readonly tickets = inject(OwnTickets).tickets;
  protected readonly config = computed(() => this.settings.getOrderScreenConfig());
  protected readonly logoUrl = computed(() => restLogoUrl(this.storage.getRest()));
  /** The board was opened from another screen of these pages. */
  private readonly cameFromApp = this.router.lastSuccessfulNavigation() !== null;

  constructor() {
    stayAwake();
    // Guests stand before it: the way back must not lead them into the work of whoever opened it.
    inject(AuthService).clearCurrentPersonnel();
  }

  protected leave(): void {
    if (this.cameFromApp) this.location.back();
    else void this.router.navigateByUrl('/settings/order-screen');
  }
}
