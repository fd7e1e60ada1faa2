import { DestroyRef, Signal, computed, inject, signal } from '@angular/core';
import { getCurrentLocale } from '../../core/languages/current-locale';

interface ClockFace {
  time: string;
  /** "PM", where the language counts to twelve. */
  period: string;
  date: string;
}

/** A running clock in the language of the interface; it stops with what created it. */
export function runningClock(): Signal<ClockFace> {
  const now = signal(new Date());
  const timer = setInterval(() => now.set(new Date()), 15_000);
  inject(DestroyRef).onDestroy(() => clearInterval(timer));
  return computed(() => clockFace(now(), getCurrentLocale()));
}

function clockFace(now: Date, locale: string): ClockFace {
  const parts = new Intl.DateTimeFormat(locale, { hour: '2-digit', minute: '2-digit' }).formatToParts(now);
  const period = parts.find((part) => part.type === 'dayPeriod')?.value ?? '';
  const figures = parts.filter((part) => part.type !== 'dayPeriod').map((part) => part.value);
  const date = new Intl.DateTimeFormat(locale, { weekday: 'long', day: 'numeric', month: 'long' });
  return { time: figures.join('').trim(), period, date: date.format(now) };
}
