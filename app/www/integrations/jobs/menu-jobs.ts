/*
 * Starts the menu job of a place on the server and follows it to its end, keeping what people see
 * in one signal. A start first turns away a place that is busy, lacks a code or has nothing to
 * send, then shows the job as sending and posts it. The answer and all later news go through the
 * same method, which turns them into a new MenuJob and toasts the end. Destroying the provider
 * aborts a shared signal, after which a pending start shows nothing more.
 */
import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { formatAppDate } from '../../core/formats/app-date';
import { TextParams } from '../../core/languages/translations';
import { MenuService } from '../../core/menus/menu.service';
import { LONG_WAIT_MS, NoAnswer, ServerCalls, silently } from '../../core/requests/server-calls';
import { ServerFailure } from '../../core/requests/server-failures';
import { Toasts } from '../../core/toasts/toasts';
import { PlatformWords } from '../platforms/platform-words';
import { MENU_ROADS, MenuPlace, MenuPlatform } from './menu-roads';
import { flattenMenuForPlatform } from './platform-menu';
import { ServerJob, followJob, isDone, isOver, readJob } from './server-job';

/** A menu on its way, as people see it. */
export interface MenuJob {
  readonly status: 'sending' | 'running' | 'done' | 'failed';
  readonly total: number;
  readonly processed: number;
  readonly failed: number;
  /** Why it failed, or why nothing is heard of it just now. */
  readonly message: string;
  /**
   * Set when the job turns done or failed, and null until then.
   */
  readonly endedAt: Date | null;
}

/**
 * The state from which a start sets out, and on which a failed start is built, so that its counts
 * are zero.
 */
const asked: MenuJob = { status: 'sending', total: 0, processed: 0, failed: 0, message: '', endedAt: null };

/**
 * The menus on their way between the till and the platforms, one for each place. A page of a platform provides it: when the
 * page is left, the server goes on alone.
 */
@Injectable()
export class MenuJobs {
  private readonly calls = inject(ServerCalls);
  private readonly menus = inject(MenuService);
  private readonly toasts = inject(Toasts);
  private readonly words = inject(PlatformWords);

  /**
   * Aborted once, when the injector that provides this service is destroyed; it serves the jobs of
   * all places on the page.
   */
  private readonly page = new AbortController();
  private readonly jobs = signal<ReadonlyMap<string, MenuJob>>(new Map());

  constructor() {
    inject(DestroyRef).onDestroy(() => this.page.abort());
  }

  /** Nothing until a menu has set out during this visit. */
  jobOf(place: MenuPlace): MenuJob | undefined {
    return this.jobs().get(keyOf(place));
  }

  /**
   * Covers the wait for the first answer too, so a second press cannot send the same menu twice.
   */
  isBusy(place: MenuPlace): boolean {
    const status = this.jobOf(place)?.status;
    return status === 'sending' || status === 'running';
  }

  /** How it stands, in a few words; '' before there is anything to say. */
  statusOf(place: MenuPlace): string {
    const job = this.jobOf(place);
    const say = (key: string, params?: TextParams) => this.say(place.platform, key, params);
    switch (job?.status) {
      case undefined:
        return '';
      case 'sending':
        return say('MENU_SENDING');
      case 'running': {
        const { processed, total } = job;
        // A total of 0 means that the amount is not known yet, so no "0 of 0" is shown.
        return total > 0 ? say('MENU_PROGRESS', { processed, total }) : say('MENU_PREPARING');
      }
      case 'done':
        return say('MENU_DONE_AT', { time: formatAppDate(job.endedAt, 'time') });
      case 'failed':
        return say('MENU_FAILED_SHORT');
    }
  }

  say(platform: MenuPlatform, key: string, params?: TextParams): string {
    return this.words.say(platform, key, params);
  }

