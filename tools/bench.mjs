/*
 * Calls `install` before it hands the TypeScript benchmark to `run`.
 */
import { install, run } from './install.mjs';

install();
run('tools/bench.ts');
