/**
 * Any colour that the browser understands as "#rrggbb", painted over `ground`, which is also what remains of a
 * colour that it does not understand.
 */
export function toHexColor(color: string, ground = '#000000'): string | null {
  if (!color.trim()) return null;
  const context = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  if (!context) return null;
  context.fillStyle = ground;
  context.fillRect(0, 0, 1, 1);
  context.fillStyle = color.trim();
  context.fillRect(0, 0, 1, 1);
  const [red, green, blue] = context.getImageData(0, 0, 1, 1).data;
  return `#${[red, green, blue].map((part) => part.toString(16).padStart(2, '0')).join('')}`;
}
