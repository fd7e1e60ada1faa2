/*
 * Shows a branch's week, lets each day be edited in a window and sends the whole week on request.
 * What is shown is the platform's week with the days settled here laid over it. Confirming a day
 * changes only this layer and marks the page dirty; `send` passes the merged week to
 * `StoreRequests` and, on success, keeps it as settled.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { sameRecord } from '../../../core/records/same-record';
import { OnlineOrdersService } from '../../../online-orders/store/online-orders.service';
import { LinkRowComponent } from '../../../shell/settings/link-row.component';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../../shell/settings/settings-page.component';
import { BusyButtonComponent } from '../../../shell/widgets/busy-button.component';
import { PlatformSettings } from '../platform-settings';
import { StoreRequests } from './store-requests';
import { WorkingDayComponent } from './working-day.component';
import { WEEK_DAYS, WorkingDay, clock, readWeek, usualWeek } from './working-week';

/** When a branch is open on Uber Eats. What is changed here shows there once it is sent. */
@Component({
  selector: 'app-working-hours',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BusyButtonComponent,
    LinkRowComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    WorkingDayComponent,
  ],
  template: `
    <app-settings-page [title]="platform.say('WORKING_HOURS_TITLE')" [leave]="leave()">
      <app-settings-group [title]="branch()?.name ?? ''" [note]="platform.say('HOURS_NOTE')">
        @for (day of days(); track day.title) {
          <app-link-row [title]="day.title" (pressed)="open.set($index)">
            <span class="figures">{{ day.text }}</span>
          </app-link-row>
        }
      </app-settings-group>
      <form class="flex flex-col gap-2" (submit)="$event.preventDefault(); send()">
        <app-busy-button [busy]="isSending()" [disabled]="!isDirty()">
          {{ platform.say('SEND_TO_PLATFORM') }}
        </app-busy-button>
        <p class="text-muted text-center text-sm">
          {{ platform.say(isDirty() ? 'HOURS_DIRTY' : 'HOURS_CLEAN') }}
        </p>
      </form>
    </app-settings-page>

    @if (open() !== null) {
      <app-working-day
        [title]="days()[open()!].title"
        [day]="week()[open()!]"
        (confirmed)="confirm([open()!], $event)"
        (confirmedForAll)="confirm(everyDay, $event)"
        (closed)="open.set(null)"
      />
    }
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class WorkingHoursComponent {
  protected readonly platform = inject(PlatformSettings);
  private readonly requests = inject(StoreRequests);
  private readonly orders = inject(OnlineOrdersService);

  /** Of the branch, in the list of the branches. */
  readonly id = input.required<string>();
  readonly leave = input.required<() => void>();

  /**
   * Null when no entered branch has this id; `send` then does nothing.
   */
  protected readonly branch = computed(
    () => this.platform.entered().find(({ id }) => id === this.id()) ?? null,
  );
  /**
   * The places 0 to 6, for a day that is confirmed for the whole week.
   */
  protected readonly everyDay = WEEK_DAYS.map((_, place) => place);
  /** The days that the person has settled. The others are as the platform tells them, also when it tells them late. */
  private readonly settled = signal<ReadonlyMap<number, WorkingDay>>(new Map());
  /**
   * `readWeek` builds new objects each time. The comparison by content keeps the earlier array,
   * and with it the day objects that an open window holds, so its draft isn't reset.
   */
  protected readonly week = computed<readonly WorkingDay[]>(
    () => {
      // Without live data, or without hours in it, every day is shown as open from 10:00 to 23:00.
      const told = readWeek(this.branch()?.live?.rest.raw ?? {}) ?? usualWeek();
      return told.map((day, place) => this.settled().get(place) ?? day);
    },
    // The platform tells the same every few seconds, while somebody sets the hours of a day.
    { equal: sameRecord },
  );
  protected readonly days = computed(() =>
    this.week().map(({ isOpen, from, to }, place) => ({
      title: this.platform.say(`DAY_${WEEK_DAYS[place]}`),
      text: isOpen ? `${clock(from)}–${clock(to)}` : this.platform.say('DAY_CLOSED'),
    })),
  );

  /**
   * The place of the day whose window is open. Monday is 0, so this has to be compared with null
   * and not tested for truth.
   */
  protected readonly open = signal<number | null>(null);
  protected readonly isDirty = signal(false);
  protected readonly isSending = signal(false);

  protected confirm(places: readonly number[], day: WorkingDay): void {
    // Later entries replace earlier ones, so confirming a day again overrides what was settled for
    // it. All given places share the one day object.
    this.settled.update((all) => new Map([...all, ...places.map((place) => [place, day] as const)]));
    this.isDirty.set(true);
  }

  protected async send(): Promise<void> {
    const branch = this.branch();
    // The check of `isSending` keeps a second submit from starting another request while one is
    // under way.
    if (!branch || !this.isDirty() || this.isSending()) return;
    // Held on to as it was sent, since days can still be confirmed during the wait.
    const week = this.week();
    this.isSending.set(true);
    const isSent = await this.requests.sendHours(branch.code, branch.name, week);
    this.isSending.set(false);
    // After a failure the settled days and the dirty mark stay, so the same week can be sent
    // again.
    if (!isSent) return;
    // The platform may go on telling the old ones for a while.
    this.settled.update((all) => new Map([...week.entries(), ...all]));
    // Compares objects, not contents. Sent days were just settled as the very same objects, while
    // one confirmed during the wait took precedence. If Tuesday was changed to other hours
    // meanwhile, it differs from the sent one and the page stays dirty.
    this.isDirty.set(this.week().some((day, place) => day !== week[place]));
    this.orders.refresh();
  }
}
