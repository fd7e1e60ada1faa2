/*
 * Fills the screen with the camera's picture and looks for a QR code frame by frame. After the
 * first render it joins the stack of windows, takes the focus and starts the scan, which ends with
 * a text, with the key of a failure, or silently once the component is destroyed. An abort signal
 * ties this together: destruction fires it, which stops the camera and ends the loop. The
 * component only emits its outcome and leaves its removal to whoever opened it.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  inject,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { CloseButtonComponent } from '../widgets/close-button.component';
import { pushWindow, removeWindow } from '../window/window-stack';
import { makeQrReader } from './qr-reader';

/**
 * Gives a key, not words: the template translates the title and the status, while a failure goes
 * out as its key.
 */
const text = (key: string): string => `QR_SCANNER_OVERLAY.${key}`;

/** The camera's picture all over the screen, until it shows a QR code. */
@Component({
  selector: 'app-qr-scanner-overlay',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CloseButtonComponent, TranslatePipe],
  template: `
    <section #whole class="scanner" role="dialog" aria-modal="true" [attr.aria-label]="title | translate">
      <header>
        <div>
          <h2>{{ title | translate }}</h2>
          <p role="status">{{ status() | translate }}</p>
        </div>
        <app-close-button (closed)="closed.emit()" />
      </header>
      <div class="picture">
        <video #video muted playsinline></video>
        <div class="finder" aria-hidden="true"></div>
      </div>
      <footer>
        <button #cancel type="button" class="btn btn-large" (click)="closed.emit()">
          {{ 'COMMON.CANCEL' | translate }}
        </button>
      </footer>
    </section>
  `,
  styleUrl: './qr-scanner-overlay.component.css',
})
export class QrScannerOverlayComponent {
  private readonly whole = viewChild.required<ElementRef<HTMLElement>>('whole');
  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');
  private readonly cancel = viewChild.required<ElementRef<HTMLButtonElement>>('cancel');

  /** What the code says, or why there is no picture: a key. */
  readonly confirmed = output<{ text: string } | { failure: string }>();
  readonly closed = output<void>();

  protected readonly title = text('TITLE');
  protected readonly status = signal(text('PREPARING'));

  private readonly end = new AbortController();

  constructor() {
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      const entry = { element: this.whole().nativeElement, dismiss: () => this.closed.emit() };
      pushWindow(entry);
      this.cancel().nativeElement.focus({ preventScroll: true });
      // Registered only after the push, so that a component destroyed before its first render has
      // no entry to remove. The stack gets back the same object that was pushed.
      destroyed.onDestroy(() => {
        this.end.abort();
        removeWindow(entry);
      });
      void this.scan().catch((error: unknown) => {
        console.error('The camera cannot be used:', error);
        this.confirmed.emit({ failure: text('CAMERA_FAILED') });
      });
    });
  }

  private async scan(): Promise<void> {
    const video = this.video().nativeElement;
    const { signal } = this.end;
    // Loading starts before the camera is asked for, so that the two waits overlap.
    const reader = makeQrReader();
    // Handles a failed load at once; otherwise the rejection would count as unhandled while people
    // still decide about the camera.
    const isReady = reader.then(
      () => true,
      () => false,
    );
    const camera = await openCamera();
    if (typeof camera === 'string') return this.confirmed.emit({ failure: camera });
    const stop = () => camera.getTracks().forEach((track) => track.stop());
    // Whoever has left meanwhile sees no light at the camera.
    if (signal.aborted) return stop();
    // A listener added after the signal has fired is never called, so the check has to come first.
    signal.addEventListener('abort', stop);
    video.srcObject = camera;
    const isShown = await video.play().then(
      () => true,
      () => false,
    );
    // Comes before the look at isShown: leaving can make play fail, and then there is nobody left
    // to tell.
    if (signal.aborted) return;
    if (!isShown) return this.confirmed.emit({ failure: text('VIDEO_FAILED') });
    if (!(await isReady)) return this.confirmed.emit({ failure: text('NOT_SUPPORTED') });
    this.status.set(text('PLACE_IN_FRAME'));
    const read = await reader;
    while (!signal.aborted) {
      // Each round waits for a frame and for its own reading, so slow readings don't pile up.
      await new Promise(requestAnimationFrame);
      // A frame that can't be read is followed by another.
      const found = video.readyState < 2 ? null : await read(video).catch(() => null);
      if (found && !signal.aborted) return this.confirmed.emit({ text: found });
    }
  }
}

/** The one at the back where there are two. A text says why there is none. */
async function openCamera(): Promise<MediaStream | string> {
  try {
    // A bare facingMode is a wish, not a condition: a device with only a front camera still gives
    // that one.
    return await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } });
  } catch (error) {
    const isRefused = error instanceof DOMException && error.name === 'NotAllowedError';
    return text(isRefused ? 'PERMISSION_DENIED' : 'CAMERA_FAILED');
  }
}
