import { ServerRecord, listOf, recordOf, textOf } from '../../core/records/server-record';
import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';
import { readFloorPlan } from '../floor/floor-plan';
import { FloorDraft, draftOf } from './floor-draft';

/** By saloon: what was drawn and not saved. It outlives a reload, a locked till and a power cut. */
const DRAFT_KEY = 'kavro.floor.draft:';

export function keepDraft(saloonId: string, draft: FloorDraft | null): void {
  const key = DRAFT_KEY + saloonId;
  if (draft || readFromDevice(key) !== null) keepOnDevice(key, draft && JSON.stringify(draft));
}

export function readKeptDraft(saloonId: string): FloorDraft | null {
  let kept: ServerRecord | null = null;
  try {
    kept = recordOf(JSON.parse(readFromDevice(DRAFT_KEY + saloonId) ?? 'null'));
  } catch {
    // It was cut off in the middle.
  }
  if (!kept) return null;
  const names = Object.entries(recordOf(kept['newDesks']) ?? {});
  return {
    ...draftOf(readFloorPlan(kept)),
    newDesks: Object.fromEntries(names.map(([id, name]) => [id, textOf(name)])),
    deletedDesks: listOf(kept['deletedDesks']).map(textOf),
  };
}
