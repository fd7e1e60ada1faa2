import { Injectable } from '@angular/core';
import { sound } from '../../core/native/sound';
import { pauseFor } from '../../core/requests/pause-for';

/** In hertz, and when each begins, in seconds. */
const NOTES = [
  { pitch: 659.25, at: 0 },
  { pitch: 880, at: 0.16 },
] as const;
const LOUDNESS = 0.25;
const FADE_S = 0.9;
const READY_MS = 1000;

@Injectable({ providedIn: 'root' })
export class Chime {
  /** Two soft notes. A browser that nobody has touched yet stays silent, and does not make up for it later. */
  async ring(): Promise<void> {
    const audio = sound();
    if (audio.state !== 'running') {
      const tooLate = pauseFor(READY_MS);
      await Promise.race([audio.resume(), tooLate]);
      if ((audio.state as AudioContextState) !== 'running') return;
    }
    for (const { pitch, at } of NOTES) play(audio, pitch, audio.currentTime + at);
  }
}

function play(context: AudioContext, pitch: number, start: number): void {
  const tone = new OscillatorNode(context, { type: 'sine', frequency: pitch });
  const loudness = new GainNode(context, { gain: 0 });
  loudness.gain.setValueAtTime(0, start);
  loudness.gain.linearRampToValueAtTime(LOUDNESS, start + 0.015);
  loudness.gain.exponentialRampToValueAtTime(0.0001, start + FADE_S);
  tone.connect(loudness).connect(context.destination);
  tone.start(start);
  tone.stop(start + FADE_S);
}
