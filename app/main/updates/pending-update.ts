import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { readRecord, writeRecord } from '../json-file.ts';

/** A downloaded version that waits for the next start. */
export interface PendingUpdate {
  version: string;
  /** Its installer has been started: a start that finds the old version still running knows that it failed. */
  tried?: boolean;
}

const file = (dataFolder: string) => join(dataFolder, 'pending-update.json');

export function readPendingUpdate(dataFolder: string): PendingUpdate | null {
  const { version, tried } = readRecord(file(dataFolder));
  return typeof version === 'string' ? { version, tried: tried === true } : null;
}

export function writePendingUpdate(dataFolder: string, update: PendingUpdate): void {
  writeRecord(file(dataFolder), update);
}

export function clearPendingUpdate(dataFolder: string): void {
  try {
    rmSync(file(dataFolder), { force: true });
  } catch (error) {
    // A virus scanner may hold it. The next start asks the feed and clears it again; this one has to go on.
    console.error('Güncelleme kaydı silinemedi:', error);
  }
}
