import { nativePlugin } from '../../core/native/native-app';

interface HapticsPlugin {
  impact(options: { style: 'LIGHT' }): Promise<void>;
  notification(options: { type: 'SUCCESS' | 'ERROR' }): Promise<void>;
}

/** What the hand feels on phones and tablets; nothing elsewhere. */
export function haptic(kind: 'tap' | 'success' | 'error'): void {
  const haptics = nativePlugin<HapticsPlugin>('Haptics');
  if (!haptics) return;
  const felt =
    kind === 'tap'
      ? haptics.impact({ style: 'LIGHT' })
      : haptics.notification({ type: kind === 'success' ? 'SUCCESS' : 'ERROR' });
  felt.catch(() => undefined); // A device without a motor goes without.
}
