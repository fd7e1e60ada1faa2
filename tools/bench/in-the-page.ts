/** What the measurements run in the page itself. Each is sent there alone: none may use anything of this file. */

/** How long it takes until the table's name and lines are on the screen, and until its products fill the rest. */
export function openTable(tile: HTMLElement | SVGElement): Promise<{ lines: number; screen: number }> {
  return new Promise((done) => {
    const tapped = performance.now();
    const passed = () => performance.now() - tapped;
    let lines = 0;
    const look = () => {
      const hasLines = ['app-desk-name', 'app-basket-item-row'].every((part) => document.querySelector(part));
      if (hasLines) setTimeout(() => (lines ||= passed()));
      const products = document.querySelector('app-product-browser .products');
      if (hasLines && products && products.scrollHeight > products.clientHeight)
        setTimeout(() => done({ lines, screen: passed() }));
      else requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
    (tile as HTMLElement).click();
  });
}

/** How long it takes until one more of what is wanted is on the screen. */
export function tapUntil(button: HTMLElement | SVGElement, wanted: string): Promise<number> {
  return new Promise((done) => {
    const count = () => document.querySelectorAll(wanted).length;
    const before = count();
    const tapped = performance.now();
    (button as HTMLElement).click();
    const look = () =>
      count() > before ? setTimeout(() => done(performance.now() - tapped)) : requestAnimationFrame(look);
    requestAnimationFrame(look);
  });
}

/** Playwright's own tap looks at the whole page first, which takes the page longer than what is measured. */
export function tap(button: HTMLElement | SVGElement): void {
  (button as HTMLElement).click();
}

/** How long it takes until the answer is on the screen. */
export function typeIntoSearch(field: HTMLElement | SVGElement, text: string): Promise<number> {
  return new Promise((done) => {
    const typed = performance.now();
    (field as HTMLInputElement).value = text;
    field.dispatchEvent(new Event('input'));
    requestAnimationFrame(() => setTimeout(() => done(performance.now() - typed)));
  });
}

/** From now on `slowestFrame()` answers in the page. */
export function watchFrames(): void {
  let slowest = 0;
  let last = performance.now();
  const frame = (now: number) => {
    slowest = Math.max(slowest, now - last);
    last = now;
    requestAnimationFrame(frame);
  };
  requestAnimationFrame(frame);
  Object.assign(globalThis, { slowestFrame: () => slowest });
}

/** From now on `tablesDrawn()` answers in the page. */
export function watchTables(): void {
  const drawn = new Set<Element | null | undefined>();
  const watched = { subtree: true, childList: true, attributes: true, characterData: true };
  new MutationObserver((changes) => {
    for (const { target } of changes)
      drawn.add((target instanceof Element ? target : target.parentElement)?.closest('app-table-button'));
  }).observe(document.querySelector('app-table-grid-list')!, watched);
  Object.assign(globalThis, { tablesDrawn: () => drawn.size });
}

/** From the tap until the drawer's kick leaves, less the time in which the server was asked. */
export function payInCash(button: HTMLElement | SVGElement): Promise<number> {
  return new Promise((done) => {
    const print = async () => {
      const kicked = performance.now();
      setTimeout(() => {
        const asked = performance
          .getEntriesByType('resource')
          .filter(({ name, startTime }) => startTime >= tapped && /table\/(get|pay_all)/.test(name))
          .map((request) => Math.min(kicked, request.startTime + request.duration) - request.startTime);
        done(kicked - tapped - asked.reduce((sum, time) => sum + Math.max(0, time), 0));
      });
      return { ok: true };
    };
    Object.assign(window, { desktopApi: { printer: { print } } });
    performance.clearResourceTimings();
    const tapped = performance.now();
    (button as HTMLElement).click();
  });
}

/** Whatever is logged stays in memory as long as somebody watches. */
export function prepareForOrders(): void {
  Object.assign(window, { desktopApi: { printer: { print: async () => ({ ok: true }) } } });
  console.info = () => undefined;
}
