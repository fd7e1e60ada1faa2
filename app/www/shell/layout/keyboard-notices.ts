import { nativePlugin } from '../../core/native/native-app';

interface KeyboardPlugin {
  addListener(event: string, listener: (notice?: { keyboardHeight?: unknown }) => void): unknown;
}

/** What shrinks a browser's visible part by less than this is its address bar. */
const LOWEST_KEYBOARD = 150;

/** Tells when the on-screen keyboard has come up, with its height in CSS pixels, and when it has gone. */
export function listenToKeyboard(shown: (height: number) => void, hidden: () => void): void {
  const keyboard = nativePlugin<KeyboardPlugin>('Keyboard');
  if (keyboard) {
    keyboard.addListener('keyboardDidShow', (notice) => shown(Number(notice?.keyboardHeight) || 0));
    keyboard.addListener('keyboardDidHide', hidden);
  } else if (window.visualViewport && window.matchMedia?.('(hover: none)').matches) {
    watchVisibleHeight(window.visualViewport, shown, hidden);
  }
}

/** Browsers say nothing about the keyboard, but show less of the page while it is up. */
function watchVisibleHeight(
  viewport: VisualViewport,
  shown: (height: number) => void,
  hidden: () => void,
): void {
  let resting = { width: viewport.width, height: viewport.height };
  let reported = 0;
  viewport.addEventListener('resize', () => {
    if (viewport.scale > 1.01) return; // Zoomed in by hand.
    const { width, height } = viewport;
    if (width !== resting.width || height > resting.height) resting = { width, height };
    const missing = Math.round(resting.height - height);
    const keyboard = missing >= LOWEST_KEYBOARD && isTyping() ? missing : 0;
    if (keyboard === reported) return;
    reported = keyboard;
    if (keyboard) shown(keyboard);
    else hidden();
  });
}

function isTyping(): boolean {
  return !!document.activeElement?.matches('input, textarea, [contenteditable]');
}
