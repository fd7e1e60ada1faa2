import type { BrowserContext } from '@playwright/test';
import { setTimeout as wait } from 'node:timers/promises';
import { readPaper } from '../../local-server/printers/paper.ts';
import type { Diary } from './diary.ts';
import type { Random } from './weather.ts';

interface Job {
  dataBase64: string;
  /** Its name. */
  job?: string;
}

interface Answer {
  ok: boolean;
  message?: string;
}

/** The kitchen's and the bar's printers, and the cash drawer. Now and then one has no paper, and says so. */
export class Printers {
  /** The tickets of new lines. */
  readonly tickets: string[] = [];
  /** Those of lines that were fired or held back. */
  readonly served: string[] = [];
  drawerOpened = 0;
  private readonly random: Random;
  private readonly diary: Diary;

  constructor(random: Random, diary: Diary) {
    this.random = random;
    this.diary = diary;
  }

  async connect(context: BrowserContext, isBad: () => boolean): Promise<void> {
    // What has a name comes out once, also when its page is loaded anew and asks again.
    const jobs = new Map<string, Promise<Answer>>();
    await context.exposeBinding('printHere', (_, request: Job) => {
      const { job = '' } = request;
      const answer = jobs.get(job) ?? this.print(request, isBad());
      if (job) jobs.set(job, answer);
      void answer.then(({ ok }) => ok || jobs.delete(job));
      return answer;
    });
    await context.addInitScript(() => {
      const print = (window as unknown as { printHere: (job: object) => Promise<object> }).printHere;
      Object.assign(window, { desktopApi: { printer: { print, getCableMap: async () => ({}) } } });
      localStorage.setItem('kavro.cash_drawer', JSON.stringify({ enabled: true, printer: 'Adisyon' }));
    });
  }

  private async print({ dataBase64 }: Job, isBad: boolean): Promise<Answer> {
    const luck = isBad ? this.random() : 1;
    const paper = readPaper(Buffer.from(dataBase64, 'base64'));
    const text = paper.replace(/[^\p{L}\p{N}.,:%/-]+/gu, ' ');
    if (luck < 0.2) await wait(this.random() * 2000);
    if (luck < 0.05) {
      this.diary.note('a printer', `has no paper for: ${text}`);
      return { ok: false, message: 'Kağıt yok' };
    }
    this.diary.note('a printer', `prints: ${text}`);
    if (paper.includes('the drawer opens')) this.drawerOpened++;
    else if (/│ +(MARSLA|BEKLET) +│/.test(paper)) this.served.push(paper);
    else if (paper.includes('Yeni siparis')) this.tickets.push(paper);
    return { ok: true };
  }
}
