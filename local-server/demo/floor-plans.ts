/*
 * Turns drawings into floor plans, kept by room id. `floorPlans` uses the drawings made by hand,
 * found by the room's name, and leaves out a room that has none; `largeFloorPlans` works out a
 * grid for every room it gets. Both hand the drawing to `planOf`, which joins it by table name to
 * the desks that the room really has.
 */
import { idOf } from '../ids.ts';
import type { Fields, Saloon } from '../records.ts';

type Shape = 'square' | 'rect' | 'round' | 'oval' | 'booth' | 'stool';

/** The tables by name with their shape and upper left corner, and what else stands in the room. */
interface Drawing {
  width: number;
  height: number;
  /**
   * The key has to equal the desk's name letter by letter. Width, height and seats are not given
   * here, as they follow from the shape.
   */
  tables: Record<string, [shape: Shape, x: number, y: number, rot?: number]>;
  /**
   * What stands in `more` is laid over the defaults last, so it can set `rot`, `color` or `text`.
   */
  objects: [type: string, x: number, y: number, w: number, h: number, more?: Fields][];
}

const shapes: Record<Shape, { w: number; h: number; seats: number }> = {
  square: { w: 100, h: 100, seats: 4 },
  rect: { w: 180, h: 100, seats: 6 },
  round: { w: 112, h: 112, seats: 4 },
  oval: { w: 230, h: 120, seats: 8 },
  booth: { w: 170, h: 130, seats: 4 },
  stool: { w: 60, h: 60, seats: 1 },
};

/**
 * The keys are names of rooms. A turned piece is noted with the corner it has before turning: the
 * window of Teras, 150 by 12 at 1119, 210, has its centre at 1194, 216, and turned by 90 about it
 * covers x 1188 to 1200, just the right wall.
 */
const drawings: Record<string, Drawing> = {
  Salon: {
    width: 1200,
    height: 800,
    tables: {
      'Masa 1': ['square', 70, 80],
      'Masa 2': ['square', 70, 270],
      'Masa 3': ['square', 70, 460],
      'Masa 4': ['round', 275, 75],
      'Masa 5': ['round', 275, 265],
      'Masa 6': ['round', 275, 455],
      'Masa 7': ['rect', 490, 80],
      'Masa 8': ['rect', 490, 270],
      'Masa 9': ['oval', 465, 455],
      'Masa 10': ['booth', 745, 50],
      'Bar 1': ['stool', 850, 360],
      'Bar 2': ['stool', 850, 500],
    },
    objects: [
      ...walls(1200, 800),
      ['window', 51, 0, 150, 12],
      ['window', 256, 0, 150, 12],
      ['window', 505, 0, 150, 12],
      ['door', 555, 788, 90, 12],
      ['text', 660, 715, 120, 40, { text: 'Giriş' }],
      ['kitchen', 975, 12, 213, 200],
      ['bar', 935, 300, 76, 330],
      ['wc', 1088, 688, 100, 100],
      ['plant', 30, 715, 54, 54],
      ['plant', 425, 715, 54, 54],
      ['column', 430, 215, 34, 34],
      ['column', 720, 400, 34, 34],
    ],
  },
  Bahçe: {
    width: 1200,
    height: 800,
    tables: {
      'Bahçe 1': ['round', 90, 110],
      'Bahçe 2': ['round', 320, 110],
      'Bahçe 3': ['round', 550, 110],
      'Bahçe 4': ['rect', 120, 345, 345],
      'Bahçe 5': ['rect', 440, 345, 15],
      'Bahçe 6': ['square', 885, 130],
      'Bahçe 7': ['square', 885, 330],
      'Bahçe 8': ['oval', 820, 580],
    },
    objects: [
      ['zone', 770, 40, 390, 460, { text: 'Çardak', color: 'brown' }],
      ['zone', 40, 40, 690, 460, { text: 'Çimen', color: 'green' }],
      ['wall', 0, 788, 540, 12],
      ['wall', 660, 788, 540, 12],
      ['door', 555, 788, 90, 12],
      ...[60, 190, 320, 450].map((x): Drawing['objects'][number] => ['plant', x, 690, 60, 60]),
      ['bar', 120, 560, 320, 64],
      ['stairs', 1090, 560, 80, 180],
    ],
  },
  Teras: {
    width: 1200,
    height: 800,
    tables: {
      'Teras 1': ['rect', 110, 150],
      'Teras 2': ['rect', 420, 150],
      'Teras 3': ['rect', 730, 150],
      'Teras 4': ['round', 160, 420],
      'Teras 5': ['round', 470, 420],
      'Teras 6': ['oval', 720, 415],
    },
    objects: [
      ['zone', 30, 40, 990, 280, { text: 'Deniz tarafı' }],
      ['wall', 1188, 0, 12, 660],
      ['window', 1119, 210, 150, 12, { rot: 90 }],
      ['door', 1149, 520, 90, 12, { rot: 270 }],
      ['bar', 700, 600, 320, 60],
      ...[40, 190, 340].map((x): Drawing['objects'][number] => ['plant', x, 600, 60, 60]),
    ],
  },
};

