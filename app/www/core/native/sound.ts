let context: AudioContext | undefined;

/** Where this page's sounds are played. It may still be silent, see below. */
export function sound(): AudioContext {
  return (context ??= new AudioContext());
}

/**
 * WebKit lets sound begin only while somebody taps or types, and an order arrives when nobody does. So the first tap starts it,
 * and later ones do so again where the system has stopped it, such as for a call or a locked screen.
 */
export function startSoundWithTaps(): void {
  const start = () => {
    // It is a nicety: whatever the tap was meant for goes on.
    if (sound().state !== 'running')
      sound()
        .resume()
        .catch(() => undefined);
  };
  for (const type of ['click', 'keydown']) window.addEventListener(type, start, { capture: true });
}
