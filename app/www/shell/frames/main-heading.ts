import { afterEveryRender } from '@angular/core';

/**
 * The main heading of a screen names the page. When the screen opens, it takes the keyboard's focus: it is read
 * aloud, and Tab goes on from there. A window, or a field in which somebody types by then, keeps it.
 */
export function followMainHeading(): void {
  const product = document.title;
  const headings = document.getElementsByTagName('h1');
  let current: HTMLHeadingElement | undefined;

  afterEveryRender(() => {
    // The frame's heading, for screens without one of their own, comes first. A preview of another screen names nothing.
    const heading = [...headings].findLast((each) => !each.closest('.app-window, [aria-hidden="true"]'));
    const name = heading?.textContent.trim();
    const title = name ? `${name} · ${product}` : product;
    if (document.title !== title) document.title = title;
    if (heading === current) return;
    current = heading;
    // Not with `:has`: each row that came or went anywhere on a screen would have all of it styled anew.
    for (const each of document.querySelectorAll<HTMLElement>('main > h1'))
      each.hidden = each !== heading && !!heading && each.parentElement!.contains(heading);
    if (!heading || document.activeElement?.matches('input, textarea, .window-layer *')) return;
    heading.tabIndex = -1;
    heading.focus({ preventScroll: true });
  });
}
