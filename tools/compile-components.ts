import { constructorParametersDownlevelTransform } from '@angular/compiler-cli/private/tooling';
import ts from 'typescript';
import type { Plugin } from 'vitest/config';

/**
 * Lets unit tests draw components. Each file is compiled by itself, as fast as any other: Angular's own step marks the
 * signal inputs, outputs and queries, and its compiler in the test does the rest. Style sheets are left out.
 */
export function compileComponents(): Plugin {
  return {
    name: 'compile-components',
    enforce: 'pre',
    transform: (code, id) =>
      /^@(Component|Directive)\(/m.test(code) ? compile(withTemplate(code), id) : null,
  };
}

/** Keeps every line at its number, for the traces of failed tests. */
function withTemplate(code: string): string {
  const [reference, file] = /\btemplateUrl: '(.+)'/.exec(code) ?? [];
  const inlined = reference
    ? `import template from '${file}?raw'; ${code.replace(reference, 'template')}`
    : code;
  return inlined.replace(/\bstyleUrls?: (\[[^\]]*\]|.+),/, (styles) => styles.replace(/./g, ''));
}

function compile(code: string, id: string) {
  const options: ts.CompilerOptions = {
    target: ts.ScriptTarget.ES2022,
    module: ts.ModuleKind.ESNext,
    experimentalDecorators: true,
    isolatedModules: true,
    noResolve: true,
    noLib: true,
    sourceMap: true,
  };
  const source = ts.createSourceFile(id, code, ts.ScriptTarget.ES2022, true);
  const result = { code: '', map: '' };
  const program = ts.createProgram([id], options, {
    ...ts.createCompilerHost(options),
    getSourceFile: (name) => (name === id ? source : undefined),
    writeFile: (name, text) => (result[name.endsWith('.map') ? 'map' : 'code'] = text),
  });
  const before = [constructorParametersDownlevelTransform(program)];
  program.emit(source, undefined, undefined, false, { before });
  return result;
}
