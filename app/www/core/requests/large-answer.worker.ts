import '../engines/older-engines';

export interface Question {
  url: string;
  headers: [string, string][];
}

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

let parts: AnswerPart[] = [];

/** The page asks for the next part when it has taken over the last one: all at once, they would keep its frames waiting. */
addEventListener('message', async ({ data }: MessageEvent<Question | null>) => {
  if (data) parts = await ask(data);
  postMessage(parts.shift());
});

async function ask({ url, headers }: Question): Promise<AnswerPart[]> {
  const response = await fetch(url, { headers }).catch(() => null);
  const status = response?.status ?? 0;
  const body: unknown = await response?.json().catch(() => null);
  const slices = [...cutLists(body)];
  return [{ json: JSON.stringify(body ?? null) }, ...slices].map((part, i) => ({
    ...part,
    status,
    isLast: i === slices.length,
  }));
}

/** Takes the elements out of the long lists. */
function* cutLists(value: unknown, way: string[] = []): Generator<{ list: string[]; json: string }> {
  if (!value || typeof value !== 'object') return;
  if (Array.isArray(value) && value.length >= SLICE)
    while (value.length) yield { list: way, json: JSON.stringify(value.splice(0, SLICE)) };
  for (const [key, inner] of Object.entries(value)) yield* cutLists(inner, [...way, key]);
}
