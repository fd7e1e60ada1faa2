/*
 * Runs SaloonService against a fake server and checks which of several answers it believes. The
 * service goes by the numbers that LiveDesks gives to questions, so the tests let questions leave
 * in one order and answer them in another. open() puts a first saloon on the screen; from there a
 * test answers requests in turn with bed.answer, or holds them back with bed.server.match. What
 * the person is told and which rooms are joined both end up in bed.told, in order.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { DeskStatus } from '../../checks/desk';
import { settle, tablesBed } from '../testing/tables-bed';
import { LiveDesks } from './live-desks';
import { SaloonService } from './saloon.service';

let bed: ReturnType<typeof tablesBed>;
let saloons: SaloonService;
beforeEach(() => {
  bed = tablesBed();
  saloons = TestBed.inject(SaloonService);
});

const room = (_id: string, ...desks: object[]) => ({ _id, name: _id, desks });
/**
 * Id and status in one word: 'd2' is desk d with status 2, and a desk that was sent without a
 * status shows as 'd0'.
 */
const shown = () => saloons.desks().map(({ now }) => `${now()._id}${now().status}`);

/** Opens the tables on a list of saloons, with the first one's desks. */
async function open(list: string[], ...desks: object[]) {
  saloons.fetchSaloons().catch(() => undefined);
  await bed.answer(
    '/saloon/get_saloons',
    list.map((_id) => ({ _id, name: _id })),
  );
  // This has to come second: only when the list is taken does the service ask for the desks of its
  // first saloon.
  await bed.answer('/saloon/get', room(list[0], ...desks));
}

it('opens the first saloon, and another when the selected one is gone', async () => {
  await open(['a', 'b'], { _id: 'd', status: 2 });
  expect(saloons.selectedSaloon()).toMatchObject({ _id: 'a', desk_count: 1, busy_desk_count: 1 });
  expect(shown()).toEqual(['d2']);

  // While a is listed it stays selected, even in second place. Then b takes over as the first of
  // the list, and an empty list leaves nothing selected.
  for (const [list, selected] of [
    [['b', 'a'], 'a'],
    [['b'], 'b'],
    [[], ''],
  ] as const) {
    void saloons.refreshSaloonsSilently();
    await bed.answer(
      '/saloon/get_saloons',
      list.map((_id) => ({ _id })),
    );
    expect(saloons.selectedSaloonId()).toBe(selected);
  }
});

it('keeps the saloons when a refresh is refused', async () => {
  await open(['a'], { _id: 'd' });
  saloons.fetchSaloons().catch(() => undefined);
  // With a saloon selected, a failed list does not mark the desks as failed, so they stay on the
  // screen.
  await bed.answer('/saloon/get_saloons', null, false);
  expect(saloons.saloons()).toHaveLength(1);
  expect(shown()).toEqual(['d0']);
  expect(bed.told).toEqual(['join a', 'SALOON.FETCH_LIST_FAILED']);
});

it('stays in the saloon that was chosen last, whatever still loads', async () => {
  await open(['a', 'b', 'c']);
  void saloons.fetchSaloon('a');
  saloons.selectSaloon({ _id: 'c' });
  // Matched in the order they were sent: `late` is the answer for a, `left` the one for c.
  const [late, left] = bed.server.match(({ url }) => url.endsWith('/saloon/get'));
  saloons.selectSaloon({ _id: 'b' });
  expect(saloons.saloonSelectionLoading()).toBe(true);
  left.flush({ status: true, data: room('c', { _id: 'f' }) });
  late.flush({ status: true, data: room('a', { _id: 'd', status: 3 }) });
  await bed.answer('/saloon/get', room('b', { _id: 'e' }));
  expect(saloons.selectedSaloonId()).toBe('b');
  expect(shown()).toEqual(['e0']);
  // The answer for a came too late to select it, but its one desk, with status 3, still counts in
  // the list.
  expect(saloons.saloons()[0]).toMatchObject({ desk_count: 1, busy_desk_count: 1 });
  bed.server.verify();
});

it('counts the desks of a saloon that was left as they are now, whatever older answers say', async () => {
  await open(['a', 'b'], { _id: 'd', status: 2 });
  const list = (busy_desk_count: number) => [{ _id: 'a', desk_count: 1, busy_desk_count }, { _id: 'b' }];
  void saloons.fetchSaloons();
  void saloons.fetchSaloon('a');
  TestBed.inject(LiveDesks).setStatus('d', DeskStatus.free, '');
  // Leaving a writes its live count, 0 busy, into the list. As a list is still on its way, the
  // service also asks for another, hence the two below.
  saloons.selectSaloon({ _id: 'b' });
  const [late] = bed.server.match(({ url }) => url.endsWith('/saloon/get'));
  const [older, newer] = bed.server.match(({ url }) => url.endsWith('/saloon/get_saloons'));
  older.flush({ status: true, data: list(1) });
  newer.flush({ status: true, data: list(0) });
  await settle();
  // This question left before that of the newer list, so the list is not touched; otherwise d
  // would count as busy again.
  late.flush({ status: true, data: room('a', { _id: 'd', status: 2 }) });
  await settle();
  expect(saloons.saloons()[0].busy_desk_count).toBe(0);
});

