import { execFile } from 'node:child_process';

/** The computer that the shell runs on, as far as its devices need it. */
export interface Computer {
  platform: NodeJS.Platform;
  /** The shell's own folder of this user. */
  dataFolder: string;
  run: RunProgram;
}

/** Runs a program to its end and answers what it printed; values reach it as arguments, never through a command line. */
export type RunProgram = (
  command: string,
  args: string[],
  options: { timeoutMs: number; input?: Uint8Array },
) => Promise<string>;

export class ProgramFailed extends Error {
  /** What the program said about it, else how it ended. */
  readonly reason: string;

  constructor(cause: Error, errorOutput: string) {
    super(cause.message, { cause });
    this.reason = errorOutput.trim() || cause.message;
  }
}

export const runProgram: RunProgram = (command, args, { timeoutMs, input }) =>
  new Promise((resolve, reject) => {
    const child = execFile(
      command,
      args,
      { timeout: timeoutMs, windowsHide: true, encoding: 'utf8' },
      (error, output, errorOutput) =>
        error ? reject(new ProgramFailed(error, errorOutput)) : resolve(output),
    );
    // A program that ends without reading breaks the pipe; its exit already tells why.
    child.stdin?.on('error', () => {});
    child.stdin?.end(input);
  });

/** The first line that says something: the rest of an error's output is about where in a script it happened. */
export function firstLine(error: unknown): string {
  const text = error instanceof ProgramFailed ? error.reason : String((error as Error)?.message ?? error);
  return (
    text
      .split(/\r?\n/)
      .map((line) => line.trim())
      .find(Boolean) ?? ''
  );
}
