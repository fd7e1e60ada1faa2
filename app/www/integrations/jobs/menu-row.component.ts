/*
 * Draws one row for a place, with the state of its menu job as text, a bar while the job is busy,
 * and a window that opens on a press. The row holds nothing of the job itself, so closing the
 * window does not stop it.
 */
import { ChangeDetectionStrategy, Component, inject, input, signal } from '@angular/core';
import { LinkRowComponent } from '../../shell/settings/link-row.component';
import { JobBarComponent } from './job-bar.component';
import { MenuJobs } from './menu-jobs';
import { MenuPlace } from './menu-roads';
import { MenuWindowComponent } from './menu-window.component';

/** Sends the menu to a platform or brings it from there, and shows how far it is. Its page provides `MenuJobs`. */
@Component({
  selector: 'app-menu-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [JobBarComponent, LinkRowComponent, MenuWindowComponent],
  template: `
    <app-link-row
      [title]="jobs.say(place().platform, 'MENU_ROW')"
      [text]="jobs.statusOf(place())"
      (pressed)="isOpen.set(true)"
    />
    @if (jobs.isBusy(place())) {
      <app-job-bar class="mx-4 mb-3" [job]="jobs.jobOf(place())!" />
    }
    @if (isOpen()) {
      <app-menu-window [place]="place()" (closed)="isOpen.set(false)" />
    }
  `,
  host: { class: 'block' },
})
export class MenuRowComponent {
  /**
   * Comes from the page's provider, so that the row and its window read the same jobs.
   */
  protected readonly jobs = inject(MenuJobs);

  readonly place = input.required<MenuPlace>();

  protected readonly isOpen = signal(false);
}
