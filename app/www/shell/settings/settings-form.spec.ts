/*
 * Checks how `SettingsForm` saves, merges, rolls back and undoes changes, against a fake
 * `RestSettingsService` that keeps the server's settings in `stored`. The device's own copy lies
 * in `TokenStorageService` and catches up only when a save succeeds, so a test can let the two
 * drift apart by assigning `stored`. Fake timers control both the answers and the pause of the
 * steppers.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { RestSettings } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { SettingsForm } from './settings-form';

interface Board {
  isOn: boolean;
  size: string;
  rooms: string[];
}

/** What the server has; this device learns of it with its next save. */
let stored: RestSettings;
/** What was sent to it, and whether it takes the next ones. */
let sent: RestSettings[];
let takes: boolean;
let form: SettingsForm<Board>;

beforeEach(() => {
  // Must be on before any `step`, whose pause would otherwise run in real time.
  vi.useFakeTimers();
  stored = { on: false, board: { size: 'big', rooms: [], font: 'serif' } };
  sent = [];
  takes = true;
  localStorage.setItem('rest', JSON.stringify({ _id: 'r1', settings: stored }));
  const changeSettings = async (change: (newest: RestSettings) => RestSettings) => {
    // Worked out before the wait, so two changes made in one go both start from the same `stored`.
    const patch = change(stored);
    // Leaves the change on its way for a moment, in which a test can look at `expected` or make
    // another change.
    await Promise.resolve();
    if (!takes) return false;
    sent.push(patch);
    stored = { ...stored, ...patch };
    TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings: stored });
    return true;
  };
  TestBed.configureTestingModule({
    providers: [{ provide: RestSettingsService, useValue: { changeSettings } }],
  });
  // The form calls `inject` while it is built and so needs an injection context. `font` is not
  // part of `Board`, yet the spreads carry it through reading and writing.
  form = TestBed.runInInjectionContext(
    () =>
      new SettingsForm<Board>(
        ({ on, board }) => ({ isOn: on === true, ...(board as Omit<Board, 'isOn'>) }),
        ({ isOn, ...board }) => ({ on: isOn, board }),
      ),
  );
});

/**
 * Lets pending promises finish without reaching the 700 ms after which a stepper saves.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);

it('shows a change when it is saved, laid alone over what another till has changed meanwhile', async () => {
  stored = { ...stored, board: { size: 'huge', rooms: ['garden'], font: 'serif' } };
  form.change({ isOn: true }, '');
  form.change(({ rooms }) => ({ rooms: [...rooms, 'terrace'] }), '');
  expect(form.value()).toMatchObject({ isOn: false, size: 'big', rooms: [] });
  // The device has not heard of "garden" yet, so only "terrace" is expected here; the patch below
  // holds both.
  expect(form.expected()).toMatchObject({ isOn: true, size: 'big', rooms: ['terrace'] });
  await settled();
  const board = { size: 'huge', rooms: ['garden', 'terrace'], font: 'serif' };
  expect(sent).toEqual([{ on: true }, { board }]);
  expect(form.value()).toEqual({ isOn: true, ...board });
});

it('takes back what was not saved, and nothing else', async () => {
  form.change({ size: 'small' }, '');
  await settled();
  takes = false;
  form.change({ size: 'huge' }, '');
  // Not awaited yet, so that the step happens while the failing change is still on its way.
  const left = settled();
  form.step({ rooms: ['bar'] }, '');
  await left;
  expect(form.value()).toMatchObject({ size: 'small', rooms: ['bar'] });
  expect(form.toast.data()).toBeNull();
});

it('undoes a run of taps as one change, whatever else was changed since', async () => {
  for (const size of ['9', '10', '11']) form.step({ size }, `Size: ${size}`);
  expect([form.value().size, sent]).toEqual(['11', []]);
  await vi.advanceTimersByTimeAsync(700);
  expect(sent).toHaveLength(1);
  expect(form.toast.data()).toMatchObject({ detail: 'Size: 11' });
  // Another device changes `on` before the undo, whose patch holds only `board` and so leaves it
  // true.
  stored = { ...stored, on: true };
  form.toast.data()?.undo?.();
  await settled();
  expect(stored).toEqual({ on: true, board: { size: 'big', rooms: [], font: 'serif' } });
  expect(form.toast.data()).toMatchObject({ title: 'SETTINGS.ORDER_SCREEN.UNDONE', undo: undefined });
});

it('saves what a stepper has reached when the page is left, and says nothing', async () => {
  form.change({ isOn: true }, '');
  form.step({ size: '9' }, '');
  // Destroys the form, which saves the waiting step at once instead of after its pause.
  TestBed.resetTestingModule();
  await vi.advanceTimersByTimeAsync(1000);
  expect(stored).toMatchObject({ on: true, board: { size: '9' } });
  expect([sent.length, form.toast.data()]).toEqual([2, null]);
});
