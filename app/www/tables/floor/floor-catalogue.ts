interface Size {
  w: number;
  h: number;
}

interface ShapeInfo extends Size {
  /** The key of its name. */
  label: string;
  seats: number;
  /** It stays as wide as it is high. */
  isSquare: boolean;
  /** The key that adds one in the editor. */
  shortcut: string;
}

interface ObjectInfo extends Size {
  label: string;
  /** What it says until somebody writes something else. */
  text?: string;
}

export type TableShape = 'square' | 'rect' | 'round' | 'oval' | 'booth' | 'stool';

/** The tables that a plan can have, with the size of a new one. */
export const TABLE_SHAPES: Readonly<Record<TableShape, ShapeInfo>> = {
  square: { label: 'FLOOR_PLAN.SHAPES.SQUARE', w: 80, h: 80, seats: 2, isSquare: true, shortcut: 'k' },
  rect: { label: 'FLOOR_PLAN.SHAPES.RECT', w: 160, h: 90, seats: 6, isSquare: false, shortcut: 'd' },
  round: { label: 'FLOOR_PLAN.SHAPES.ROUND', w: 90, h: 90, seats: 4, isSquare: true, shortcut: 'y' },
  oval: { label: 'FLOOR_PLAN.SHAPES.OVAL', w: 180, h: 100, seats: 6, isSquare: false, shortcut: 'o' },
  booth: { label: 'FLOOR_PLAN.SHAPES.BOOTH', w: 160, h: 100, seats: 4, isSquare: false, shortcut: 'l' },
  stool: { label: 'FLOOR_PLAN.SHAPES.STOOL', w: 45, h: 45, seats: 1, isSquare: true, shortcut: 't' },
};

export type FloorObjectType =
  'wall' | 'bar' | 'door' | 'window' | 'column' | 'plant' | 'kitchen' | 'wc' | 'stairs' | 'zone' | 'text';

/** Whatever else stands in a room. */
export const FLOOR_OBJECTS: Readonly<Record<FloorObjectType, ObjectInfo>> = {
  wall: { label: 'FLOOR_PLAN.OBJECTS.WALL', w: 300, h: 12 },
  bar: { label: 'FLOOR_PLAN.OBJECTS.BAR', w: 300, h: 60 },
  door: { label: 'FLOOR_PLAN.OBJECTS.DOOR', w: 90, h: 12 },
  window: { label: 'FLOOR_PLAN.OBJECTS.WINDOW', w: 150, h: 12 },
  column: { label: 'FLOOR_PLAN.OBJECTS.COLUMN', w: 40, h: 40 },
  plant: { label: 'FLOOR_PLAN.OBJECTS.PLANT', w: 40, h: 40 },
  kitchen: { label: 'FLOOR_PLAN.OBJECTS.KITCHEN', w: 200, h: 150 },
  wc: { label: 'FLOOR_PLAN.OBJECTS.WC', w: 90, h: 90 },
  stairs: { label: 'FLOOR_PLAN.OBJECTS.STAIRS', w: 100, h: 200 },
  zone: { label: 'FLOOR_PLAN.OBJECTS.ZONE', w: 400, h: 300, text: 'Teras' },
  text: { label: 'FLOOR_PLAN.OBJECTS.TEXT', w: 160, h: 40, text: 'Giriş' },
};

/** Plans may hold shapes and objects of later versions: they are drawn as boxes, and saved as they came. */
export const isTableShape = (shape: string): shape is TableShape => Object.hasOwn(TABLE_SHAPES, shape);
export const isObjectType = (type: string): type is FloorObjectType => Object.hasOwn(FLOOR_OBJECTS, type);
