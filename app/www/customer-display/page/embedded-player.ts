import { recordOf } from '../../core/records/server-record';

const PLAYERS = /(^|\.)(youtube\.com|youtube-nocookie\.com|vimeo\.com)$/;

/** Each of the services wants to be asked in its own way before it tells what its player does. */
const QUESTIONS = [
  { event: 'listening', id: 'cd', channel: 'widget' },
  { event: 'command', func: 'addEventListener', args: ['onStateChange'] },
  { method: 'addEventListener', value: 'play' },
  { method: 'addEventListener', value: 'ended' },
];

export function askPlayer({ target }: Event): void {
  // A player of another site may stand anywhere by now; it learns nothing from this.
  for (const question of QUESTIONS)
    (target as HTMLIFrameElement).contentWindow?.postMessage(JSON.stringify(question), '*');
}

/** What a player says; null for everything else that a window hears. */
export function heardFromPlayer({ origin, data }: MessageEvent<unknown>): 'playing' | 'ended' | null {
  if (!PLAYERS.test(hostOf(origin))) return null;
  const message = recordOf(typeof data === 'string' ? parse(data) : data);
  const event = message?.['event'];
  const info = message?.['info'];
  const state =
    event === 'onStateChange' ? info : event === 'infoDelivery' && recordOf(info)?.['playerState'];
  if (state === 1 || event === 'play') return 'playing';
  return state === 0 || event === 'ended' || event === 'finish' ? 'ended' : null;
}

function hostOf(origin: string): string {
  try {
    return new URL(origin).hostname;
  } catch {
    return '';
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
