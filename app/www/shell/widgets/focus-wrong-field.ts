/** Takes the person to the first field that is wrong, once it shows; on a phone it may have left the screen. */
export function focusWrongField(form: HTMLElement): void {
  setTimeout(() => form.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus());
}
