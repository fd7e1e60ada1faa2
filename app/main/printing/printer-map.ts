import { join } from 'node:path';
import type { CableMap } from '../../page-bridge/desktop-api.ts';
import { readRecord, writeRecord } from '../json-file.ts';

const file = (dataFolder: string) => join(dataFolder, 'printer-map.json');

/** Which installed printer of this computer stands behind the address of a USB printer. */
export function readPrinterMap(dataFolder: string): CableMap {
  return readRecord(file(dataFolder)) as CableMap;
}

/** Gives an address its installed printer, or takes it away with an empty name. */
export function setPrinter(dataFolder: string, address: unknown, printer: unknown): CableMap {
  const map = readPrinterMap(dataFolder);
  const key = String(address ?? '').trim();
  if (!key) return map;
  const name = String(printer ?? '').trim();
  if (name) map[key] = name;
  else delete map[key];
  writeRecord(file(dataFolder), map);
  return map;
}
