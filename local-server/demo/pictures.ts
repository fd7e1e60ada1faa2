/** The food, drawn from above on its plate, and the drinks from the side. */
const subjects = {
  // Coordinates start from the middle of the plate, and later shapes cover earlier ones. The
  // number sets the angle, the meat colour and the garnish: grill-3 is turned by 67 degrees, has
  // the first colour and an onion.
  grill: (n: number) => [
    plate,
    turned(
      n * 29 - 20,
      [-20, 14].map((y) => skewer(y, pick(n, ['#8a4b2f', '#a05a34', '#74402c']))).join(''),
      tomato(-34, 50),
      tomato(-6, 58),
      pepper(40, 52),
      n % 2 ? onion(34, -54) : parsley(40, -52),
    ),
  ],
  // Takes no number, so fish-3 differs from fish-0 only in the tablecloth.
  fish: () => [
    plate,
    turned(
      -12,
      path('M-78 0 Q-30 -38 34 -12 L72 -30 Q62 0 72 30 L34 12 Q-30 38 -78 0Z', '#8fa3ab'),
      line('M-44 -16 Q-36 0 -44 16 M-14 -14 L4 12 M6 -12 L22 9', '#5f747d', 4),
      circle(-58, -4, 4, '#2d3a40'),
      circle(-20, 48, 15, '#f2cf3c'),
      parsley(24, 44),
    ),
  ],
  // The toppings are scattered over 50 by 12, well inside the filling, so that they do not spill
  // onto the crust.
  flatbread: (n: number) => [
    plate,
    turned(
      n * 23 - 35,
      path('M-92 0 Q-46 -40 0 -40 T92 0 Q46 40 0 40 T-92 0Z', '#d79a4d'),
      path(
        'M-66 0 Q-34 -22 0 -22 T66 0 Q34 22 0 22 T-66 0Z',
        pick(n, ['#a8412f', '#f0cf6b', '#8f4a33', '#6f8f4c']),
      ),
      scattered(9, 50, 12, (x, y, i) => circle(x, y, 4, i % 2 ? '#f3e3b4' : '#5d8a46')),
    ),
  ],
  stew: (n: number) => [
    plate,
    circle(0, 0, 66, pick(n, ['#b5532f', '#c98a3c', '#7c8f49', '#a4452f'])),
    scattered(7, 38, 38, (x, y) => rect(x - 11, y - 8, 22, 16, 6, '#7a4429')),
    parsley(8, -6),
  ],
  // Draws its own bowl in place of the shared plate.
  soup: (n: number) => [
    circle(0, 0, 90, '#ffffff'),
    circle(0, 0, 74, pick(n, ['#e09a3e', '#c8632f', '#f4ead2', '#d4492f', '#f0d9a0'])),
    line('M-34 6 Q-14 -26 8 2 T42 -6', '#b43c25', 6),
    parsley(-18, 28),
  ],
  // The eight-digit colour ends in its opacity, which makes this swirl a faint shadow.
  meze: (n: number) => [
    circle(0, 0, 78, '#ffffff'),
    circle(0, 0, 62, pick(n, ['#f7f1e1', '#e3cb98', '#c5583a', '#a9b66a', '#8b5a44'])),
    line('M-36 4 Q-30 -34 4 -34 T36 4 Q30 28 4 24 T-12 4', '#00000018', 9),
    circle(4, 2, 9, '#c9a227'),
    parsley(24, 24),
  ],
  // Of the eleven pieces, four are tomatoes, four pale slices and three leaves; only the leaves
  // change colour with the number.
  salad: (n: number) => [
    circle(0, 0, 90, '#ffffff'),
    circle(0, 0, 76, '#7fa650'),
    scattered(11, 56, 56, (x, y, i) =>
      i % 3 === 0
        ? tomato(x, y)
        : i % 3 === 1
          ? circle(x, y, 13, '#c9dc9a')
          : path(`M${x - 16} ${y} q16 -18 32 0 q-16 18 -32 0Z`, pick(n, ['#5d8a46', '#8fb85c'])),
    ),
  ],
  // The handle comes first so that the pan covers its inner end.
  breakfast: (n: number) => [
    rect(70, -9, 70, 18, 9, '#4a423c'),
    circle(0, 0, 88, '#4a423c'),
    circle(0, 0, 78, pick(n, ['#c5492f', '#f4d88a', '#ece5d6'])),
    path('M-52 -8 q10 -40 48 -26 q44 -6 44 30 q4 40 -38 38 q-50 6 -54 -42Z', '#fffdf5'),
    circle(-16, -4, 16, '#f0a92e'),
    circle(22, 14, 15, '#f0a92e'),
  ],
  // Four pieces in a square, 6 apart both ways: the left ones end at -3 and the right ones begin
  // at 3.
  sweet: (n: number) => [
    plate,
    turned(
      n * 31,
      ...[-44, 3].flatMap((x) =>
        [-42, 3].map((y) => rect(x, y, 41, 39, 6, pick(n, ['#d28a34', '#e8b65a', '#f1e3c2', '#9c5a35']))),
      ),
      scattered(12, 36, 36, (x, y) => circle(x, y, 5, '#7d9c42')),
    ),
  ],
  tea: () => [
    ellipse(0, 74, 62, 13, '#ffffff'),
    path('M-30 -66 Q-34 -22 -20 4 Q-34 40 -22 70 H22 Q34 40 20 4 Q34 -22 30 -66Z', '#ffffff99'),
    path('M-28 -44 Q-30 -18 -17 4 Q-30 38 -20 66 H20 Q30 38 17 4 Q30 -18 28 -44Z', '#b3401c'),
  ],
  coffee: (n: number) => [
    circle(0, 0, 90, '#ffffff'),
    circle(0, 0, 74, '#efe7dc'),
    rect(48, -9, 34, 18, 9, '#ffffff'),
    circle(0, 0, 56, '#ffffff'),
    circle(0, 0, 47, pick(n, ['#4b2e20', '#8a5a3a', '#b98657'])),
    path('M0 26 Q-32 2 -16 -16 Q-4 -24 0 -10 Q4 -24 16 -16 Q32 2 0 26Z', n % 3 ? '#f0dfc6' : '#5d3a29'),
  ],
  // The straw ends at -40, where the opaque drink begins, and shows through the translucent glass
  // above it.
  glass: (n: number) => [
    line('M10 -96 L2 -40', '#d9573f', 6),
    path('M-36 -70 L-27 78 H27 L36 -70Z', '#ffffffa6'),
    path(
      'M-33 -40 L-26 74 H26 L33 -40Z',
      pick(n, ['#fbfbf6', '#5a2b1c', '#f5d55a', '#f0932f', '#b3263a', '#e8c9a0']),
    ),
    rect(-20, -34, 18, 18, 4, '#ffffff88'),
    rect(4, -20, 18, 18, 4, '#ffffff88'),
    circle(33, -66, 16, '#f2cf3c'),
  ],
  wine: (n: number) => [
    ellipse(0, 84, 34, 8, '#ffffffcc'),
    rect(-4, 12, 8, 70, 3, '#ffffffcc'),
    path('M-38 -84 Q-46 18 0 18 Q46 18 38 -84Z', '#ffffffa6'),
    path('M-40 -38 Q-38 12 0 12 Q38 12 40 -38Z', pick(n, ['#f7f7f2', '#7d1f35', '#f0dc8c', '#f0a596'])),
  ],
  // The foam is drawn last because it has to lie over the rim and the beer.
  beer: (n: number) => [
    path(
      'M44 -34 h18 q22 0 22 24 v26 q0 24 -22 24 h-18 v-16 h14 q10 0 10 -10 v-22 q0 -10 -10 -10 h-14Z',
      '#ffffffcc',
    ),
    rect(-46, -54, 92, 132, 12, '#ffffffa6'),
    rect(-38, -38, 76, 108, 8, pick(n, ['#e9a92c', '#f2c14a', '#b8681f'])),
    path('M-50 -40 q-8 -30 22 -30 q10 -22 34 -12 q24 -12 34 12 q22 4 10 30Z', '#fffdf7'),
  ],
  cocktail: (n: number) => [
    ellipse(0, 86, 36, 8, '#ffffffcc'),
    rect(-4, 8, 8, 76, 3, '#ffffffcc'),
    path('M-66 -66 H66 L0 18Z', '#ffffffa6'),
    path('M-48 -48 H48 L0 13Z', pick(n, ['#ec6a3c', '#b3263a', '#a9cf7d', '#f4e3a1', '#f2b45c'])),
    circle(48, -66, 17, '#f0932f'),
    circle(48, -66, 11, '#f7c173'),
  ],
};

