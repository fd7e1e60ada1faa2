import { Signal, computed } from '@angular/core';
import { getCurrentLocale } from '../../core/languages/current-locale';
import { runningTime } from '../../core/time/running-time';

interface ClockFace {
  time: string;
  /** "PM", where the language counts to twelve. */
  period: string;
  date: string;
}

/** A running clock in the language of the interface; it stops with what created it. */
export function runningClock(): Signal<ClockFace> {
  const now = runningTime(15_000);
  return computed(() => clockFace(new Date(now()), getCurrentLocale()));
}

function clockFace(now: Date, locale: string): ClockFace {
  const parts = new Intl.DateTimeFormat(locale, { hour: '2-digit', minute: '2-digit' }).formatToParts(now);
  const period = parts.find((part) => part.type === 'dayPeriod')?.value ?? '';
  const figures = parts.filter((part) => part.type !== 'dayPeriod').map((part) => part.value);
  const date = new Intl.DateTimeFormat(locale, { weekday: 'long', day: 'numeric', month: 'long' });
  return { time: figures.join('').trim(), period, date: date.format(now) };
}
