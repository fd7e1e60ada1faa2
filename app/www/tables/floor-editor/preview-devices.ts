import { FloorSize } from '../floor/boxes';

/** Where a plan can be looked at: here, or as another device would show it. */
export type PreviewDevice = 'none' | 'pos' | 'tablet' | 'phone';

/** The place that the tables screen has for a plan there, in pixels. */
export const PREVIEW_DEVICE_FRAMES: Readonly<Record<PreviewDevice, FloorSize | null>> = {
  none: null,
  pos: { width: 1330, height: 630 },
  tablet: { width: 1000, height: 630 },
  phone: { width: 374, height: 700 },
};

/** The usual rooms. */
export const SCENE_PRESETS: readonly (FloorSize & { label: string })[] = [
  { label: 'FLOOR_PLAN.SCENE.DEFAULT', width: 1200, height: 800 },
  { label: 'FLOOR_PLAN.SCENE.WIDE', width: 1600, height: 900 },
  { label: 'FLOOR_PLAN.SCENE.SQUARE', width: 1000, height: 1000 },
  { label: 'FLOOR_PLAN.SCENE.TALL', width: 800, height: 1200 },
];
