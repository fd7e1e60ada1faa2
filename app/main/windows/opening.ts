/** Shows the main window once its page has drawn its first screen and the update phase has ended, in either order. */
export class Opening {
  private pageIsReady = false;
  private updatesAreDone = false;
  private patience?: NodeJS.Timeout;

  constructor(private readonly showMainWindow: () => void) {}

  /** The windows have just been created. A page that never reports is shown after 10 seconds all the same. */
  begin(): void {
    this.pageIsReady = false;
    clearTimeout(this.patience);
    this.patience = setTimeout(() => this.pageReady(), 10_000);
  }

  pageReady(): void {
    clearTimeout(this.patience);
    this.pageIsReady = true;
    this.maybeShowMain();
  }

  updatesDone(): void {
    this.updatesAreDone = true;
    this.maybeShowMain();
  }

  private maybeShowMain(): void {
    if (this.pageIsReady && this.updatesAreDone) this.showMainWindow();
  }
}
