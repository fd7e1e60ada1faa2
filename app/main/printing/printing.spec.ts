import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type AddressInfo, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { StandInPrinter, type Manners } from '../../../local-server/printers/printers.ts';
import { ProgramFailed, type Computer } from '../computer.ts';
import { listInstalledPrinters } from './installed-printers.ts';
import { enqueuePrint } from './print-queue.ts';
import { printReceipt } from './print-request.ts';
import { readPrinterMap, setPrinter } from './printer-map.ts';
import { sendTcp } from './tcp-printer.ts';

const base64 = (text: string) => Buffer.from(text).toString('base64');
/** Of who knows that the printer is gone. */
const impatient = { job: 200, afterwards: 50 };
let computer: Computer;

beforeEach(() => {
  // Failed prints are logged, and many tests here fail on purpose.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // A new data folder keeps one test's printer map out of the next. By default each command
  // succeeds with empty output.
  computer = {
    platform: 'linux',
    dataFolder: mkdtempSync(join(tmpdir(), 'kavro-')),
    run: vi.fn(async () => ''),
  };
});

describe('a network printer', () => {
  let server: Server;
  let port: number;
  const connections: Socket[] = [];

  beforeEach(async () => {
    // Paused sockets read nothing, so a large job gets stuck; half-open ones stay open on the
    // printer's side after the till has ended its own.
    server = createServer({ allowHalfOpen: true, pauseOnConnect: true }, (socket) =>
      connections.push(socket),
    );
    // Port 0 lets the system pick a free one, which is read back below.
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    ({ port } = server.address() as AddressInfo);
  });
  afterEach(() => {
    // Open connections would keep the server from closing. Splicing also empties the shared array,
    // so that counts start at zero.
    connections.splice(0).forEach((socket) => socket.destroy());
    server.close();
  });

  it('holds up its own queue only until it has failed', async () => {
    const key = 'tcp:stuck';
    // More than the socket buffers are expected to hold, so sending stalls until patience runs
    // out.
    const tooMuch = new Uint8Array(40_000_000);
    const stuck = enqueuePrint(key, () => sendTcp('127.0.0.1', port, tooMuch, { patience: impatient }));
    const next = enqueuePrint(key, async () => connections.length);
    // Goes to another key than the stuck job and so gets through while that one is still waiting.
    expect(await print('127.0.0.1')).toEqual({ ok: true });
    await expect(stuck).rejects.toThrow(
      'Yazıcı yanıt vermedi (127.0.0.1). Yazıcının açık ve aynı ağda olduğunu kontrol edin.',
    );
    // Had it not waited, it would have counted 0. It sees 2: the stuck connection and that of the
    // print between.
    expect(await next).toBe(2);
  });

  it('prints once what a page asks for again after its reload, unless that has failed', async () => {
    const job = `ticket Mutfak`;
    const again = () =>
      printReceipt({ ip: '127.0.0.1', port, dataBase64: base64('x'), job }, computer, impatient);
    // With nobody listening the first try fails, and a failed job is forgotten, so the same name
    // may be tried again.
    server.close();
    expect(await again()).toMatchObject({ ok: false });
    server.listen(port, '127.0.0.1');
    // Both calls share one promise, and the later call gets it as well, hence a single connection
    // for three successes.
    expect(await Promise.all([again(), again()])).toEqual([{ ok: true }, { ok: true }]);
    expect(await again()).toEqual({ ok: true });
    expect(connections).toHaveLength(1);
  });

  it('is asked again by a slow computer that it has hung up on', async () => {
    // Printer and till share one thread here. Blocking it for 200 ms after the hang-up keeps the
    // till from hearing of it at once, as on a slow computer.
    const hangUpUnheard = (socket: Socket) => {
      socket.destroy();
      const until = performance.now() + 200;
      while (performance.now() < until);
    };
    // Applies to the first connection alone, so the second try gets through. After 20 ms the timer
    // calls setImmediate with the function and its socket.
    server.once('connection', (socket) => setTimeout(setImmediate, 20, hangUpUnheard, socket));
    expect(await print('127.0.0.1')).toEqual({ ok: true });
    expect(connections).toHaveLength(2);
  });

  it('is hung up on when it never does so itself', async () => {
    await sendTcp('127.0.0.1', port, Buffer.from('x'), { patience: { job: 5000, afterwards: 50 } });
    const [printer] = connections;
    const hungUp = new Promise((resolve) => printer.on('error', resolve));
    // The paused socket doesn't notice a hang-up by itself. Writing to a closed connection brings
    // back a reset, which arrives as the error awaited here; without a hang-up the test would time
    // out.
    const talk = setInterval(() => printer.write('status'), 100);
    await hungUp;
    clearInterval(talk);
  });

  // The port is read at the call, since each test has a server of its own.
  const print = (ip: string) => printReceipt({ ip, port, dataBase64: base64('x') }, computer);
});

