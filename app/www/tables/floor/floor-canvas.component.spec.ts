/*
 * Drives the floor canvas through a small host component with real DOM events, and checks what it
 * reports, draws and zooms. The plan, the desks and the logs live at module level, so the tests
 * can reach what the host is bound to; beforeEach empties the logs and puts the plan back. The
 * size of the canvas is faked, which makes the expected coordinates and percentages exact.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { Desk, readDesk } from '../../checks/desk';
import { DeskClosingService } from '../desk-menu/desk-closing.service';
import { DeskActionsService } from '../desks/desk-actions.service';
import { FloorCanvasComponent } from './floor-canvas.component';
import { FloorPlan, readFloorPlan } from './floor-plan';
import { FloorDrag, FloorPress } from './floor-press';

/**
 * Table 4 comes first here, yet the first test expects the table of desk a before it. No desk has
 * the id "gone", so table 2 tells live mode from edit mode.
 */
const plan = readFloorPlan({
  tables: [
    { id: '4', desk_id: 'b', shape: 'square', x: 700, y: 300 },
    { id: '1', desk_id: 'a', shape: 'square', x: 100, y: 100 },
    { id: '2', desk_id: 'gone', shape: 'round', x: 300, y: 100 },
  ],
  objects: [{ id: '3', type: 'wall', x: 500, y: 100, w: 300, h: 12 }],
}) as FloorPlan;
const desk = (_id: string, name: string) => ({
  _id,
  now: signal(readDesk({ _id, name, status: 2 }) as Desk),
});
const [a, b] = [desk('a', 'Masa 1'), desk('b', 'Masa 2')];
const desks = new Map([a, b].map((each) => [each._id, each]));
/**
 * A signal, so that a test can swap the plan under a canvas that is already drawn.
 */
const shown = signal(plan);
const taps: string[] = [];
const presses: string[] = [];
const drag = { move: vi.fn(), end: vi.fn() } satisfies FloorDrag;

@Component({
  imports: [FloorCanvasComponent],
  template: `
    <app-floor-canvas
      [plan]="plan()"
      [mode]="mode()"
      [desks]="desks"
      [press]="press"
      (tableTap)="taps.push('tap ' + $event.deskId)"
      (tableLongPress)="taps.push('more ' + $event.deskId + ' ' + $event.at?.x)"
    >
      <svg:rect class="marquee" />
    </app-floor-canvas>
  `,
})
class HostComponent {
  readonly mode = signal<'live' | 'edit'>('live');
  readonly plan = shown;
  readonly desks = desks;
  readonly taps = taps;
  /**
   * Notes the key and the place in units of the plan, then hands out the shared drag, whose calls
   * the tests count.
   */
  readonly press = ({ key, at }: FloorPress) => {
    presses.push(`${key} ${Math.round(at.x)},${Math.round(at.y)}`);
    return drag;
  };
}

/** A canvas in which one unit of the plan is one pixel, and the plan begins at 10,10. */
async function drawn(mode: 'live' | 'edit') {
  const host = TestBed.createComponent(HostComponent);
  host.componentInstance.mode.set(mode);
  await host.whenStable();
  const canvas = host.nativeElement.querySelector('app-floor-canvas') as HTMLElement;
  const find = (selector: string) => canvas.querySelector(selector) as SVGElement;
  // The events bubble, so one sent to a table also reaches the canvas around it. Another pointerId
  // stands for another finger.
  const point = (on: Element, type: string, x: number, y: number, pointerId = 1) =>
    on.dispatchEvent(new PointerEvent(type, { pointerId, clientX: x, clientY: y, bubbles: true }));
  // Falls back to %100 when no percentage is drawn.
  const percent = async () => {
    await host.whenStable();
    return canvas.querySelector('.percent')?.textContent ?? '%100';
  };
  return { canvas, find, point, percent, settled: () => host.whenStable() };
}

beforeEach(() => {
  // Emptied in place, because the host holds these same arrays.
  taps.length = presses.length = 0;
  vi.clearAllMocks();
  shown.set(plan);
  // Leaves 10 pixels on each side of a room of 1200 by 800.
  const size = { width: 1220, height: 820 };
  // This observer never reports anything, so the size stays as the mocks below give it.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(size.width);
  vi.spyOn(Element.prototype, 'clientHeight', 'get').mockReturnValue(size.height);
  // Starts at 0,0, so clientX and clientY are also places within the canvas.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(
    new DOMRect(0, 0, size.width, size.height),
  );
  // No desk is being opened or closed in these tests.
  const actions = { opening: () => null, openingSlowly: () => '' };
  TestBed.configureTestingModule({
    providers: [
      { provide: DeskActionsService, useValue: actions },
      { provide: DeskClosingService, useValue: { phaseOf: () => undefined } },
    ],
  });
});