/** The plans of the rooms that somebody has drawn. */
export const floorPlans = (saloons: Saloon[]): Map<string, Fields> =>
  new Map(
    saloons.flatMap((room) => (drawings[room.name] ? [[room._id, planOf(room, drawings[room.name]!)]] : [])),
  );

/** A floor of many tables, all of one kind, between its walls, the bar and some plants. */
export const largeFloorPlans = (saloons: Saloon[]): Map<string, Fields> =>
  new Map(
    saloons.map((room) => {
      // Eight tables to a row, every third one round, beginning with the first. Index 10 is a
      // square at 390, 215. Five rows, or 40 tables, fit above the lower wall at 888; a sixth
      // would start at 875.
      const tables = room.desks.map(({ name }, i): [string, [Shape, number, number]] => [
        name,
        [i % 3 ? 'square' : 'round', 60 + 165 * (i % 8), 50 + 165 * Math.floor(i / 8)],
      ]);
      // The last plant ends at 285, above the bar that begins at 320. The return type is spelled
      // out because TypeScript would otherwise infer a plain array instead of the tuple.
      const plants = [0, 1, 2, 3].map((i): Drawing['objects'][number] => [
        'plant',
        1530,
        60 + 60 * i,
        45,
        45,
      ]);
      const objects: Drawing['objects'] = [...walls(1600, 900), ['bar', 1450, 320, 80, 420], ...plants];
      return [
        room._id,
        planOf(room, { width: 1600, height: 900, tables: Object.fromEntries(tables), objects }),
      ];
    }),
  );

/**
 * The strips lie inside the outline, 12 thick: in a room of 1200 by 800 the lower one starts at
 * 788, which is where the doors drawn into it start too.
 */
function walls(width: number, height: number): Drawing['objects'] {
  return [
    ['wall', 0, 0, width, 12],
    ['wall', 0, height - 12, width, 12],
    ['wall', 0, 0, 12, height],
    ['wall', width - 12, 0, 12, height],
  ];
}

/**
 * Desks that the drawing does not name are left out, and so are drawn tables without a desk.
 */
function planOf({ _id: room_id, desks }: Saloon, { width, height, tables, objects }: Drawing): Fields {
  const element = { rot: 0, color: null };
  return {
    _id: idOf('plan', room_id),
    room_id,
    version: 1,
    width,
    height,
    grid: 10,
    tables: desks
      .filter(({ name }) => tables[name])
      .map(({ _id, name }) => {
        // The filter above has made sure of the entry. Bahçe 4 comes out as 180 by 100 with 6
        // seats, turned by 345; `rot` is set after the defaults, or their 0 would win.
        const [shape, x, y, rot = 0] = tables[name]!;
        const at = { id: `t-${_id}`, desk_id: _id, shape, x, y };
        return { ...element, ...at, ...shapes[shape], rot, chairs: shape !== 'stool', label: null };
      }),
    objects: objects.map(([type, x, y, w, h, more], i) => ({
      ...element,
      id: `o-${room_id}-${i}`,
      type,
      x,
      y,
      w,
      h,
      text: null,
      ...more,
    })),
  };
}
