/*
 * Supplies the card with the look of the job's status and its percentage, both computed from the
 * state that the dock service keeps. The component holds no state of its own, so it can be taken
 * off the screen and made again without losing anything. Without a job it falls back to idle and
 * zero counts.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { AppPercentPipe } from '../../core/formats/app-percent.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { JobBarComponent } from './job-bar.component';
import { QaperaBulkSyncDockService } from './qapera-bulk-sync-dock.service';
import { QaperaSync } from './qapera-sync';
import { percentOf } from './server-job';

/**
 * Typed by the statuses of QaperaSync, so a status added there does not compile until it has a
 * text and a look here.
 */
const STATUSES: Readonly<Record<QaperaSync['status'], { text: string; look: string }>> = {
  starting: { text: 'QAPERA_SYNC_DOCK.STATUS_STARTING', look: '' },
  running: { text: 'QAPERA_SYNC_DOCK.STATUS_RUNNING', look: 'bg-success text-success-content' },
  completed: { text: 'QAPERA_SYNC_DOCK.STATUS_COMPLETED', look: 'bg-success text-success-content' },
  completed_with_errors: {
    text: 'QAPERA_SYNC_DOCK.STATUS_PARTIAL',
    look: 'bg-warning text-warning-content',
  },
  failed: { text: 'QAPERA_SYNC_DOCK.STATUS_FAILED', look: 'bg-error text-error-content' },
  idle: { text: 'QAPERA_SYNC_DOCK.STATUS_IDLE', look: '' },
};

/** The card of the products on their way to Qapera: one line, or all there is to say. */
@Component({
  selector: 'app-qapera-sync-dock',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppDatePipe, AppPercentPipe, IconButtonComponent, JobBarComponent, TranslatePipe],
  templateUrl: './qapera-sync-dock.component.html',
  styleUrl: './qapera-sync-dock.component.css',
  host: { role: 'region', 'aria-live': 'off' },
})
export class QaperaSyncDockComponent {
  protected readonly dock = inject(QaperaBulkSyncDockService);

  /**
   * The service can clear its state while the card still stands, so null must have a look as well.
   */
  protected readonly status = computed(() => STATUSES[this.dock.state()?.status ?? 'idle']);
  /**
   * Takes just the total and the processed count, which is why two zeros are enough when there is
   * no job.
   */
  protected readonly percent = computed(() => percentOf(this.dock.state() ?? { total: 0, processed: 0 }));
}
