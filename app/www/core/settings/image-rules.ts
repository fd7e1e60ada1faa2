/** What the server takes for a picture. */
export const IMAGE_TYPES = 'image/webp,image/png,image/jpeg,.webp,.png,.jpg,.jpeg';

const ENDINGS = ['webp', 'png', 'jpg', 'jpeg'];
const MOST_BYTES = 2 * 1024 * 1024;

export function imageProblem({ name, size }: Pick<File, 'name' | 'size'>): 'type' | 'size' | null {
  const ending = name.split('.').at(-1)!.toLowerCase();
  if (!ENDINGS.includes(ending)) return 'type';
  return size > MOST_BYTES ? 'size' : null;
}

/** The chosen file, if any. Choosing the same one again is a choice too. */
export function takeFile(chooser: HTMLInputElement): File | null {
  const file = chooser.files?.[0] ?? null;
  chooser.value = '';
  return file;
}
