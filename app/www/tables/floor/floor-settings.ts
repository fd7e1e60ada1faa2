import { recordOf } from '../../core/records/server-record';
import { readFlag } from '../../core/settings/setting-values';

export type FloorViewMode = 'grid' | 'floor';

/** What the business has decided about its plans. */
export interface FloorPlanSettings {
  enabled: boolean;
  /** "auto" shows the plan wherever its tables can be hit. */
  default_view: FloorViewMode | 'auto';
  /** What a table says beside its name. */
  show: { total: boolean; duration: boolean; guests: boolean; waiter: boolean };
  /** After so many minutes an open table stands out, and then more so. */
  duration_warn_min: number;
  duration_alert_min: number;
  /** The room is pulled apart until it fills the screen. */
  fill_screen: boolean;
}

export const DEFAULT_FLOOR_VIEW_PREFS: FloorPlanSettings = {
  enabled: true,
  default_view: 'auto',
  show: { total: true, duration: true, guests: true, waiter: false },
  duration_warn_min: 60,
  duration_alert_min: 120,
  fill_screen: true,
};

export function readFloorPlanSettings(value: unknown): FloorPlanSettings {
  const stored = recordOf(value) ?? {};
  const show = recordOf(stored['show']) ?? {};
  const usual = DEFAULT_FLOOR_VIEW_PREFS;
  const shows = (what: keyof FloorPlanSettings['show']) => readFlag(show[what], usual.show[what]);
  return {
    enabled: stored['enabled'] !== false,
    default_view: readViewMode(stored['default_view']) ?? 'auto',
    show: {
      total: shows('total'),
      duration: shows('duration'),
      guests: shows('guests'),
      waiter: shows('waiter'),
    },
    duration_warn_min: minutesOf(stored['duration_warn_min'], usual.duration_warn_min),
    duration_alert_min: minutesOf(stored['duration_alert_min'], usual.duration_alert_min),
    fill_screen: stored['fill_screen'] !== false,
  };
}

export const readViewMode = (value: unknown): FloorViewMode | null =>
  value === 'grid' || value === 'floor' ? value : null;

function minutesOf(value: unknown, otherwise: number): number {
  const minutes = Number(value);
  return Number.isFinite(minutes) && minutes > 0 ? minutes : otherwise;
}
