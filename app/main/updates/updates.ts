import type { AppUpdater } from 'electron-updater';
import type { SplashState } from '../../splash-bridge/splash-api.ts';
import { clearPendingUpdate, readPendingUpdate, writePendingUpdate } from './pending-update.ts';

export type UpdateClient = Pick<AppUpdater, 'on' | 'checkForUpdates' | 'quitAndInstall'>;

export const installingText = 'Yeni sürüm kuruluyor, Kavro kendiliğinden açılacak';
const checkEvery = 4 * 60 * 60_000;

/** Start-up waits for updates until this is over; from then on new versions only download, for the next start. */
type Phase = 'checking' | 'pending' | 'downloading' | 'installing' | 'over';

export class Updates {
  private phase: Phase = 'checking';
  /** Ends the phase, or begins the installation. */
  private limit?: NodeJS.Timeout;
  private downloaded: string | null = null;

  constructor(
    private readonly client: UpdateClient,
    private readonly shell: {
      dataFolder: string;
      version: string;
      splashState(state: SplashState): void;
      /** Clears the screen for the installer. */
      beforeInstall(): void;
      /** Opens the window that stays while the application is closed, and answers how to close it. */
      showInstallWaitWindow(): () => void;
      startupIsOver(): void;
      tellPages(version: string): void;
    },
  ) {
    client.on('update-available', () => {
      if (this.phase !== 'checking') return;
      clearTimeout(this.limit);
      this.phase = 'downloading';
      this.showProgress(0);
    });
    client.on('download-progress', ({ percent }) => {
      if (this.phase === 'downloading') this.showProgress(Math.min((percent || 0) / 100, 1));
    });
    client.on('update-not-available', () => {
      clearPendingUpdate(shell.dataFolder);
      this.finishStartupUpdate();
    });
    client.on('update-downloaded', ({ version }) => this.takeDownload(version ?? ''));
    client.on('error', (error) => {
      console.error('Güncelleme denetlenemedi:', error?.message);
      this.finishStartupUpdate();
    });
    setInterval(() => void this.check(), checkEvery).unref();
  }

  /** The version that has been downloaded in this run and will be installed at the next start. */
  get ready(): string | null {
    return this.downloaded;
  }

  startupUpdateCheck(): void {
    const { dataFolder, version, splashState } = this.shell;
    const pending = readPendingUpdate(dataFolder);
    if (pending?.version === version) clearPendingUpdate(dataFolder);

    if (pending?.tried && pending.version !== version) {
      // The installer ran and this is still the old version. The till has to open; the next start tries again.
      this.remember(pending.version);
      this.finishStartupUpdate();
    } else if (pending && pending.version !== version) {
      this.phase = 'pending';
      splashState({ text: `${installingText}…`, progress: null });
      this.limit = setTimeout(() => this.finishStartupUpdate(), 20_000);
    } else {
      splashState({ text: 'Güncellemeler denetleniyor…', progress: null });
      this.limit = setTimeout(() => this.finishStartupUpdate(), 4000);
    }
    void this.check();
  }

  /** Somebody wants to work now: the download goes on in the background. */
  openWithoutWaiting(): void {
    if (this.phase !== 'installing') this.finishStartupUpdate();
  }

  private async check(): Promise<void> {
    try {
      const answer = await this.client.checkForUpdates();
      // No answer: a copy of the application that cannot replace itself, so there is nothing to wait for.
      if (!answer) this.finishStartupUpdate();
      await answer?.downloadPromise;
    } catch {
      // The client's error event has told it.
    }
  }

  private takeDownload(version: string): void {
    this.downloaded = version;
    if (this.phase === 'over') {
      this.remember(version);
      this.shell.tellPages(version);
    } else if (this.phase !== 'installing') {
      this.installUpdateNow(version);
    }
  }

  private installUpdateNow(version: string): void {
    clearTimeout(this.limit);
    // Without this mark, an installer that always fails would keep the till from opening for good.
    if (!this.remember(version, true)) return this.finishStartupUpdate();
    this.phase = 'installing';
    this.shell.beforeInstall();
    this.shell.splashState({ text: `${installingText}…`, progress: null });
    const closeWaitWindow = this.shell.showInstallWaitWindow();
    this.client.on('error', closeWaitWindow);
    this.limit = setTimeout(() => this.client.quitAndInstall(true, true), 1500);
  }

  private finishStartupUpdate(): void {
    if (this.phase === 'over') return;
    clearTimeout(this.limit);
    this.phase = 'over';
    this.shell.splashState({ text: 'Kavro açılıyor…', progress: null });
    this.shell.startupIsOver();
  }

  private remember(version: string, tried?: boolean): boolean {
    try {
      writePendingUpdate(this.shell.dataFolder, { version, tried });
      return true;
    } catch (error) {
      console.error('Güncelleme kaydı yazılamadı:', error);
      return false;
    }
  }

  private showProgress(progress: number): void {
    this.shell.splashState({ text: 'Yeni sürüm indiriliyor', progress, later: true });
  }
}
