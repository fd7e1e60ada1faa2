import { nativePlugin } from './native-app';

interface HapticsPlugin {
  impact(options: { style: 'LIGHT' | 'MEDIUM' }): Promise<void>;
  notification(options: { type: 'SUCCESS' | 'ERROR' }): Promise<void>;
}

/** What the hand feels on phones and tablets; nothing elsewhere. */
export function haptic(kind: 'tap' | 'hold' | 'success' | 'error'): void {
  const haptics = nativePlugin<HapticsPlugin>('Haptics');
  if (!haptics) return;
  const felt =
    kind === 'tap' || kind === 'hold'
      ? haptics.impact({ style: kind === 'tap' ? 'LIGHT' : 'MEDIUM' })
      : haptics.notification({ type: kind === 'success' ? 'SUCCESS' : 'ERROR' });
  felt.catch(() => undefined); // A device without a motor goes without.
}