it('shows the tables whose desks exist, and tells of a tap, a key and a long press', async () => {
  const { canvas, find, point } = await drawn('live');
  const names = [...canvas.querySelectorAll('[role="button"] title')].map(({ textContent }) => textContent);
  expect(names).toEqual([expect.stringMatching(/^Masa 1 /), expect.stringMatching(/^Masa 2 /)]);
  const table = find('[role="button"]');
  table.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  table.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  // The different x, 70 here and 50 below, shows which of the two long presses was reported.
  table.dispatchEvent(new MouseEvent('contextmenu', { clientX: 70, bubbles: true, cancelable: true }));
  vi.useFakeTimers();
  point(table, 'pointerdown', 50, 50);
  vi.advanceTimersByTime(500);
  expect(taps).toEqual(['tap a', 'tap a', 'more a 70', 'more a 50']);
});

it('hides no table behind the zoom control', async () => {
  const { find, settled } = await drawn('live');
  const places: string[] = [];
  // In the order in which the control gives up its places: lower right, lower left, upper right,
  // upper left. With all four taken it folds.
  const corners = [
    [1120, 720],
    [0, 720],
    [1120, 0],
    [0, 0],
  ];
  for (let taken = 0; taken <= 4; taken++) {
    const tables = corners.slice(0, taken).map(([x, y], i) => ({ ...plan.tables[0], id: `${i}`, x, y }));
    shown.set({ ...plan, tables });
    await settled();
    places.push([...find('app-zoom-control').classList].sort().join(' '));
  }
  expect(places).toEqual(['', 'left', 'top', 'left top', 'folded']);
});

it('draws one table anew when its desk changes', async () => {
  const { canvas, settled } = await drawn('live');
  const changed = new Set<string | null | undefined>();
  new MutationObserver((changes) => {
    // Climbs from the changed node to its table and notes the title. A change outside the tables
    // would add undefined and fail the test as well.
    for (const { target } of changes)
      changed.add(target.parentElement?.closest('[role="button"]')?.querySelector('title')?.textContent);
  }).observe(canvas, { subtree: true, childList: true, attributes: true, characterData: true });
  b.now.update((now) => ({ ...now, name: 'Masa 3', status: 0 }));
  await settled();
  expect([...changed]).toEqual([expect.stringMatching(/^Masa 3 /)]);
});

it('leaves what happens in the editor to the editor, and zooms when a second finger comes', async () => {
  const { canvas, find, point, percent } = await drawn('edit');
  expect(find('.marquee').namespaceURI).toBe('http://www.w3.org/2000/svg');
  // All three tables, the one without a desk included, and the wall.
  expect(canvas.querySelectorAll('[role="button"]')).toHaveLength(4);

  point(find('[data-key="t:2"]'), 'pointerdown', 350, 160);
  point(canvas, 'pointermove', 400, 160);
  // The plan begins at 10,10, so 350,160 on the screen is 340,150 in it.
  expect(presses).toEqual(['t:2 340,150']);
  expect(drag.move).toHaveBeenCalledTimes(1);
  // The second finger ends the drag. The fingers are then 200 pixels apart, and 400 after the
  // move, which doubles the zoom.
  point(canvas, 'pointerdown', 600, 160, 2);
  expect(drag.end).toHaveBeenCalledTimes(1);
  point(canvas, 'pointermove', 800, 160, 2);
  expect(await percent()).toBe('%200');
  point(canvas, 'pointerup', 800, 160, 2);
  // The finger that is left does not take the drag up again: move stays at one call.
  point(canvas, 'pointermove', 100, 160);
  point(canvas, 'pointerup', 100, 160);
  expect(drag.move).toHaveBeenCalledTimes(1);
});

it('pushes the drawing while the wheel turns, and draws it anew when it rests', async () => {
  const { canvas, find, percent } = await drawn('live');
  const before = find('svg').getAttribute('viewBox');
  const turn = async (deltaY: number) => {
    // Turned at 610,410, the middle of the canvas.
    canvas.dispatchEvent(new WheelEvent('wheel', { deltaY, clientX: 610, clientY: 410 }));
    return percent();
  };
  expect(await turn(-400)).toBe('%272');
  expect(find('svg').style.transform).toMatch(/scale\(2.7/);
  // While the wheel turns only the CSS transform changes; the viewBox follows once it rests.
  expect(find('svg').getAttribute('viewBox')).toBe(before);
  // Large turns stop at the limits, 100 and 600 percent.
  expect(await turn(4000)).toBe('%100');
  expect(await turn(-4000)).toBe('%600');
  // The new drawing comes some time after the last turn, so this polls for it.
  await vi.waitFor(() => expect(find('svg').style.transform).toBe(''));
  expect(find('svg').getAttribute('viewBox')).not.toBe(before);
});
