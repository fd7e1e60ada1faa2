const columns = 48;

/**
 * Shows what a receipt printer makes of these bytes, as text: one row of paper a line, between two edges, with
 * the size and weight of its letters beside it. Letters of any size take one place here, so that a text can be
 * found as it was written; where a row is full is reckoned with their real width.
 */
export function readPaper(bytes: Uint8Array): string {
  const printer = new PrintHead();
  for (let at = 0; at < bytes.length;) at += printer.take(bytes.subarray(at));
  printer.end();
  return printer.paper.join('\n') + '\n';
}

interface Letter {
  text: string;
  width: number;
  style: string;
}

class PrintHead {
  readonly paper: string[] = [];
  private row: Letter[] = [];
  private codePage = 0;
  private side: 'left' | 'centre' | 'right' = 'left';
  private bold = false;
  private width = 1;
  private height = 1;

  /** Carries out the first command or letter and answers how many bytes it took. */
  take(bytes: Uint8Array): number {
    const [first, second, value = 0] = bytes;
    const name = String.fromCharCode(second ?? 0);
    switch (first) {
      case 10:
        this.feed();
        return 1;
      case 27:
        return this.escape(name, value, bytes);
      case 28:
        if (name !== '.') this.unknown('FS', name);
        return 2;
      case 29:
        return this.group(name, value);
      default:
        if (first < 32) this.note(`unknown control byte ${first}`);
        else this.letter(first);
        return 1;
    }
  }

  end(): void {
    if (this.row.length === 0) return;
    this.feed();
    this.note('the last row waits for a line feed');
  }

  private escape(name: string, value: number, bytes: Uint8Array): number {
    switch (name) {
      case '@':
        this.row = [];
        this.codePage = 0;
        this.side = 'left';
        this.bold = false;
        this.width = this.height = 1;
        return 2;
      case 't':
        this.codePage = value;
        return 3;
      case 'a':
        // Printers heed this only at the start of a row.
        if (this.row.length > 0) this.note('alignment changed within a row: ignored');
        else this.side = (['left', 'centre', 'right'] as const)[value] ?? 'left';
        return 3;
      case 'E':
        this.bold = (value & 1) === 1;
        return 3;
      case 'd':
        for (let lines = Math.max(value, this.row.length ? 1 : 0); lines > 0; lines--) this.feed();
        return 3;
      case 'p':
        this.note(`the drawer opens (pin ${value === 1 ? 5 : 2}, ${bytes[3] * 2} ms)`);
        return 5;
      default:
        this.unknown('ESC', name);
        return 2;
    }
  }

  private group(name: string, value: number): number {
    switch (name) {
      case '!':
        this.width = ((value >> 4) & 7) + 1;
        this.height = (value & 7) + 1;
        return 3;
      case 'V':
        if (this.row.length > 0) this.feed();
        this.paper.push('✂' + '╌'.repeat(columns + 1));
        return value >= 65 ? 4 : 3;
      default:
        this.unknown('GS', name);
        return 2;
    }
  }

  private letter(byte: number): void {
    const used = this.row.reduce((sum, letter) => sum + letter.width, 0);
    if (used + this.width > columns) this.feed();
    this.row.push({ text: decode(byte, this.codePage), width: this.width, style: this.style() });
  }

  private style(): string {
    const sizes: Record<string, string> = {
      '1×1': '',
      '1×2': 'tall',
      '2×2': 'double',
      '3×3': 'triple',
      '4×4': 'quadruple',
    };
    const size = `${this.width}×${this.height}`;
    return [sizes[size] ?? size, this.bold ? 'bold' : ''].filter(Boolean).join(' ');
  }

  private feed(): void {
    const text = this.row.map((letter) => letter.text).join('');
    const free = Math.max(0, columns - text.length);
    const before = { left: 0, centre: Math.floor(free / 2), right: free }[this.side];
    const row = (' '.repeat(before) + text).padEnd(columns);
    this.paper.push(`│${row}│ ${this.styles()}`.trimEnd());
    this.row = [];
  }

  /** The one style of the row, or each text that stands out from it. */
  private styles(): string {
    const runs: { text: string; style: string }[] = [];
    for (const { text, style } of this.row) {
      if (runs.at(-1)?.style === style) runs.at(-1)!.text += text;
      else runs.push({ text, style });
    }
    const seen = runs.filter((run) => run.text.trim());
    if (seen.every((run) => run.style === seen[0].style)) return seen[0]?.style ?? '';
    return seen
      .filter((run) => run.style)
      .map((run) => `${run.style} "${run.text.trim()}"`)
      .join(', ');
  }

  private unknown(family: string, name: string): void {
    this.note(`unknown command ${family} ${/[!-~]/.test(name) ? name : name.charCodeAt(0)}`);
  }

  private note(text: string): void {
    this.paper.push(`» ${text}`);
  }
}

// Page 19 is the western page with the euro sign (858), 28 the Turkish one. Others print as western Latin.
const page19 =
  'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤' +
  'ðÐÊËÈ€ÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00ad±‗¾¶§÷¸°¨·¹³²■\u00a0';
const turkish = new TextDecoder('windows-1254');
const western = new TextDecoder('windows-1252');

function decode(byte: number, codePage: number): string {
  if (byte < 128) return String.fromCharCode(byte);
  if (codePage === 19) return page19[byte - 128];
  return (codePage === 28 ? turkish : western).decode(Uint8Array.of(byte));
}
