/*
 * Shows the navigation bar in a card of fixed height, with the business notice and a button for
 * the theme studio inside it. The notice gets its business from a sample record and not from the
 * session.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { Rest } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { BusinessNoticeComponent } from '../frames/business-notice.component';
import { NavbarComponent } from '../frames/navigation/navbar.component';
import { ThemeStudioService } from '../themes/studio/theme-studio.service';

/**
 * Partial allows the record to hold only these fields. The line break in the message is part of
 * the sample.
 */
const rest: Partial<Rest> = {
  name: 'Lale Bistro',
  warn2: true,
  warn_msg2: 'Faturanızın son ödeme tarihi 5 Ocak.\nÖdeme gelmezse hesabınız salt okunur olur.',
};

/**
 * The provider replaces the storage for this component and what is inside it only. It offers
 * nothing but getRest().
 */
@Component({
  selector: 'app-frame-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe, BusinessNoticeComponent, NavbarComponent],
  providers: [{ provide: TokenStorageService, useValue: { getRest: () => rest } }],
  template: `
    <div class="card flex h-160 flex-col overflow-hidden">
      <app-navbar>
        <app-business-notice />
        <div class="grid flex-1 place-items-center">
          <button type="button" class="btn" (click)="studio.open()">
            {{ 'THEME_EDITOR.OPEN' | translate }}
          </button>
        </div>
      </app-navbar>
    </div>
  `,
})
export class FrameSamples {
  protected readonly studio = inject(ThemeStudioService);
}
