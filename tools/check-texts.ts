import { existsSync, globSync, readFileSync } from 'node:fs';

/** Holds that the dictionaries agree with each other, and that they have every text that the code names and no other. */
type Texts = Map<string, string>;
const folder = 'app/www/assets/i18n';
const problems: string[] = [];

const base = { tr: whole('tr'), en: whole('en'), fr: whole('fr') };
compare('tr', base.tr, { en: base.en, fr: base.fr });

for (const sector of ['retail', 'beauty_salon', 'cosmetics_store']) {
  const overlay = (language: string) => read(`${folder}/sector/${sector}.${language}.json`);
  const own = { tr: overlay('tr'), en: overlay('en'), fr: overlay('fr') };
  compare(`${sector}.tr`, own.tr, { en: own.en, fr: own.fr });
  for (const key of own.tr.keys())
    if (!base.tr.has(key)) problems.push(`${sector}: ${key} stands in no base dictionary`);
  for (const language of ['tr', 'en', 'fr'] as const) {
    // Who rewrites a text rewrites its sector's wordings as well, or a shop goes on reading what no longer holds.
    for (const [key, text] of own[language])
      if (base[language].has(key) && placeholders(text) !== placeholders(base[language].get(key)))
        problems.push(`${sector}.${language}: ${key} has other placeholders than the base dictionary`);
    for (const one of [...own[language].keys()].map((key) => `${key}_ONE`))
      if (base[language].has(one) && !own[language].has(one))
        problems.push(`${sector}.${language}: ${one} is missing, and would come from the base dictionary`);
  }
}

// A key in the code is a quoted upper-case path, or one of the server's error keys. Keys that are put together
// at run time end in a dot or an underscore here and have to begin at least one text.
const keys = [...base.tr.keys()];
const named = new Set<string>();
// The receipts take their group whole.
const beginnings = new Set(['RECEIPT.']);
for (const file of globSync('app/www/**/*.{ts,html}')) {
  if (file.endsWith('.spec.ts')) continue;
  for (const [, key, end] of readFileSync(file, 'utf8').matchAll(
    /['"`]((?:[A-Z][A-Z0-9_]*|api\.error\w*)\.(?:\w+\.)*\w*)(?=(['"`$]))/g,
  )) {
    const isBeginning = end === '$' || /[._]$/.test(key);
    (isBeginning ? beginnings : named).add(key);
    const isKnown = isBeginning ? keys.some((each) => each.startsWith(key)) : base.tr.has(key);
    // "STEP." alone is the middle of a longer key.
    if (!isKnown && !/^\w+\.$/.test(key)) problems.push(`${file}: no text for ${key}`);
  }
}
// The storm knows the tills' messages and buttons by their texts.
for (const file of globSync('tools/storm/*.ts'))
  for (const [, key] of readFileSync(file, 'utf8').matchAll(/'([A-Z][A-Z0-9_]*(?:\.\w+)+)'/g))
    if (!base.tr.has(key)) problems.push(`${file}: no text for ${key}`);
const begins = [...beginnings];
for (const key of keys)
  if (!named.has(key.replace(/_ONE$/, '')) && !named.has(key) && !begins.some((each) => key.startsWith(each)))
    problems.push(`nobody shows ${key}`);

if (problems.length) {
  console.log(problems.slice(0, 200).join('\n'));
  console.log(`${problems.length} problems with texts`);
  process.exit(1);
}

/** A group of texts stands in one of the two files, so that everybody finds it. */
function whole(language: string): Texts {
  const [first, rest] = [read(`${folder}/sign-in/${language}.json`), read(`${folder}/${language}.json`)];
  const groupOf = (key: string) => key.split('.')[0];
  const groups = new Set([...first.keys()].map(groupOf));
  for (const group of new Set([...rest.keys()].map(groupOf)))
    if (groups.has(group)) problems.push(`${language}: ${group} belongs into ${folder}/sign-in`);
  return new Map([...first, ...rest]);
}

function read(path: string): Texts {
  const texts: Texts = new Map();
  const walk = (value: unknown, key: string) => {
    if (typeof value === 'string') texts.set(key, value);
    else if (value && typeof value === 'object')
      for (const [name, inner] of Object.entries(value)) walk(inner, key ? `${key}.${name}` : name);
  };
  if (existsSync(path)) walk(JSON.parse(readFileSync(path, 'utf8')), '');
  else problems.push(`${path} is missing`);
  return texts;
}

function placeholders(text = ''): string {
  return [...text.matchAll(/\{\{\s*(\w+)\s*\}\}/g)]
    .map((hit) => hit[1])
    .sort()
    .join();
}

function compare(name: string, reference: Texts, others: Record<string, Texts>): void {
  // A text for one thing stands only in the languages that say it otherwise than for many.
  const isForOne = (key: string) => key.endsWith('_ONE') && reference.has(key.slice(0, -'_ONE'.length));
  for (const [language, texts] of Object.entries(others)) {
    for (const [key, text] of reference) {
      if (isForOne(key)) continue;
      if (!texts.has(key)) problems.push(`${language}: ${key} is missing (it stands in ${name})`);
      else if (placeholders(text) !== placeholders(texts.get(key)))
        problems.push(`${language}: ${key} has other placeholders than ${name}`);
    }
    for (const key of texts.keys())
      if (!reference.has(key) && !isForOne(key)) problems.push(`${name}: ${key} is missing (${language})`);
  }
}
