/** Something that a session does again and again. Started twice, it runs once. */
export class RepeatedTask {
  private timer?: ReturnType<typeof setInterval>;

  constructor(
    private readonly everyMs: number,
    private readonly task: () => unknown,
  ) {}

  /** For the first time after a whole period. */
  start(): void {
    this.timer ??= setInterval(() => void this.task(), this.everyMs);
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }
}
