import { Injectable, Pipe, PipeTransform, computed, inject, signal } from '@angular/core';

export type Dictionary = { readonly [key: string]: string | Dictionary };
export type TextParams = Record<string, string | number | null | undefined>;

/**
 * The texts of the interface. A key is the dotted path to its text; whoever reads one in a template, a
 * `computed` or an `effect` follows the language. Loading dictionaries is `LanguageService`'s concern.
 */
@Injectable({ providedIn: 'root' })
export class Translations {
  private readonly current = signal<{ language: string; texts: ReadonlyMap<string, string> }>({
    language: 'tr',
    texts: new Map(),
  });

  readonly language = computed(() => this.current().language);

  use(language: string, dictionary: Dictionary): void {
    this.current.set({ language, texts: flatten(dictionary) });
  }

  has(key: string): boolean {
    return this.current().texts.has(key);
  }

  /** The text with its `{{placeholders}}` filled; a key without a text comes back as it is. */
  text(key: string, params?: TextParams): string {
    const text = this.current().texts.get(key);
    return text === undefined ? key : fillPlaceholders(text, params);
  }
}

/** Impure, so that every text on the screen follows a change of language. */
@Pipe({ name: 'translate', pure: false })
export class TranslatePipe implements PipeTransform {
  private readonly translations = inject(Translations);

  transform(key: string, params?: TextParams): string {
    return this.translations.text(key, params);
  }
}

export function fillPlaceholders(text: string, params: TextParams = {}): string {
  return text.replace(/\{\{\s*(\w+)\s*\}\}/g, (whole, name: string) => String(params[name] ?? whole));
}

function flatten(
  dictionary: Dictionary,
  prefix = '',
  texts = new Map<string, string>(),
): Map<string, string> {
  for (const [key, value] of Object.entries(dictionary)) {
    if (typeof value === 'string') texts.set(prefix + key, value);
    else flatten(value, `${prefix}${key}.`, texts);
  }
  return texts;
}
