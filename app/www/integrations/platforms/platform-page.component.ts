import { Location } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, effect, inject, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { Branches } from '../branches/branches';
import { MenuJobs } from '../jobs/menu-jobs';
import { BranchViewComponent } from './branch-view.component';
import { PlatformMainComponent } from './platform-main.component';
import { PlatformSettings } from './platform-settings';
import { StoreRequests } from './uber-eats/store-requests';
import { WorkingHoursComponent } from './uber-eats/working-hours.component';

/**
 * The settings of one delivery platform, of one of its branches where the address names it ("sube"), or the hours of that one
 * ("saat").
 */
@Component({
  selector: 'app-platform-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BranchViewComponent, PlatformMainComponent, WorkingHoursComponent],
  providers: [MenuJobs, PlatformSettings, StoreRequests],
  template: `
    @if (!branch()) {
      <app-platform-main (opened)="show({ sube: $event })" />
    } @else {
      @if (isAtHours()) {
        <app-working-hours [id]="branch()" [leave]="leave" />
      } @else {
        <app-branch-view [id]="branch()" [leave]="leave" (hoursOpened)="show({ sube: branch(), saat: 1 })" />
      }
    }
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class PlatformPageComponent {
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly route = inject(ActivatedRoute);
  private readonly platform = inject(PlatformSettings);
  private readonly query = toSignal(this.route.queryParamMap, { requireSync: true });

  /** '' for the platform itself. */
  protected readonly branch = computed(() => this.query().get('sube') ?? '');
  protected readonly isAtHours = computed(
    () => !!this.platform.page.hasHours && this.query().get('saat') === '1',
  );
  /** How many steps into the page the person has taken here; whoever came by a link goes up instead of out. */
  private depth = 0;
  private readonly here = { relativeTo: this.route };

  constructor() {
    inject(Branches).follow();
    // Whoever gives a branch another code, or takes that back, stays with it.
    let before = this.platform.entered();
    effect(() => {
      const id = untracked(this.branch);
      const sube = this.platform.idSince(before, id);
      before = this.platform.entered();
      if (sube !== id)
        void this.router.navigate([], { ...this.here, queryParams: { sube }, replaceUrl: true });
    });
  }

  protected show(queryParams: object): void {
    this.depth++;
    void this.router.navigate([], { ...this.here, queryParams });
  }

  protected readonly leave = (): void => {
    if (this.depth > 0) {
      this.depth--;
      this.location.back();
    } else {
      const queryParams = this.isAtHours() ? { sube: this.branch() } : {};
      void this.router.navigate([], { ...this.here, queryParams, replaceUrl: true });
    }
  };
}
