/** Less is a tap by an unsteady finger. */
const SLACK_PX = 12;

/**
 * Lets a finger pull an element aside, as far as the width of what stands behind its end; a short pull or the next touch
 * lets it slide back. The element needs `touch-action: pan-y`.
 */
export function swipeAside(front: HTMLElement, width: () => number): void {
  let at = 0;
  const slideTo = (place: number) => {
    at = Math.min(0, Math.max(-width(), place));
    front.style.translate = at ? `${at}px` : '';
  };

  front.addEventListener('pointerdown', ({ clientX: start, pointerId }) => {
    if (!width()) return;
    const from = at;
    const listening = new AbortController();
    const { signal } = listening;
    const pull = ({ clientX }: PointerEvent) => {
      if (Math.abs(clientX - start) < SLACK_PX && !front.hasPointerCapture(pointerId)) return;
      front.setPointerCapture(pointerId);
      front.style.transition = 'none';
      slideTo(from + clientX - start);
    };
    const release = () => {
      listening.abort();
      front.style.transition = '';
      slideTo(at < from ? -width() : 0);
      if (at) untilNextTouch(front.parentElement!, () => slideTo(0));
    };
    front.addEventListener('pointermove', pull, { signal });
    front.addEventListener('pointerup', release, { signal });
    front.addEventListener('pointercancel', release, { signal });
  });
}

/** A touch within means what stands behind the element, which must not slide under the finger. */
function untilNextTouch(within: HTMLElement, end: () => void): void {
  const listening = new AbortController();
  const touch = ({ target }: PointerEvent) => {
    if (within.contains(target as Node)) return;
    listening.abort();
    end();
  };
  document.addEventListener('pointerdown', touch, { capture: true, signal: listening.signal });
}