it('goes to the saloon that a payment or a move has led to', async () => {
  await open(['a', 'b']);
  void saloons.fetchSaloon('b', { silent: true });
  // Nobody has chosen a saloon since the request, so its answer selects b. The service then asks
  // for b once more after joining its room, but shows this answer without waiting.
  await bed.answer('/saloon/get', room('b', { _id: 'e' }));
  expect(saloons.selectedSaloonId()).toBe('b');
  expect(saloons.saloonSelectionLoading()).toBe(false);
  expect(shown()).toEqual(['e0']);
});

it('can be asked again for what did not come', async () => {
  saloons.fetchSaloons().catch(() => undefined);
  expect(saloons.saloonSelectionLoading()).toBe(true);
  await bed.answer('/saloon/get_saloons', null, false);
  expect(saloons.saloonSelectionFailed()).toBe(true);
  // Nothing is selected yet, so this asks for the list. The call further down finds a selected but
  // failed, and opens it again.
  void saloons.refreshTables();
  await bed.answer('/saloon/get_saloons', [{ _id: 'a' }]);
  bed.server.expectOne(({ url }) => url.endsWith('/saloon/get')).error(new ProgressEvent('error'));
  await settle();
  expect(saloons.saloonSelectionFailed()).toBe(true);
  expect(bed.told).toEqual(['SALOON.FETCH_LIST_FAILED', 'join a', 'SALOON.FETCH_DETAIL_FAILED']);
  void saloons.refreshTables();
  await bed.answer('/saloon/get', room('a', { _id: 'd' }));
  expect(shown()).toEqual(['d0']);
});

it('shows nothing of the business that was signed in before', async () => {
  saloons.fetchSaloons().catch(() => undefined);
  // The new session takes a higher number than the question on its way, so that answer is dropped.
  saloons.resetState();
  await bed.answer('/saloon/get_saloons', [{ _id: 'a' }]);
  expect(saloons.saloons()).toEqual([]);
});

it('asks once more for all who heard of a change while it was asking', async () => {
  await open(['a']);
  // The first call starts a run; the other two come while it is under way and share a single run
  // after it. Two rounds of answers therefore serve all three.
  const refreshes = [1, 2, 3].map(() => saloons.refreshSelectedSaloonSilently());
  for (let run = 0; run < 2; run++) {
    await bed.answer('/saloon/get_saloons', [{ _id: 'a' }]);
    await bed.answer('/saloon/get', room('a'));
  }
  await Promise.all(refreshes);
  bed.server.verify();
});

it('believes an event more than an answer to an older question', async () => {
  const live = TestBed.inject(LiveDesks);
  await open(['a'], { _id: 'd' }, { _id: 'e' });
  void saloons.fetchSaloon('a');
  // The event has a higher number than the question, so status and holder stand while the name
  // comes from the answer. Nothing was heard of e, so it takes the answer's status.
  live.setStatus('d', DeskStatus.held, 'Can');
  await bed.answer('/saloon/get', room('a', { _id: 'd', name: 'new' }, { _id: 'e', status: 2 }));
  expect(shown()).toEqual(['d1', 'e2']);
  expect(live.find('d')).toMatchObject({ name: 'new', locked_by: 'Can' });

  // Whoever freed the desk has closed the check that an older answer still shows.
  void saloons.fetchSaloon('a');
  live.setStatus('d', DeskStatus.free, '');
  await bed.answer('/saloon/get', room('a', { _id: 'd', status: 2, total_price: 80 }, { _id: 'e' }));
  expect(live.find('d')).toMatchObject({ status: 0, adisyon: { remaining_total: 0 } });

  // This till lets go; until the server has written that, it answers with the old status.
  live.setStatus('d', DeskStatus.held, 'Ayşe');
  let written = () => {};
  // As long as this promise is open, even an answer to a later question is compared with the old
  // status.
  live.setStatus('d', DeskStatus.free, '', { written: new Promise<void>((done) => (written = done)) });
  void saloons.fetchSaloon('a');
  // Status and holder are those from before the release, so this is no news; a different status
  // would be believed at once.
  const held = { _id: 'd', status: 1, locked_by: 'Ayşe' };
  await bed.answer('/saloon/get', room('a', held, { _id: 'e' }));
  expect(shown()).toEqual(['d0', 'e0']);
  // The end of the write sets a new limit, and the next question leaves after it, so its answer is
  // taken as it stands.
  written();
  await settle();
  void saloons.fetchSaloon('a');
  await bed.answer('/saloon/get', room('a', { _id: 'd', status: 2 }, { _id: 'e' }));
  expect(shown()).toEqual(['d2', 'e0']);
});
