import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { ServerJob, percentOf } from './server-job';

/** How far a job of the server has come, as a thin bar beside the words that say it. */
@Component({
  selector: 'app-job-bar',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<span
    class="bg-primary block h-full rounded-full transition-[width] duration-400"
    [style.width.%]="percent()"
  ></span>`,
  host: {
    class: 'bg-base-300 block h-1.5 overflow-hidden rounded-full',
    'aria-hidden': 'true',
  },
})
export class JobBarComponent {
  readonly job = input.required<Pick<ServerJob, 'total' | 'processed'>>();

  protected readonly percent = computed(() => percentOf(this.job()));
}
