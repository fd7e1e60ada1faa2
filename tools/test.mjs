/*
 * Runs the checks of tools/test.ts once install has returned.
 */
import { install, run } from './install.mjs';

install();
run('tools/test.ts');
