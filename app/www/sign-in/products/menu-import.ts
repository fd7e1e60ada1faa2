import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { Refusal, ServerCalls, UPLOAD_WAIT_MS, silently } from '../../core/requests/server-calls';
import { Toasts } from '../../core/toasts/toasts';

const MAX_BYTES = 5 * 1024 * 1024;
const POLL_MS = 2500;

const refusals = [
  'FILE_REQUIRED',
  'FILE_TYPE',
  'FILE_TOO_LARGE',
  'BUSY',
  'TOO_MANY_REQUESTS',
  'NO_REST',
  'UPLOAD_FAILED',
];

/** The server's work on an uploaded menu, as it tells about it. */
export interface MenuImportJob {
  /** "running", "finished" or "error". */
  status: string;
  stage?: string;
  percent?: number;
  /** Products added. */
  basarili?: number;
  /** Rows refused. */
  hatali?: number;
  /** What went wrong with the file as a whole. */
  hata?: string;
  hatalar?: { row?: number; name?: string; hata?: string }[];
}

/** Sends a menu as a spreadsheet and follows the server while it reads it. */
@Injectable()
export class MenuImport {
  private readonly calls = inject(ServerCalls);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly screen = inject(DestroyRef);

  private readonly name = signal('');
  private readonly sending = signal(false);
  private readonly followed = signal<MenuImportJob | null>(null);
  readonly fileName = this.name.asReadonly();
  readonly uploading = this.sending.asReadonly();
  readonly job = this.followed.asReadonly();
  private readonly taken = signal(false);
  /** The server has taken a file from this screen, whose mistakes may have to be corrected. */
  readonly hasImported = this.taken.asReadonly();

  /** Ends with its job: answers that arrive later are of no use to anybody. */
  private following = new AbortController();

  constructor() {
    this.screen.onDestroy(() => this.following.abort());
  }

  async onFile(chooser: HTMLInputElement): Promise<void> {
    const file = chooser.files?.[0];
    // Choosing the same file again is a change too.
    chooser.value = '';
    if (!file) return;
    if (!file.name.toLowerCase().endsWith('.xlsx')) this.fail('FILE_TYPE');
    else if (file.size > MAX_BYTES) this.fail('FILE_TOO_LARGE');
    else await this.upload(file);
  }

  /** Makes room for another file. */
  again(): void {
    this.followed.set(null);
  }

  private async upload(file: File): Promise<void> {
    this.name.set(file.name);
    this.sending.set(true);
    this.followed.set(null);
    const body = new FormData();
    body.set('file', file);
    const options = { ownToast: true, waitMs: UPLOAD_WAIT_MS };
    let jobId = '';
    try {
      jobId = await this.calls.post(environment.menu_excel_url, body, readJobId, options);
    } catch (error) {
      this.fail(error instanceof Refusal ? error.message : 'UPLOAD_FAILED');
      return;
    } finally {
      this.sending.set(false);
    }
    this.taken.set(true);
    // Nobody watches any more: the server goes on alone.
    if (this.screen.destroyed) return;
    this.followed.set({ status: 'running', percent: 0 });
    this.startPoll(jobId);
  }

  private startPoll(jobId: string): void {
    this.following.abort();
    const { signal } = (this.following = new AbortController());
    const timer = setInterval(() => void this.poll(jobId, signal), POLL_MS);
    signal.addEventListener('abort', () => clearInterval(timer));
    void this.poll(jobId, signal);
  }

  private async poll(jobId: string, signal: AbortSignal): Promise<void> {
    const url = `${environment.menu_excel_url}/${encodeURIComponent(jobId)}`;
    const job = await this.calls.get(url, {}, readJob, silently).catch(() => undefined);
    // Polls overlap: a slow answer must not bring a finished job back to life.
    if (job === undefined || signal.aborted) return;
    this.followed.set(job);
    if (job?.status !== 'running') this.following.abort();
  }

  private fail(code: string): void {
    const known = refusals.includes(code) ? code : 'UPLOAD_FAILED';
    this.toasts.error(this.translations.text(`ONBOARDING.PRODUCTS.ERR.${known}`));
  }
}

function readJobId(data: unknown): string {
  const id = textOf(recordOf(data)?.['job_id']);
  if (!id) throw new Error('The import has no job');
  return id;
}

const readJob = (data: unknown): MenuImportJob | null => recordOf(data) as MenuImportJob | null;
