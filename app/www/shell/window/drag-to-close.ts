/** Beyond this way down, or with a flick, a sheet lets go. */
const FAR = 96;
const FLICK_PX_PER_MS = 0.5;

/** A sheet follows the finger that pulls at its handle or its header, and closes when it was pulled down far enough. */
export function dragToClose(frame: HTMLElement, dismiss: () => void): void {
  let start: PointerEvent | null = null;
  let last: PointerEvent | null = null;
  let speed = 0;

  frame.addEventListener('pointerdown', (event) => {
    const target = event.target as Element;
    const isGrip = target.closest('.window-handle, .window-sheet .window-header');
    if (!isGrip || target.closest('button, a, input, textarea, select')) return;
    start = last = event;
    speed = 0;
    frame.setPointerCapture(event.pointerId);
  });

  frame.addEventListener('pointermove', (event) => {
    if (!start || !last) return;
    speed = (event.clientY - last.clientY) / Math.max(1, event.timeStamp - last.timeStamp);
    last = event;
    frame.classList.add('window-dragged');
    frame.style.translate = `0 ${Math.max(0, event.clientY - start.clientY)}px`;
  });

  const release = (event: PointerEvent) => {
    if (!start) return;
    const way = event.clientY - start.clientY;
    start = null;
    frame.classList.remove('window-dragged');
    const letsGo = event.type === 'pointerup' && (way > FAR || (way > 0 && speed > FLICK_PX_PER_MS));
    if (letsGo) dismiss();
    // The owner may keep the window, or ask first; it slides back then.
    setTimeout(() => {
      if (!frame.closest('.window-leaving')) frame.style.translate = '';
    }, 50);
  };
  frame.addEventListener('pointerup', release);
  frame.addEventListener('pointercancel', release);
}
