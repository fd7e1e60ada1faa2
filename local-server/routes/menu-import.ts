/*
 * Imports products from an uploaded spreadsheet into the menu of a business. The upload is checked
 * and parsed at once, so an unusable file is refused directly, while a timer later puts the rows
 * on the menu and fills in the job that clients ask for by id. productRows finds the headings and
 * turns the cells below them into rows, and putOnMenu, which other routes can call too, adds or
 * updates one product. Rows without a name or a readable price are reported in the job and don't
 * stop the others.
 */
import type { Business } from '../business.ts';
import type { AccountCall, Routes } from '../calls.ts';
import { newId } from '../ids.ts';
import { Refusal } from '../refusal.ts';
import { readSheets } from '../spreadsheet.ts';

export interface ImportJob {
  status: 'running' | 'finished' | 'error';
  percent: number;
  /** Products added or brought up to date. */
  basarili: number;
  /**
   * Stays 0 until the job finishes, then equals the length of hatalar.
   */
  hatali: number;
  hatalar: { row: number; name: string; hata: string }[];
}

/** How long a file takes, so that people see the job work. */
const importMs = 1200;

export const menuImport: Routes<AccountCall> = {
  'POST /rest/menu_excel': async ({ server, account, body, language }) => {
    const { file } = body;
    const business = server.state.businessOf(account);
    if (!business) throw new Refusal('NO_REST');
    if (!(file instanceof File)) throw new Refusal('FILE_REQUIRED');
    if (!file.name.toLowerCase().endsWith('.xlsx')) throw new Refusal('FILE_TYPE');
    if (file.size > 5 * 1024 * 1024) throw new Refusal('FILE_TOO_LARGE');
    if (business.importJob?.status === 'running') throw new Refusal('BUSY');

    const rows = productRows(Buffer.from(await file.arrayBuffer()));
    const job: ImportJob = { status: 'running', percent: 40, basarili: 0, hatali: 0, hatalar: [] };
    // The business and the importJobs map share this one object, so what the timer writes shows up
    // both in the status route and in the BUSY check.
    business.importJob = job;
    const id = newId();
    server.state.importJobs.set(id, job);
    setTimeout(() => {
      for (const row of rows) {
        // Written as a negation so that NaN fails as well. A price of 0 is accepted.
        const problem = !row.name ? 'name' : !(row.price >= 0) ? 'price' : null;
        if (problem) job.hatalar.push({ row: row.number, name: row.name, hata: problems[problem][language] });
        else putOnMenu(business, row);
      }
      Object.assign(job, { status: 'finished', percent: 100, hatali: job.hatalar.length });
      // What didn't fail has succeeded: 10 rows with 2 problems give 8.
      job.basarili = rows.length - job.hatali;
      business.menuVersion++;
      // The menu version goes up once for the whole file, after the last row, so clients that hear
      // of it find the complete import. The unref lets the process end without waiting for this
      // timer.
      server.channel.emit('menu_updated', { version: String(business.menuVersion) }, business.rest._id);
    }, importMs).unref();
    return { job_id: id };
  },

  'GET /rest/menu_excel/:job': ({ server, path }) => {
    const job = server.state.importJobs.get(path['job'] ?? '');
    if (!job) throw new Refusal('NOT_FOUND');
    return job;
  },
};

const USUAL_VAT = 10;

const problems = {
  name: { tr: 'Ürün adı eksik', en: 'The product has no name', fr: 'Le produit n’a pas de nom' },
  price: { tr: 'Fiyat okunamadı', en: 'The price can’t be read', fr: 'Le prix est illisible' },
};

/** What the heading of each column may begin with. */
const headings = {
  category: ['kategori', 'category', 'catégorie'],
  name: ['ürün', 'product', 'produit'],
  price: ['fiyat', 'price', 'prix'],
  vat: ['kdv', 'vat', 'tva'],
  desc: ['açıklama', 'description'],
  printer: ['yazıcı', 'printer', 'imprimante'],
};

export interface ProductRow {
  number: number;
  name: string;
  price: number;
  category: string;
  vat: number;
  desc: string;
  printer: string;
}

/** The products of the first sheet whose headings name a product and a price. */
export function productRows(file: Buffer): ProductRow[] {
  let sheets: string[][][];
  try {
    sheets = readSheets(file);
  } catch {
    throw new Refusal('FILE_TYPE');
  }
  for (const rows of sheets) {
    // Without a heading row this is -1, rows[-1] is undefined and the next sheet gets its turn.
    // Lines above the headings, such as a title, are skipped.
    const top = rows.findIndex((row) => columnOf(row, 'name') >= 0 && columnOf(row, 'price') >= 0);
    const head = rows[top];
    if (!head) continue;
    return rows.slice(top + 1).flatMap((row, i) => {
      const cell = (heading: keyof typeof headings) => row[columnOf(head, heading)] ?? '';
      // Blank rows are dropped here and not earlier, because i has to count them for the row
      // number. With headings in sheet row 2, top is 1 and the first row below gets 1 + 0 + 2 = 3.
      if (!row.some(Boolean)) return [];
      return {
        number: top + i + 2,
        name: cell('name'),
        price: cell('price') ? numberIn(cell('price')) : NaN,
        category: cell('category') || 'Menü',
        vat: vatIn(cell('vat')),
        desc: cell('desc'),
        printer: cell('printer'),
      };
    });
  }
  throw new Refusal('UPLOAD_FAILED');
}

/**
 * Gives -1 for a column that isn't there, which cell turns into ''. Turkish lower case matters for
 * headings in capitals: "FİYAT" becomes "fiyat", with a plain i.
 */
function columnOf(row: string[], heading: keyof typeof headings): number {
  return row.findIndex((cell) =>
    headings[heading].some((word) => cell.toLocaleLowerCase('tr').startsWith(word)),
  );
}

/** A number as a spreadsheet stores it (1234.5) or as people type it (1.234,50). */
function numberIn(text: string): number {
  // A comma marks the typed form: "1.250,50" loses its dots and becomes 1250.5. Without a comma
  // the dot is the decimal point, so "12.5" stays 12.5 and "1.250" means 1.25.
  return Number(text.includes(',') ? text.replaceAll('.', '').replace(',', '.') : text);
}

/** Some goods have none. */
function vatIn(text: string): number {
  // "%0" gives 0, which is kept; just an empty or unreadable cell falls back to the usual rate.
  const typed = text.replace('%', '').trim();
  const vat = typed ? numberIn(typed) : NaN;
  return Number.isNaN(vat) ? USUAL_VAT : vat;
}

export function putOnMenu({ menus }: Business, row: ProductRow): void {
  if (!menus[0]) menus.push({ _id: newId(), name: 'Menü', sub_categories: [] });
  const categories = menus.flatMap((menu) => menu.sub_categories);
  // The category is looked for in all menus, but a new one goes into the first.
  let category = categories.find((one) => one.name === row.category);
  if (!category) {
    category = { _id: newId(), name: row.category, products: [] };
    menus[0]!.sub_categories.push(category);
  }
  const fields = { price: row.price, desc: row.desc, kdv: row.vat, printer: row.printer };
  // Products match by name within their category. A known one keeps its _id and picture; the same
  // name in another category is a separate product.
  const known = category.products.find((product) => product.name === row.name);
  if (known) Object.assign(known, fields);
  else
    category.products.push({
      _id: newId(),
      name: row.name,
      category: row.category,
      imageURL: '',
      ...fields,
    });
}
