import {
  ALIGN,
  BOLD_OFF,
  BOLD_ON,
  FEED_BEFORE_CUT,
  FULL_CUT,
  INITIALISE,
  SIZE,
  concatBytes,
} from './commands';
import { buildEscPosCodePageCommand, encodeEscPosText } from './encoding';

export interface LineStyle {
  align?: keyof typeof ALIGN;
  size?: keyof typeof SIZE;
  bold?: boolean;
}

/** A printout as it grows from the first line to the cut. Finish one before you begin another. */
export class Printout {
  private readonly parts: Uint8Array[];

  constructor(codePage?: number) {
    this.parts = [INITIALISE, buildEscPosCodePageCommand(codePage)];
  }

  /** Prints each text on a line of its own, then goes back to plain text at the left edge. */
  print(
    lines: string | readonly string[],
    { align = 'left', size = 'normal', bold = false }: LineStyle = {},
  ): void {
    const text = [lines].flat().map((line) => `${line}\n`);
    if (align !== 'left') this.parts.push(ALIGN[align]);
    if (bold) this.parts.push(BOLD_ON);
    if (size !== 'normal') this.parts.push(SIZE[size]);
    this.parts.push(encodeEscPosText(text.join('')));
    if (size !== 'normal') this.parts.push(SIZE.normal);
    if (bold) this.parts.push(BOLD_OFF);
    if (align !== 'left') this.parts.push(ALIGN.left);
  }

  /** Adds what has been encoded already. */
  add(bytes: Uint8Array): void {
    this.parts.push(bytes);
  }

  /** Feeds the last line past the knife and cuts. */
  cut(): Uint8Array {
    return concatBytes([...this.parts, FEED_BEFORE_CUT, FULL_CUT]);
  }
}
