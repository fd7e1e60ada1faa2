/*
 * Tests the paged list against a server played by hand: every request is recorded with its
 * question and skip, and stays open until the test answers or fails it. This lets answers overtake
 * each other, and rows change while a request is on its way.
 */
import { expect, it } from 'vitest';
import { Page, PagedList } from './paged-list';

interface Asked {
  question: string;
  skip: number;
  answer: (rows: string, hasMore?: boolean) => Promise<void>;
  fail: () => Promise<void>;
}

/** A list whose server answers when the test says so; each letter is a row. */
function listOfLetters() {
  const asked: Asked[] = [];
  const list = new PagedList<string, string>(
    (question, skip) =>
      new Promise<Page<string>>((resolve, reject) => {
        // A timer fires after the pending promise callbacks, so whoever awaits it sees the list
        // with the answer already worked in.
        const settled = () => new Promise<void>((done) => setTimeout(done));
        asked.push({
          question,
          skip,
          answer: (rows, hasMore = true) => (resolve({ rows: [...rows], hasMore }), settled()),
          fail: () => (reject(new Error('lost')), settled()),
        });
      }),
    (row) => row,
  );
  return { list, asked, shown: () => list.rows().join('') };
}

// The second question raises the turn to 2, so the late answer to turn 1 is dropped.
it('shows the answer to the newest question, in whatever order answers come', async () => {
  const { list, asked, shown } = listOfLetters();
  void list.ask('a');
  void list.ask('ay');
  await asked[1]!.answer('xy');
  await asked[0]!.answer('old');
  expect([shown(), list.isLoading()]).toEqual(['xy', false]);
});

it('asks further pages as the first one, counts from what the server gave, and shows nobody twice', async () => {
  const { list, asked, shown } = listOfLetters();
  void list.ask('q');
  // Returns without asking, since the first page is still loading.
  await list.more();
  await asked[0]!.answer('abc');
  void list.more();
  await list.more();
  await asked[1]!.answer('cd', false);
  await list.more();
  // The second page starts at 3, after 'abc'. Its 'c' is known already and is left out, and after
  // hasMore false no third request leaves.
  expect(asked.map(({ question, skip }) => `${question}${skip}`)).toEqual(['q0', 'q3']);
  expect(shown()).toBe('abcd');
});

it('keeps its rows when a page fails, and tries that page again', async () => {
  const { list, asked, shown } = listOfLetters();
  void list.ask('q');
  await asked[0]!.answer('ab');
  void list.more();
  await asked[1]!.fail();
  expect([shown(), list.failure()]).toEqual(['ab', new Error('lost')]);
  void list.more();
  await asked[2]!.answer('c', false);
  expect([shown(), list.failure(), asked[2]!.skip]).toEqual(['abc', null, 2]);
  void list.ask('p');
  await asked[3]!.fail();
  // A failed first page leaves hasMore false; the failure alone allows this attempt, again from 0.
  void list.more();
  expect(asked[4]!.skip).toBe(0);
});

// Three rows were read. Deleting 'a' lowers the count to 2, while 'n' does not raise it, as no
// page brought it. When the server sends 'n' later, it is not shown again.
it('misses nobody after one is gone, and shows first who was added', async () => {
  const { list, asked, shown } = listOfLetters();
  void list.ask('q');
  await asked[0]!.answer('abc');
  list.update('a');
  list.putFirst('n');
  void list.more();
  await asked[1]!.answer('dn');
  expect([shown(), asked[1]!.skip]).toEqual(['nbcd', 2]);
});

// 'n' is put before the first answer's rows. 'b' is deleted after the second request left, so it
// is filtered out of 'bcd'; 'c' is a duplicate, and only 'd' is new.
it('knows better than an answer that left before who was added and who is gone', async () => {
  const { list, asked, shown } = listOfLetters();
  void list.ask('q');
  list.putFirst('n');
  await asked[0]!.answer('abc');
  void list.more();
  list.update('b');
  await asked[1]!.answer('bcd', false);
  expect(shown()).toBe('nacd');
});

// Unlike ask, again keeps the rows while loading. The answer then replaces them instead of being
// appended, so 'b' stands there once.
it('asks the same again after a change, and keeps what it shows until the answer is there', async () => {
  const { list, asked, shown } = listOfLetters();
  void list.ask('q');
  await asked[0]!.answer('ab');
  list.update('a');
  void list.again();
  expect(shown()).toBe('b');
  await asked[1]!.answer('nb');
  expect(shown()).toBe('nb');
});
