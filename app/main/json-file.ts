import { readFileSync, renameSync, writeFileSync } from 'node:fs';

/** The record in a file; an empty one when the file is missing, damaged or holds something else. */
export function readRecord(file: string): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(readFileSync(file, 'utf8'));
    return value && typeof value === 'object' && !Array.isArray(value)
      ? (value as Record<string, unknown>)
      : {};
  } catch {
    return {};
  }
}

/** Replaces the file in one step, so that a till that loses power keeps the old record or the new one. */
export function writeRecord(file: string, record: object): void {
  writeFileSync(`${file}.new`, JSON.stringify(record, null, 2));
  renameSync(`${file}.new`, file);
}
