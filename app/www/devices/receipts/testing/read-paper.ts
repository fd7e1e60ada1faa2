/**
 * What a printout looks like on paper, for the golden files: sizes and bold stand in the margin, wide letters
 * take the room that they take on the paper.
 */
export function readPaper(bytes: Uint8Array): string {
  const lines: string[] = [];
  // Mirrors the state of the printer: a style stays in force over line ends until a command
  // changes it.
  let style = { align: 0, bold: false, size: 0 };
  let page = 0;
  let text = '';

  // The style at the end of a line counts for the whole line, since the text is only laid out
  // here.
  const endLine = () => {
    // The high four bits hold the width less one, the low four the height less one: 0x12 is 2 wide
    // and 3 high.
    const wide = (style.size >> 4) + 1;
    const high = (style.size & 15) + 1;
    const shown = text.replace(/./g, (letter) => letter + ' '.repeat(wide - 1)).trimEnd();
    const room = Math.max(0, 48 - text.length * wide);
    // Alignment serves as an index: 0 left, 1 centre, 2 right.
    const before = [0, Math.floor(room / 2), room][style.align];
    const mark = `${style.bold ? 'b' : ''}${high > 1 ? `${wide}x${high}` : ''}`;
    lines.push(`${mark.padEnd(4)}|${' '.repeat(before)}${shown}`.trimEnd());
    text = '';
  };

  for (let at = 0; at < bytes.length; at++) {
    const [byte, command, value] = bytes.subarray(at, at + 3);
    if (byte === 27) {
      if (command === 64) style = { align: 0, bold: false, size: 0 };
      else if (command === 116) page = value;
      else if (command === 97) style.align = value;
      else if (command === 69) style.bold = value === 1;
      else if (command === 100) for (let i = 0; i < value; i++) endLine();
      else throw new Error(`Unknown command ESC ${command}`);
      // The loop itself steps over the first byte; a reset has one more byte, the other commands
      // have two.
      at += command === 64 ? 1 : 2;
    } else if (byte === 29) {
      if (command === 33) style.size = value;
      else if (command === 86) lines.push('-- cut --');
      else throw new Error(`Unknown command GS ${command}`);
      at += 2;
    } else if (byte === 28) at += 1;
    else if (byte === 10) endLine();
    else
      text +=
        page === 19 && byte === 213 ? '€' : page === 19 && byte === 156 ? '£' : String.fromCharCode(byte);
  }
  return lines.join('\n') + '\n';
}