describe('a printer that serves one connection at a time', () => {
  const papers: string[] = [];
  let printer: StandInPrinter;

  beforeEach(async () => {
    papers.length = 0;
    // Keeps the word before the digit and the digit: "Other Kitchen 1" is noted as "Kitchen 1".
    printer = new StandInPrinter('Mutfak', '127.0.0.1', (paper) => papers.push(paper.match(/\w+ \d/)![0]));
    await printer.start(0);
  });
  afterEach(() => printer.become('gone'));

  // Passing undefined as patience selects the default of 8000 and 100.
  const print = (text: string, by = printReceipt, patience = { job: 8000, afterwards: 100 }) =>
    by({ ip: '127.0.0.1', port: printer.port, dataBase64: base64(text) }, computer, patience);
  const tickets = ['Kitchen 1', 'Bar 2'];

  const unreachable = {
    ok: false,
    message: 'Yazıcıya bağlanılamadı (127.0.0.1): ECONNREFUSED',
    code: 'UNREACHABLE',
    values: { printer: '127.0.0.1', reason: 'ECONNREFUSED' },
  };

  it.each<[string, Partial<Manners> | 'gone', said: object, onPaper: string[]]>([
    ['refuses others', { busy: 'refuses' }, { ok: true }, tickets],
    ['resets others', { busy: 'resets' }, { ok: true }, tickets],
    ['hangs up on others', { busy: 'hangs up' }, { ok: true }, tickets],
    ['never hangs up', { afterwards: 'waits for the till' }, { ok: true }, tickets],
    ['resets after printing', { busy: 'resets', afterwards: 'resets' }, { ok: true }, tickets],
    ['is gone', 'gone', unreachable, []],
  ])('gets two tickets and %s', async (_, manners, said, onPaper) => {
    const isGone = manners === 'gone';
    await (isGone ? printer.become('gone') : printer.become('one connection', manners));
    const patience = isGone ? impatient : undefined;
    // Both tickets are asked for at once; the queue for this address must keep them in that order.
    const answers = await Promise.all(tickets.map((ticket) => print(ticket, printReceipt, patience)));
    expect(answers).toEqual([said, said]);
    // Polled, because paper may arrive after the answer.
    await expect.poll(() => papers).toEqual(onPaper);
  });

  it('prints also what had to wait for many others', async () => {
    await printer.become('one connection');
    const many = ['Kitchen 1', 'Kitchen 2', 'Kitchen 3', 'Kitchen 4'];
    // All share one queue, so the fourth waits for three others, and the order on paper must still
    // match.
    await Promise.all(many.map((ticket) => print(ticket, printReceipt, { job: 700, afterwards: 100 })));
    await expect.poll(() => papers).toEqual(many);
  });

  it('prints what two tills send at once', async () => {
    await printer.become('one connection', { busy: 'hangs up' });
    // A fresh import has its own queue and its own known jobs. The two copies can't wait for each
    // other, just like two tills on one printer.
    vi.resetModules();
    const other = await import('./print-request.ts');
    const answers = tickets.flatMap((ticket) => [
      print(ticket),
      print(`Other ${ticket}`, other.printReceipt),
    ]);
    expect(await Promise.all(answers)).toEqual(Array(4).fill({ ok: true }));
    // Sorted, as the order between the two tills is not fixed.
    await expect.poll(() => papers.toSorted()).toEqual([...tickets, ...tickets].toSorted());
  });
});

it.each([
  ['no address', { ip: ' ' }, 'Yazıcı adresi boş.'],
  ['no content', { dataBase64: '' }, 'Yazdırılacak içerik boş.'],
  [
    'a USB printer that this computer does not know',
    { ip: '127.0.1.4' },
    /^Bu bilgisayarda bu yazıcı için USB/,
  ],
  ['port 0', { port: 0 }, 'Yazıcı portu geçersiz.'],
  ['port 65536', { port: 65536 }, 'Yazıcı portu geçersiz.'],
  ['half a port', { port: 9100.5 }, 'Yazıcı portu geçersiz.'],
])('refuses %s', async (_, part, message) => {
  // Each case spoils one part of an otherwise acceptable request, so its message shows which check
  // stopped it.
  const answer = await printReceipt({ ip: '127.0.0.1', port: 1, dataBase64: base64('x'), ...part }, computer);
  expect(answer).toMatchObject({ ok: false, message: expect.stringMatching(message) });
});

