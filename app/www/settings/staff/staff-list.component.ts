/*
 * Shows the members in the signed-in user's record as rows and opens the member window for one of
 * them or for a new one. The rows are computed from that record, so they appear at once if it is
 * already there, while the constructor asks the server for a newer one. A click passes through a
 * permission check before it sets the signal that puts the window on the page; the window's closed
 * event clears that signal again. Nothing is written from here: saving and removing belong to the
 * window.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { AuthService } from '../../core/session/auth.service';
import { Personnel } from '../../core/session/session-records';
import { Toasts } from '../../core/toasts/toasts';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { VISIBLE_KEYS, countOn, isAdmin } from './member-rights';
import { MemberWindowComponent } from './member-window.component';
import { isSameName, memberInitials } from './staff-rules';

/** Who works here and may do how much. */
@Component({
  selector: 'app-staff-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, MemberWindowComponent, SettingsGroupComponent, TranslatePipe],
  template: `
    <app-settings-group
      [title]="'SETTINGS.RESTAURANT_PAGE.STAT_PERSONNEL_PLAIN' | translate: { count: rows().length }"
      [note]="'SETTINGS.RESTAURANT_PAGE.PERSONNEL_NOTE' | translate"
    >
      @if (isLoading() && !rows().length) {
        <p class="text-muted flex min-h-18 items-center gap-4 px-4">
          <span class="spinner"></span>{{ 'SETTINGS.PERSONNEL.LOADING' | translate }}
        </p>
      }
      @for (row of rows(); track row.member.email) {
        <button
          type="button"
          class="active:bg-base-200 flex min-h-18 w-full items-center gap-4 px-4 py-2.5 text-left"
          aria-haspopup="dialog"
          (click)="open(row.member)"
        >
          <span class="avatar" aria-hidden="true" [style.--share]="row.on / total">
            <b>{{ row.initials }}</b>
          </span>
          <span class="min-w-0 flex-1">
            <span class="block leading-snug font-semibold wrap-anywhere">
              {{ row.member.email || '—' }}
              @if (row.isSelf) {
                <span class="text-muted font-normal">{{ 'SETTINGS.RESTAURANT_PAGE.YOU' | translate }}</span>
              }
            </span>
            <span class="text-muted block text-sm leading-snug">
              {{ 'SETTINGS.RESTAURANT_PAGE.PERMISSION_COUNT' | translate: { on: row.on, total } }}
            </span>
          </span>
          @if (row.isAdmin) {
            <span class="tag bg-primary-tint text-primary">
              {{ 'SETTINGS.RESTAURANT_PAGE.ROLE_YONETICI' | translate }}
            </span>
          }
          <app-line-icon name="forward" class="text-muted size-5" />
        </button>
      }
      <button
        type="button"
        class="text-primary active:bg-base-200 flex min-h-16 w-full items-center gap-4 px-4 font-semibold"
        aria-haspopup="dialog"
        (click)="open('new')"
      >
        <app-line-icon name="plus" class="mx-2.5" />
        {{ 'SETTINGS.PERSONNEL.ADD' | translate }}
      </button>
    </app-settings-group>

    @if (opened(); as member) {
      <app-member-window [member]="member === 'new' ? null : member" (closed)="opened.set(null)" />
    }
  `,
  styles: `
    .avatar {
      display: grid;
      flex-shrink: 0;
      place-items: center;
      width: 2.75rem;
      height: 2.75rem;
      padding: 3px;
      border-radius: 50%;
      background: conic-gradient(
        var(--color-primary) calc(var(--share) * 1turn),
        var(--color-base-300) calc(var(--share) * 1turn)
      );

      > b {
        display: grid;
        place-items: center;
        width: 100%;
        height: 100%;
        border-radius: 50%;
        background: var(--color-base-100);
        font-size: 0.875rem;
      }
    }
  `,
  host: { class: 'block' },
})
export class StaffListComponent {
  private readonly auth = inject(AuthService);
  private readonly permissions = inject(PermissionService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /**
   * The divisor for the ring around the initials: 5 rights on out of 20 would give a share of
   * 0.25, a quarter turn. It has to count the same rights as countOn, or the ring and the text
   * beside it go wrong.
   */
  protected readonly total = VISIBLE_KEYS.length;
  /**
   * Starts true so that an empty list shows the spinner at first; rows that are already known are
   * shown without it.
   */
  protected readonly isLoading = signal(true);
  /**
   * Null means no window, so a new member needs a value of its own, which the template turns into
   * null for the window's input. A member is kept as it was when clicked: a later refresh changes
   * the rows but not the record the window started from.
   */
  protected readonly opened = signal<Personnel | 'new' | null>(null);
  /**
   * Empty while there is no user or no staff list. Names are compared without regard to capitals
   * or outer spaces, and an empty name matches nobody, so no row is marked as one's own while
   * nobody is at the till.
   */
  protected readonly rows = computed(() =>
    (this.auth.currentUser()?.rest?.personels ?? []).map((member) => ({
      member,
      initials: memberInitials(member.email, this.translations.language()),
      on: countOn(member),
      isSelf: isSameName(member.email, this.auth.currentPersonnel()?.email),
      isAdmin: isAdmin(member),
    })),
  );

  constructor() {
    // The catch stands before the last step, so the loading state ends after a failure as well;
    // otherwise an empty list would keep its spinner.
    void this.auth
      .refreshCurrentUser()
      .catch(() => undefined) // The list of before shows, and is read anew before anything is changed.
      .then(() => this.isLoading.set(false));
  }

  protected open(member: Personnel | 'new'): void {
    // Asked at each click, for changing as well as for adding. Without the right, the signal stays
    // as it was and only the message appears.
    if (this.permissions.holds('calisan_ekle')) this.opened.set(member);
    else this.toasts.error(this.translations.text('SETTINGS.RESTAURANT_PAGE.NO_PERMISSION'));
  }
}
