import { listOf, recordOf, textOf } from '../../core/records/server-record';
import { isWindowAlive, showLife, thisWindow } from '../../core/session/window-life';
import {
  keepOnDevice,
  keysOnDevice,
  readFromDevice,
  readJsonFromDevice,
} from '../../core/storage/device-storage';
import { readFloorPlan } from '../floor/floor-plan';
import { FloorDraft, draftOf } from './floor-draft';

/** By saloon and window: what was drawn and not saved. It outlives a reload, a locked till and a power cut. */
const DRAFT_KEY = 'kavro.floor.draft:';

const keyOf = (saloonId: string, window = thisWindow): string => `${DRAFT_KEY}${saloonId}:${window}`;

export function keepDraft(saloonId: string, draft: FloorDraft | null): void {
  const key = keyOf(saloonId);
  if (draft) showLife();
  if (draft || readFromDevice(key) !== null) keepOnDevice(key, draft && JSON.stringify(draft));
}

/** Also takes over what a window has left behind that no longer lives. In another one somebody may still be drawing. */
export async function takeKeptDraft(saloonId: string): Promise<FloorDraft | null> {
  const own = readDraft(keyOf(saloonId));
  if (own) return own;
  const ofAll = keyOf(saloonId, '');
  for (const key of keysOnDevice(ofAll)) {
    if (await isWindowAlive(key.slice(ofAll.length))) continue;
    const left = readDraft(key);
    keepDraft(saloonId, left);
    keepOnDevice(key, null);
    if (left) return left;
  }
  return null;
}

function readDraft(key: string): FloorDraft | null {
  const kept = recordOf(readJsonFromDevice(key));
  if (!kept) return null;
  const names = Object.entries(recordOf(kept['newDesks']) ?? {});
  return {
    ...draftOf(readFloorPlan(kept)),
    newDesks: Object.fromEntries(names.map(([id, name]) => [id, textOf(name)])),
    deletedDesks: listOf(kept['deletedDesks']).map(textOf),
  };
}
