import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import encodeQR from 'qr';

/** A text for cameras to read, dark on white in every theme. It stays empty for a text that no code can hold. */
@Component({
  selector: 'app-qr-code',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (drawing(); as drawing) {
      <svg
        role="img"
        shape-rendering="crispEdges"
        [attr.viewBox]="'0 0 ' + drawing.size + ' ' + drawing.size"
        [attr.aria-label]="label() || text()"
      >
        <path fill="#000" [attr.d]="drawing.path" />
      </svg>
    }
  `,
  styles: `
    :host {
      display: block;
      aspect-ratio: 1;
      background: #fff;
    }
  `,
})
export class QrCodeComponent {
  readonly text = input.required<string>();
  readonly label = input('');

  protected readonly drawing = computed(() => qrDrawing(this.text()));
}

/** Null when there is too much text. The white edge belongs to the code: cameras look for it. */
export function qrDrawing(text: string): { size: number; path: string } | null {
  try {
    const rows = encodeQR(text, 'raw', { ecc: 'medium', border: 4 });
    const path = rows
      .flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : '')))
      .join('');
    return { size: rows.length, path };
  } catch (error) {
    console.warn('No QR code:', error);
    return null;
  }
}
