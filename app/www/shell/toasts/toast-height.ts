import { toastState } from 'ngx-sonner';

/**
 * Keeps the places of the stacked toasts right while a custom toast changes its height; the toast facility
 * measures each toast only once. `changed` hears of every height. Gives back what ends it.
 */
export function syncToastHeight(toastId: string, element: HTMLElement, changed?: () => void): () => void {
  if (typeof ResizeObserver === 'undefined') return () => undefined;
  const observer = new ResizeObserver(() => {
    changed?.();
    const height = element.offsetHeight;
    const known = toastState.heights().find((each) => each.toastId === toastId);
    if (!height || !known || known.height === height) return;
    toastState.removeHeight(toastId);
    toastState.addHeight({ toastId, height });
    element.closest<HTMLElement>('[data-sonner-toast]')?.style.setProperty('--initial-height', `${height}px`);
  });
  observer.observe(element);
  return () => observer.disconnect();
}
