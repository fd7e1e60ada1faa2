/**
 * A drawing as a table of parts, from the ground up: later parts lie over earlier ones. `SceneComponent` paints
 * it in the colours of the theme and brings the parts in one after another.
 */
export interface Scene {
  /** A scene of another name comes in afresh; one that keeps its name only changes. */
  readonly name: string;
  readonly width: number;
  readonly height: number;
  readonly parts: readonly ScenePart[];
}

export interface ScenePart {
  /** Tells the parts of a scene apart, like the scene's own name. */
  readonly name: string;
  readonly enter?: 'draw' | 'rise' | 'drop' | 'pop' | 'unroll' | 'slide' | 'swing';
  /** When it comes in, in milliseconds after the scene is shown. */
  readonly at?: number;
  /** How it moves from then on. */
  readonly motion?: 'float' | 'sway' | 'glow' | 'steam' | 'press' | 'write' | 'twinkle' | 'wave' | 'roll-up';
  readonly shapes: readonly Shape[];
  /** A text centred on its place. */
  readonly label?: Label;
}

export type Shape = readonly [paint: Paint, outline: string];

export type Paint =
  | 'line'
  | 'faint'
  /** Paper, wall, furniture: the ground's colour, with and without an outline. */
  | 'surface'
  | 'paper'
  /** Windows and displays, with and without an outline. */
  | 'screen'
  | 'glass'
  /** What catches the eye. */
  | 'fill'
  | 'soft'
  | 'dark'
  /** Lines of text, too small to read. */
  | 'writing'
  | 'light'
  | 'secondary'
  | 'accent'
  | 'warning';

export interface Label {
  readonly text: string;
  readonly x: number;
  readonly y: number;
  readonly paint: 'ink' | 'on-fill' | 'on-dark';
  readonly size?: number;
}
