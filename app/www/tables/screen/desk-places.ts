import { LiveDesk } from '../saloons/live-desks';

/** A place in the grid. Its tile stays while rooms change, and is handed another desk. */
export interface DeskPlace {
  readonly key: number;
  readonly desk: LiveDesk;
}

/** A desk that stays keeps its place, with whatever window is open on it; the others take places that were left. */
export function placeDesks(desks: readonly LiveDesk[], before: readonly DeskPlace[]): readonly DeskPlace[] {
  const known = new Map(before.map((place) => [place.desk._id, place]));
  const staying = new Set(desks.map(({ _id }) => known.get(_id)?.key));
  const left = before.filter(({ key }) => !staying.has(key)).map(({ key }) => key);
  let last = Math.max(0, ...before.map(({ key }) => key));
  return desks.map((desk) => {
    const place = known.get(desk._id);
    if (place?.desk === desk) return place;
    return { key: place?.key ?? left.shift() ?? ++last, desk };
  });
}