export type Subject = keyof typeof subjects;

const tables = ['#f6ddd0', '#f3e6cb', '#e2ead3', '#dbe8e6', '#efe0ea', '#e9e4da'];

/** The picture "grill-3" as SVG: every number gives another plate of its kind. */
export function drawing(name: string): string | null {
  // A name without a dash leaves number undefined, which ends up as 0 below. A minus sign cannot
  // get through, since the split takes it away.
  const [subject, number] = name.split('-');
  // The cast only satisfies the compiler. A subject such as "soap" finds no entry, and the caller
  // gets null.
  const draw = subjects[subject as Subject];
  if (!draw) return null;
  const n = Number(number) || 0;
  // Painted from the bottom up: tablecloth, shadow, food. The shadow sits slightly to the lower
  // right and is about as large as the scaled plate, so just an edge of it shows.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-160 -120 320 240">
<rect x="-160" y="-120" width="320" height="240" fill="${pick(n, tables)}"/>
<ellipse cx="5" cy="9" rx="92" ry="90" fill="#0000000f"/>
<g transform="scale(.92)">${draw(n).join('')}</g>
</svg>`;
}

/**
 * Can stand below subjects because the drawing functions read it only when called, after the
 * module has loaded.
 */
const plate =
  circle(0, 0, 100, '#ffffff') + `<circle r="82" fill="none" stroke="#0000000d" stroke-width="3"/>`;

/**
 * Stick first, then four pieces of meat over it, then a translucent highlight along the top.
 */
function skewer(y: number, meat: string): string {
  const pieces = [-52, -26, 0, 26].map((x) => rect(x, y - 11, 24, 22, 8, meat)).join('');
  return rect(-76, y - 2, 152, 4, 2, '#c9b48c') + pieces + rect(-48, y - 6, 94, 3, 1.5, '#ffffff33');
}

function tomato(x: number, y: number): string {
  return circle(x, y, 13, '#cf4130') + circle(x, y, 8, '#e46a4f');
}

function pepper(x: number, y: number): string {
  return path(`M${x - 24} ${y} q20 -18 48 -4 q-20 18 -48 4Z`, '#5d8a46');
}

function onion(x: number, y: number): string {
  return [14, 9, 4]
    .map((r) => `<circle cx="${x}" cy="${y}" r="${r}" fill="none" stroke="#a8557c" stroke-width="3"/>`)
    .join('');
}

function parsley(x: number, y: number): string {
  return circle(x - 7, y, 7, '#5d8a46') + circle(x + 6, y - 3, 8, '#6f9f52') + circle(x, y + 7, 6, '#4f7a3b');
}

/** Points spread evenly over an ellipse, as the seeds of a sunflower lie. */
function scattered(
  count: number,
  rx: number,
  ry: number,
  draw: (x: number, y: number, i: number) => string,
): string {
  // The square root keeps the density even, as the area grows with the square of the distance. The
  // added half holds the first point off the centre and the last inside the rim. Steps of 2.4
  // radians, close to the golden angle, stop the points from lining up in spokes.
  return Array.from({ length: count }, (_, i) => {
    const far = Math.sqrt((i + 0.5) / count);
    return draw(Math.round(rx * far * Math.cos(i * 2.4)), Math.round(ry * far * Math.sin(i * 2.4)), i);
  }).join('');
}

/**
 * Starts over at the end of the list: 7 among three colours gives the second. The list must not be
 * empty and n has to be a whole number from 0 up.
 */
function pick<T>(n: number, all: T[]): T {
  return all[n % all.length] as T;
}

/**
 * Rotates around the origin, which is the middle of the plate, so the content stays on it at any
 * angle.
 */
function turned(degrees: number, ...content: string[]): string {
  return `<g transform="rotate(${degrees})">${content.join('')}</g>`;
}

function circle(x: number, y: number, r: number, fill: string): string {
  return `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}"/>`;
}

function ellipse(x: number, y: number, rx: number, ry: number, fill: string): string {
  return `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}"/>`;
}

/**
 * Here x and y are the top left corner, not the middle as in circle and ellipse.
 */
function rect(x: number, y: number, width: number, height: number, round: number, fill: string): string {
  return `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${round}" fill="${fill}"/>`;
}

function path(d: string, fill: string): string {
  return `<path d="${d}" fill="${fill}"/>`;
}

/**
 * For open strokes: without fill="none" SVG would fill the curve with black.
 */
function line(d: string, stroke: string, width: number): string {
  return `<path d="${d}" fill="none" stroke="${stroke}" stroke-width="${width}" stroke-linecap="round"/>`;
}
