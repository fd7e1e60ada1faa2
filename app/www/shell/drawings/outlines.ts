/** Outlines that most drawings are made of, as SVG path texts. */

export function circle(x: number, y: number, radius: number): string {
  const arc = `a${radius} ${radius} 0 0 1`;
  return `M${x - radius} ${y}${arc} ${2 * radius} 0${arc} ${-2 * radius} 0z`;
}

export function box(x: number, y: number, width: number, height: number, corner = 1): string {
  const arc = `a${corner} ${corner} 0 0 1`;
  const [across, down] = [width - 2 * corner, height - 2 * corner];
  return (
    `M${x + corner} ${y}h${across}${arc} ${corner} ${corner}v${down}${arc} ${-corner} ${corner}` +
    `h${-across}${arc} ${-corner} ${-corner}v${-down}${arc} ${corner} ${-corner}z`
  );
}

/** A stroke of almost no length: with round ends it shows as a disc of the stroke's width. */
export function dot(x: number, y: number): string {
  return `M${x} ${y}h.01`;
}
