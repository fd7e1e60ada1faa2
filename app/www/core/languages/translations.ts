import { Injectable, Pipe, PipeTransform, computed, inject, signal } from '@angular/core';

export type Dictionary = { readonly [key: string]: string | Dictionary };
export type TextParams = Record<string, string | number | null | undefined>;

type Texts = ReadonlyMap<string, string>;

/**
 * The texts of the interface. A key is the dotted path to its text; whoever reads one in a template, a
 * `computed` or an `effect` follows the language. Loading dictionaries is `LanguageService`'s concern.
 */
@Injectable({ providedIn: 'root' })
export class Translations {
  private readonly current = signal<{ language: string; texts: Texts; isWhole: boolean }>({
    language: 'tr',
    texts: new Map(),
    isWhole: true,
  });
  /** Stands in for what the current dictionary lacks; null until a text was missing. */
  private readonly turkish = signal<Texts | null>(null);
  private fillGaps = () => {};

  readonly language = computed(() => this.current().language);
  readonly isWhole = computed(() => this.current().isWhole);
  private readonly plurals = computed(() => new Intl.PluralRules(this.language()));

  /** A text that a part of a dictionary lacks is empty until the whole one is there. */
  use(language: string, dictionary: Dictionary, isWhole = true): void {
    this.current.set({ language, texts: flatten(dictionary), isWhole });
    this.turkish.set(language === 'tr' ? new Map() : null);
  }

  useForGaps(turkish: Dictionary): void {
    this.turkish.set(flatten(turkish));
  }

  /** `fillGaps` is called, perhaps often, while a text is missing that can still be loaded. */
  whenMissing(fillGaps: () => void): void {
    this.fillGaps = fillGaps;
  }

  has(key: string): boolean {
    return this.current().texts.has(key);
  }

  /**
   * The text with its `{{placeholders}}` filled; a key without a text comes back as it is. Where one thing is said
   * otherwise than many, `KEY_ONE` stands beside `KEY`, and the parameter `count` decides, or `n` where that one
   * is written out already.
   */
  text(key: string, params?: TextParams): string {
    const { texts } = this.current();
    const one = this.isOne(params) ? texts.get(`${key}_ONE`) : undefined;
    const text = one ?? texts.get(key) ?? this.missingText(key);
    return text === undefined ? key : fillPlaceholders(text, params);
  }

  private isOne(params?: TextParams): boolean {
    const count = [params?.['count'], params?.['n']].find((each) => typeof each === 'number');
    return count !== undefined && this.plurals().select(count) === 'one';
  }

  private missingText(key: string): string | undefined {
    // Without a path it is no key but a name, such as a theme's.
    if (!key.includes('.')) return undefined;
    const isWhole = this.isWhole();
    const turkish = this.turkish();
    // Not at once: a text may be read while the screen is drawn, when nothing may change.
    if (!isWhole || !turkish) queueMicrotask(() => this.fillGaps());
    return isWhole ? turkish?.get(key) : '';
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

function fillPlaceholders(text: string, params: TextParams = {}): string {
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
