/** Room that a field keeps to the edge of what is visible. */
const GAP = 8;

/** Keeps the field in which somebody types visible above the on-screen keyboard, where it stands in a dialog window. */
export function revealInWindow(field: Element): void {
  const dialog = field.closest('.app-window');
  if (!dialog) return;
  if (dialog.classList.contains('window-sheet')) resetViewportPan();
  else revealWindowBottom(dialog, field);

  let ancestor = field.parentElement;
  while (ancestor && ancestor !== dialog && !isScroller(ancestor)) ancestor = ancestor.parentElement;
  if (ancestor && ancestor !== dialog) scrollIntoBox(ancestor, field.getBoundingClientRect());
}

/** Shows the window's lower edge together with the field, if both fit above the keyboard. */
function revealWindowBottom(dialog: Element, field: Element): void {
  const frame = dialog.querySelector('.window-frame');
  const viewport = window.visualViewport;
  if (!frame || !viewport) return;
  const { bottom } = frame.getBoundingClientRect();
  const isHidden = bottom > viewport.offsetTop + viewport.height;
  const fits = bottom - field.getBoundingClientRect().top + GAP <= viewport.height;
  if (isHidden && fits) frame.scrollIntoView({ block: 'end' });
}

/** Browsers push the page up when a low field takes the focus; a sheet already stands above the keyboard. */
function resetViewportPan(): void {
  if ((window.visualViewport?.offsetTop ?? 0) > 0)
    document.documentElement.scrollIntoView({ block: 'start' });
}

function isScroller(element: Element): boolean {
  return (
    /^(auto|scroll)$/.test(getComputedStyle(element).overflowY) && element.scrollHeight > element.clientHeight
  );
}

function scrollIntoBox(scroller: Element, { top, bottom }: { top: number; bottom: number }): void {
  const box = scroller.getBoundingClientRect();
  const { paddingTop, paddingBottom } = getComputedStyle(scroller);
  const above = box.top + (parseFloat(paddingTop) || 0) - top;
  const below = bottom - (box.bottom - (parseFloat(paddingBottom) || 0));
  if (above > 0) scroller.scrollTop -= above + GAP;
  else if (below > 0) scroller.scrollTop += below + GAP;
}
