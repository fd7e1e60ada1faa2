import type { Reporter, Suite, TestCase } from '@playwright/test/reporter';

/** Closes the run with a plain count, and names what a busy machine made fail at first or nobody could try. */
export default class ClosingLine implements Reporter {
  private tests: TestCase[] = [];

  onBegin(_config: unknown, suite: Suite): void {
    this.tests = suite.allTests();
  }

  onEnd(): void {
    const of = (outcome: ReturnType<TestCase['outcome']>) =>
      this.tests.filter((test) => test.outcome() === outcome);
    const late = of('flaky');
    for (const test of late) console.log(`Passed at the second try only: ${test.title}`);
    const reasons = of('skipped').flatMap(({ annotations }) =>
      annotations.map(({ description }) => description),
    );
    for (const reason of new Set(reasons)) console.log(`Skipped: ${reason}`);
    const passed = of('expected').length + late.length;
    console.log(`\n${passed} passed, ${of('unexpected').length} failed, ${of('skipped').length} skipped`);
  }

  printsToStdio(): boolean {
    return true;
  }
}
