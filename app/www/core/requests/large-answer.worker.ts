import '../engines/older-engines';

/** A piece of an answer: first all of it but its long lists, then the elements of those, slice by slice. */
export interface AnswerPart {
  /** 0 when nobody answered. */
  status: number;
  /** The keys that lead to the list in the answer. */
  list?: string[];
  /** The page reads it faster than it takes over copied records. */
  json: string;
  isLast: boolean;
}

const SLICE = 200;

addEventListener('message', async ({ data }: MessageEvent<{ url: string; headers: [string, string][] }>) => {
  const response = await fetch(data.url, { headers: data.headers }).catch(() => null);
  const status = response?.status ?? 0;
  const body: unknown = await response?.json().catch(() => null);
  const slices = [...cutLists(body)];
  const parts = [{ json: JSON.stringify(body ?? null) }, ...slices];
  parts.forEach((part, i) => {
    postMessage({ ...part, status, isLast: i === slices.length } satisfies AnswerPart);
  });
});

/** Takes the elements out of the long lists. */
function* cutLists(value: unknown, way: string[] = []): Generator<{ list: string[]; json: string }> {
  if (!value || typeof value !== 'object') return;
  if (Array.isArray(value) && value.length >= SLICE)
    while (value.length) yield { list: way, json: JSON.stringify(value.splice(0, SLICE)) };
  for (const [key, inner] of Object.entries(value)) yield* cutLists(inner, [...way, key]);
}