describe('an installed printer', () => {
  // Port -1 would be refused for a network printer; a success therefore proves that the map is
  // asked before the port is checked.
  const print = (ip: string, text = 'Çay\n') =>
    printReceipt({ ip, port: -1, dataBase64: base64(text) }, computer);

  it('is found through the map, whatever its address looks like', async () => {
    setPrinter(computer.dataFolder, ' 10.0.0.5 ', 'TM-T20 & more');
    expect(await print('10.0.0.5')).toEqual({ ok: true });
    expect(computer.run).toHaveBeenCalledWith('lp', ['-d', 'TM-T20 & more', '-o', 'raw'], {
      timeoutMs: 30_000,
      input: Buffer.from('Çay\n'),
    });
    // An empty address changes nothing, while a blank printer name removes the entry.
    expect(setPrinter(computer.dataFolder, '', 'x')).toEqual({ '10.0.0.5': 'TM-T20 & more' });
    expect(setPrinter(computer.dataFolder, '10.0.0.5', ' ')).toEqual({});
    // Every object inherits a member of this name, so a lookup that didn't ask for own keys would
    // take it for a printer.
    expect(await print('constructor')).toMatchObject({ ok: false });
  });

  it.each(['["a"]', 'null', '{"half', ''])('is unknown while the map holds %j', (content) => {
    writeFileSync(join(computer.dataFolder, 'printer-map.json'), content);
    expect(readPrinterMap(computer.dataFolder)).toEqual({});
  });

  it('gets its bytes through the script on Windows, one job at a time', async () => {
    const jobs: string[] = [];
    let running = 0;
    const run = async (_command: string, args: string[]) => {
      // Two different printers, yet a second job must not start before the first has ended. A
      // failure here rejects the job and shows up in the answers.
      expect(++running).toBe(1);
      const value = (name: string) => args[args.indexOf(name) + 1];
      const script = readFileSync(value('-File'), 'utf8');
      for (const name of ['Printer', 'Data', 'Library']) expect(script).toContain(`[string] $${name}`);
      jobs.push(`${value('-Printer')}: ${readFileSync(value('-Data'), 'utf8')}`);
      // Leaves time for a job that doesn't wait to start and raise the counter to 2.
      await wait(5);
      running--;
      if (value('-Printer') === 'Bar')
        throw new ProgramFailed(new Error('exit 1'), '\r\n Yazıcı yok \r\nat line 3');
      return '';
    };
    computer = { ...computer, platform: 'win32', run };
    setPrinter(computer.dataFolder, '127.0.1.1', 'Bar');
    setPrinter(computer.dataFolder, '127.0.1.2', 'Mutfak "2"');

    const answers = await Promise.all([print('127.0.1.1', 'one'), print('127.0.1.2', 'two')]);
    expect(answers).toEqual([
      {
        ok: false,
        message: expect.stringMatching(/^USB yazıcıya gönderilemedi \(Bar\)\./),
        code: 'NOT_SENT',
        values: { printer: 'Bar', reason: 'Yazıcı yok' },
      },
      { ok: true },
    ]);
    // The second job ran although the first had failed, and the quotes in its printer's name
    // arrived unchanged.
    expect(jobs).toEqual(['Bar: one', 'Mutfak "2": two']);
  });

  it('says on Windows, too, why its script can’t be laid out', async () => {
    computer = { ...computer, platform: 'win32' };
    setPrinter(computer.dataFolder, '127.0.1.1', 'Bar');
    // A folder where the script belongs makes writing it fail with EISDIR.
    mkdirSync(join(computer.dataFolder, 'kavro-rawprint-v1.ps1'));
    const values = { printer: 'Bar', reason: expect.stringMatching('EISDIR') };
    expect(await print('127.0.1.1')).toMatchObject({ code: 'NOT_SENT', values });
  });

  // On Linux the name follows the colon; in the Windows registry value it ends at the first comma,
  // so both outputs give TM-T20.
  it.each([
    ['linux', 'system default destination: TM-T20\n'],
    ['win32', '\r\n    Device    REG_SZ    TM-T20,winspool,Ne01:\r\n'],
  ] as const)('is listed with the default one marked (%s)', async (platform, output) => {
    const find = async () => [
      { name: 'TM-T20', displayName: '' },
      { name: 'pdf', displayName: 'Print to PDF' },
    ];
    expect(await listInstalledPrinters(find, { ...computer, platform, run: async () => output })).toEqual({
      printers: [
        { name: 'TM-T20', displayName: 'TM-T20', isDefault: true },
        { name: 'pdf', displayName: 'Print to PDF', isDefault: false },
      ],
    });
  });
});