  async start(place: MenuPlace): Promise<void> {
    const { platform, code, chain } = place;
    const { start, status, isSent, codeMissing } = MENU_ROADS[platform];
    // This works as a lock because nothing is awaited between here and the call that shows the job
    // as sending.
    if (this.isBusy(place)) return;
    // An empty chain is refused, but an undefined one passes, since not every place has one.
    // Platforms without codeMissing skip the check, and their code may be ''.
    if (codeMissing && (!code || chain === '')) return this.toasts.error(this.say(platform, codeMissing));
    // Stays undefined on the roads that bring a menu here, which skips the check for emptiness,
    // leaves menu_items out of the body and starts with a total of 0.
    const menu_items = isSent && flattenMenuForPlatform(this.menus.getMenusValue());
    if (menu_items && !menu_items.length) return this.toasts.info(this.say(platform, 'MENU_EMPTY'));

    this.show(place, { ...asked, total: menu_items ? menu_items.length : 0 });
    const body = {
      rest_id: this.calls.restId(),
      ...(code && { remote_id: code }),
      ...(chain && { chain_id: chain }),
      ...(menu_items && { menu_items }),
    };
    const options = { ownToast: true, waitMs: LONG_WAIT_MS };
    // A failure becomes an ordinary value here, so that the lines below can sort a job, a missing
    // job and a failure in one place.
    const job = await this.calls.post(start, body, readJob, options).catch((error: ServerFailure) => error);
    // The page went away during the wait, so neither job nor toast may follow.
    if (this.page.signal.aborted) return;
    if (!job || job instanceof ServerFailure) {
      // It may be on its way all the same, and may set out twice.
      const message = job instanceof NoAnswer ? 'MENU_START_UNSURE' : 'MENU_SYNC_START_FAILED';
      return this.show(place, { ...asked, ...ended('failed'), message: this.say(platform, message) });
    }
    // The first answer may already be the end, as with a refused store; then it is told here and
    // nothing is followed.
    this.hear(place, job);
    const ask = () => this.calls.get(status, { job_id: job.id }, readJob, silently);
    if (!isOver(job) && job.id) await followJob(ask, (news) => this.hear(place, news), this.page.signal);
  }

  private hear(place: MenuPlace, news: ServerJob | ServerFailure): void {
    const say = (key: string, params?: TextParams) => this.say(place.platform, key, params);
    if (news instanceof ServerFailure) {
      // Without an answer the job may still be going on, so it keeps its status and counts and
      // only gains a message. Another failure ends it. The next news replaces the message.
      const isOpen = news instanceof NoAnswer;
      const message = say('MENU_SYNC_STATUS_FAILED');
      return this.show(place, { ...this.jobOf(place)!, ...(!isOpen && ended('failed')), message });
    }
    const { total, failed } = news;
    const message = isOver(news) ? news.message : '';
    // A finished job fills its bar even if the server counted short: 118 processed of 120 becomes
    // 120.
    const processed = isDone(news) ? Math.max(news.processed, total) : news.processed;
    const job = { status: 'running', total, processed, failed, message, endedAt: null } as const;
    if (!isOver(news)) return this.show(place, job);
    this.show(place, { ...job, ...ended(isDone(news) ? 'done' : 'failed') });
    // Counts what arrived: 120 processed with 3 failed says 117.
    if (isDone(news)) this.toasts.success(say('MENU_SYNC_DONE_N', { count: processed - failed }));
    else this.toasts.error(message || say('MENU_SYNC_FAILED'));
  }

  private show(place: MenuPlace, job: MenuJob): void {
    // A new Map is needed, because a signal given the same object back would not tell its readers.
    // The former job of the same place is replaced.
    this.jobs.update((jobs) => new Map([...jobs, [keyOf(place), job]]));
  }
}

/**
 * Name, text and chain play no part, so two places with the same platform and code share one job,
 * such as "trendyol 4021".
 */
const keyOf = ({ platform, code }: MenuPlace): string => `${platform} ${code}`;

const ended = (status: 'done' | 'failed') => ({ status, endedAt: new Date() });
