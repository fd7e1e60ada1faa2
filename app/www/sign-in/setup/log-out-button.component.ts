import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { AuthService } from '../../core/session/auth.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';

/** The way out for an owner who came with the wrong account. With the class "short", small phones show the icon alone. */
@Component({
  selector: 'app-log-out-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    <button
      type="button"
      class="btn btn-quiet text-inherit"
      [attr.aria-label]="'ONBOARDING.LOGOUT' | translate"
      (click)="auth.logout()"
    >
      <app-line-icon class="size-5" name="logout" />
      <span class="text">{{ 'ONBOARDING.LOGOUT' | translate }}</span>
    </button>
  `,
  styles: `
    @media (max-width: 379px) {
      :host(.short) .text {
        display: none;
      }
    }
  `,
})
export class LogOutButtonComponent {
  protected readonly auth = inject(AuthService);
}
