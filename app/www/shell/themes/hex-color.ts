/** Any colour the browser understands as "#rrggbb"; `otherwise` is what a colour it doesn't leaves. */
export function toHexColor(color: string, otherwise = '#000000'): string | null {
  if (!color.trim()) return null;
  const context = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  if (!context) return null;
  context.fillStyle = otherwise;
  context.fillStyle = color.trim();
  context.fillRect(0, 0, 1, 1);
  const [red, green, blue] = context.getImageData(0, 0, 1, 1).data;
  return `#${[red, green, blue].map((part) => part.toString(16).padStart(2, '0')).join('')}`;
}
