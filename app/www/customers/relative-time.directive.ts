/*
 * Shows on its host how long ago a moment was, and goes on counting. The input becomes `moment`,
 * which with `now` gives `seconds`, and the text comes from those. The timer only sets `now`; that
 * changes `seconds`, which runs the effect again and arranges the next tick.
 */
import { Directive, computed, effect, input, linkedSignal } from '@angular/core';
import { formatAppDate } from '../core/formats/app-date';
import { getCurrentLocale } from '../core/languages/current-locale';
import { serverNow } from '../core/session/server-clock';
import { relativeTime } from './relative-time';

/** How long ago the given moment was, kept current; the tooltip has its date. */
@Directive({
  selector: '[appRelativeTime]',
  host: { '[textContent]': 'text()', '[attr.title]': 'date()' },
})
export class RelativeTimeDirective {
  readonly appRelativeTime = input.required<unknown>();

  private readonly moment = computed(() => {
    const value = this.appRelativeTime();
    const time = value ? new Date(value as string | number | Date).getTime() : NaN;
    return isNaN(time) ? null : time;
  });
  /**
   * A new moment takes a fresh reading of the clock: against the last tick's, up to a minute old,
   * it could lie in the future.
   */
  private readonly now = linkedSignal({ source: this.moment, computation: () => serverNow() });
  private readonly seconds = computed(() => ((this.moment() ?? 0) - this.now()) / 1000);

  protected readonly text = computed(() =>
    this.moment() === null ? '-' : relativeTime(this.seconds(), getCurrentLocale()),
  );
  protected readonly date = computed(() => {
    const moment = this.moment();
    return moment === null ? null : formatAppDate(moment, 'longDateTime');
  });

  constructor() {
    effect((onCleanup) => {
      if (this.moment() === null) return;
      const age = Math.abs(this.seconds());
      // At 59 seconds it looks again after 1 second, at 10 minutes after 15, at 2 hours after 60.
      const wait = age < 60 ? 1 : age < 3600 ? 15 : 60;
      const timer = setTimeout(() => this.now.set(serverNow()), wait * 1000);
      onCleanup(() => clearTimeout(timer));
    });
  }
}
