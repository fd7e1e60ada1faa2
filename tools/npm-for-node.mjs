// Runs inside npm, which leaves out optional packages that the machine's own Node couldn't run. Some of them are needed,
// and run on the Node that is among the packages: npm takes itself to be on that one.
import { readFileSync } from 'node:fs';

const { optionalDependencies } = JSON.parse(
  readFileSync(new URL('../package.json', import.meta.url), 'utf8'),
);
Object.defineProperty(process, 'version', { value: `v${Object.values(optionalDependencies)[0]}` });

// npm 9 looks for the C library under a wrong name, and takes no package that asks for one.
const { report } = process;
const getReport = report.getReport.bind(report);
report.getReport = () => {
  const found = getReport();
  found.header.glibcRuntimeVersion = found.header.glibcVersionRuntime;
  return found;
};
