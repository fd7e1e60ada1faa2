let count = 0;

/** A toast id that nobody has used since the pages were loaded; all prefixes share the numbers. */
export function nextToastId(prefix: string): string {
  return `${prefix}${++count}`;
}
