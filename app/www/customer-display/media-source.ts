/** A video in a form that can be played: a file, or the page of a player to embed. */
export interface DisplayMediaSource {
  kind: 'file' | 'iframe';
  src: string;
}

const VIDEO_FILE = /\.(mp4|webm|ogg)(\?.*)?$/i;
const YOUTUBE = /(?:^|[/.])(?:youtube\.com\/(?:watch\?v=|embed\/|shorts\/)|youtu\.be\/)(?<id>[\w-]{6,})/i;
const VIMEO = /(?:^|[/.])vimeo\.com\/(?:video\/)?(?<id>\d+)/i;

/** What plays the video behind an address; null when nothing here can. Players start by themselves, without sound. */
export function toDisplayMediaSource(address: string, { loop = true } = {}): DisplayMediaSource | null {
  const src = address.trim();
  if (VIDEO_FILE.test(src)) return { kind: 'file', src };
  const youtube = youtubeVideoId(src);
  if (youtube) return { kind: 'iframe', src: youtubePlayer(youtube, loop) };
  const vimeo = VIMEO.exec(src)?.groups?.['id'];
  return vimeo ? { kind: 'iframe', src: vimeoPlayer(vimeo, loop) } : null;
}

/** '' for what is no YouTube video. */
export const youtubeVideoId = (address: string): string => YOUTUBE.exec(address)?.groups?.['id'] ?? '';

export const isEmbeddableMediaUrl = (address: string): boolean => toDisplayMediaSource(address) !== null;

function youtubePlayer(id: string, loop: boolean): string {
  const origin = globalThis.location?.origin ?? '';
  const query = new URLSearchParams({
    autoplay: '1',
    mute: '1',
    // A single video repeats only as a list of one.
    ...(loop && { loop: '1', playlist: id }),
    enablejsapi: '1',
    ...(origin.startsWith('http') && { origin }),
    controls: '0',
    playsinline: '1',
    rel: '0',
    modestbranding: '1',
    showinfo: '0',
    iv_load_policy: '3',
    fs: '0',
    disablekb: '1',
    cc_load_policy: '0',
  });
  return `https://www.youtube-nocookie.com/embed/${id}?${query}`;
}

function vimeoPlayer(id: string, loop: boolean): string {
  const query = loop
    ? 'autoplay=1&muted=1&loop=1&background=1&api=1'
    : 'autoplay=1&muted=1&loop=0&controls=0&autopause=0&dnt=1&api=1';
  return `https://player.vimeo.com/video/${id}?${query}`;
}
