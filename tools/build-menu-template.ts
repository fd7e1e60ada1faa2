/*
 * Puts an .xlsx workbook together by hand, as XML strings in a zip archive, and writes it as soon
 * as the module runs. The constants hold the words and the layout; `sheet` and `cell` turn rows
 * into worksheet XML while `parts` is being filled, and `zip` then packs the parts in the order in
 * which they stand. The functions are hoisted but the constants are not, so whatever `sheet` reads
 * has to stand above `parts`.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { crc32, deflateRawSync } from 'node:zlib';

/** Writes the spreadsheet in which businesses hand in their menu: node tools/build-menu-template.ts */
const file = 'app/www/assets/templates/kavro-urun-sablonu.xlsx';

/**
 * The type decides how a value is stored: a number as a numeric cell, a string as inline text, and
 * '' as no cell.
 */
type Cell = string | number;

/** The server finds the columns by the first word of their headings. */
const headings = [
  'Kategori / Category / Catégorie',
  'Ürün adı / Product / Produit *',
  'Fiyat / Price / Prix *',
  'KDV % / VAT % / TVA %',
  'Açıklama / Description',
  'Yazıcı / Printer / Imprimante',
];
/**
 * One width for each heading, in the same order; a new column needs an entry in both lists and a
 * value in every example.
 */
const widths = [32, 34, 24, 24, 44, 32];

const examples: Cell[][] = [
  ['Sıcak içecekler', 'Türk kahvesi', 95, 10, 'Lokumla servis edilir', 'Bar'],
  ['Sıcak içecekler', 'Çay', 35, 10, '', 'Bar'],
  ['Tatlılar', 'Fırın sütlaç', 160.5, 10, 'Fındıklı', 'Mutfak'],
];

/**
 * One language per column; the first row is drawn as a heading, the others with wrapped text.
 */
const instructions: Cell[][] = [
  ['Türkçe', 'English', 'Français'],
  [
    'İlk sayfada her satıra bir ürün yazın; örnek satırların üzerine yazın ya da onları silin.',
    'On the first sheet, write one product per row; write over the sample rows or delete them.',
    'Sur la première feuille, saisissez un article par ligne ; remplacez ou supprimez les lignes d’exemple.',
  ],
  [
    '* işaretli sütunlar zorunludur. Başlıkları değiştirmeyin.',
    'Columns marked * are required. Leave the headings as they are.',
    'Les colonnes marquées * sont obligatoires. Ne modifiez pas les en-têtes.',
  ],
  [
    'Aynı kategori adını yazdığınız ürünler birlikte listelenir.',
    'Products with the same category name are listed together.',
    'Les articles d’une même catégorie sont regroupés.',
  ],
  [
    'Fiyatı KDV dahil, para birimi olmadan yazın.',
    'Write prices with VAT included and without a currency.',
    'Saisissez les prix TVA comprise, sans devise.',
  ],
  [
    'Yazıcı, siparişin çıkacağı yazıcının Ayarlar’daki adıdır; boş bırakabilirsiniz.',
    'The printer is the name, as in Settings, of the one that prints the order; it may stay empty.',
    'L’imprimante porte le nom donné dans les Paramètres ; la case peut rester vide.',
  ],
  [
    'Dosyayı .xlsx olarak kaydedip Kavro’da “Ürünlerinizi ekleyin” ekranından yükleyin.',
    'Save the file as .xlsx and upload it in Kavro under “Add your products”.',
    'Enregistrez le fichier au format .xlsx et importez-le dans Kavro, écran « Ajoutez vos articles ».',
  ],
];

/** Places in the list of cell formats below. */
const style = { text: 0, heading: 1, price: 2, wrapped: 3 };

/**
 * These addresses are only names of XML vocabularies: nothing is fetched from them, but readers
 * compare them letter by letter.
 */
const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packages = 'http://schemas.openxmlformats.org/package/2006';
const sheetType = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

/**
 * Keys are paths within the archive. The parts find each other by ids: the workbook's `rId2` leads
 * through `workbook.xml.rels` to `sheet2.xml`, so a further sheet needs an entry in the workbook,
 * its relationships and the content types. Spreadsheet programs keep the first two fills for
 * themselves, which is why the heading's colour is fill 2. Number format 4 is the built-in one
 * with two decimals: 160.5 shows as 160.50, with the reader's own separators. The validation
 * covers C and D, price and VAT, from the row below the headings.
 */
const parts: Record<string, string> = {
  '[Content_Types].xml': `<Types xmlns="${packages}/content-types">
    <Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
    <Default Extension="xml" ContentType="application/xml"/>
    <Override PartName="/xl/workbook.xml" ContentType="${sheetType}.sheet.main+xml"/>
    <Override PartName="/xl/styles.xml" ContentType="${sheetType}.styles+xml"/>
    <Override PartName="/xl/worksheets/sheet1.xml" ContentType="${sheetType}.worksheet+xml"/>
    <Override PartName="/xl/worksheets/sheet2.xml" ContentType="${sheetType}.worksheet+xml"/>
  </Types>`,
  '_rels/.rels': `<Relationships xmlns="${packages}/relationships">
    <Relationship Id="rId1" Type="${relations}/officeDocument" Target="xl/workbook.xml"/>
  </Relationships>`,
  'xl/workbook.xml': `<workbook xmlns="${main}" xmlns:r="${relations}"><sheets>
    <sheet name="Ürünler" sheetId="1" r:id="rId1"/>
    <sheet name="Açıklamalar" sheetId="2" r:id="rId2"/>
  </sheets></workbook>`,
  'xl/_rels/workbook.xml.rels': `<Relationships xmlns="${packages}/relationships">
    <Relationship Id="rId1" Type="${relations}/worksheet" Target="worksheets/sheet1.xml"/>
    <Relationship Id="rId2" Type="${relations}/worksheet" Target="worksheets/sheet2.xml"/>
    <Relationship Id="rId3" Type="${relations}/styles" Target="styles.xml"/>
  </Relationships>`,
  'xl/styles.xml': `<styleSheet xmlns="${main}">
    <fonts count="2">
      <font><sz val="11"/><name val="Calibri"/></font>
      <font><b/><sz val="11"/><color rgb="FFFFFFFF"/><name val="Calibri"/></font>
    </fonts>
    <fills count="3">
      <fill><patternFill patternType="none"/></fill>
      <fill><patternFill patternType="gray125"/></fill>
      <fill><patternFill patternType="solid"><fgColor rgb="FF0B5259"/></patternFill></fill>
    </fills>
    <borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>
    <cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>
    <cellXfs count="4">
      <xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>
      <xf numFmtId="0" fontId="1" fillId="2" borderId="0" xfId="0" applyFont="1" applyFill="1" applyAlignment="1">
        <alignment vertical="center"/>
      </xf>
      <xf numFmtId="4" fontId="0" fillId="0" borderId="0" xfId="0" applyNumberFormat="1"/>
      <xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0" applyAlignment="1">
        <alignment vertical="top" wrapText="1"/>
      </xf>
    </cellXfs>
  </styleSheet>`,
  'xl/worksheets/sheet1.xml': sheet(
    widths,
    [headings, ...examples],
    (column, row) => (row === 0 ? style.heading : column === 2 ? style.price : style.text),
    // Excel then says at once what the server would refuse later.
    `<dataValidations count="1">
      <dataValidation type="decimal" operator="greaterThanOrEqual" allowBlank="1" showErrorMessage="1" sqref="C2:D5000">
        <formula1>0</formula1>
      </dataValidation>
    </dataValidations>`,
  ),
  'xl/worksheets/sheet2.xml': sheet([60, 60, 60], instructions, (_, row) =>
    row === 0 ? style.heading : style.wrapped,
  ),
};

// The path is relative, so the script has to be started in the project's root folder.
mkdirSync(dirname(file), { recursive: true });
writeFileSync(file, zip(parts));
console.log(`${file} written`);

/** The first row stays in sight. */
function sheet(
  columns: number[],
  rows: Cell[][],
  styleAt: (column: number, row: number) => number,
  more = '',
): string {
  // Columns count from 1 here, and each entry covers a single one because `min` equals `max`.
  const cols = columns.map(
    (width, i) => `<col min="${i + 1}" max="${i + 1}" width="${width}" customWidth="1"/>`,
  );
  // Indices from 0 become Excel's addresses: row 1, column 2 is C2. The letters end at F, so a
  // sheet can have six columns at most.
  const data = rows.map((row, r) => {
    const cells = row.map((value, c) => cell(value, `${'ABCDEF'[c]}${r + 1}`, styleAt(c, r)));
    return `<row r="${r + 1}"${r === 0 ? ' ht="24" customHeight="1"' : ''}>${cells.join('')}</row>`;
  });
  // The format prescribes this order of elements; `more` comes after the rows because validations
  // have to follow `sheetData`.
  return `<worksheet xmlns="${main}">
    <sheetViews><sheetView workbookViewId="0">
      <pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/>
    </sheetView></sheetViews>
    <cols>${cols.join('')}</cols>
    <sheetData>${data.join('')}</sheetData>
    ${more}
  </worksheet>`;
}

function cell(value: Cell, place: string, format: number): string {
  if (value === '') return '';
  if (typeof value === 'number') return `<c r="${place}" s="${format}"><v>${value}</v></c>`;
  // The ampersand goes first: the other way round, the one in a fresh `&lt;` would be escaped
  // again.
  const text = value.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
  return `<c r="${place}" s="${format}" t="inlineStr"><is><t>${text}</t></is></c>`;
}

/** A zip archive; its files carry a fixed date, so that the same content makes the same archive. */
function zip(files: Record<string, string>): Buffer {
  const bodies: Buffer[] = [];
  const directory: Buffer[] = [];
  // Where the next file begins, counted in bytes from the start of the archive.
  let at = 0;
  for (const [name, text] of Object.entries(files)) {
    const raw = Buffer.from(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n${text}`);
    const packed = deflateRawSync(raw);
    const path = Buffer.from(name);
    // These 26 bytes stand alike in a file's own header and in its directory entry, so they are
    // filled once. What is not written stays zero: flags, time of day and the length of extra
    // fields.
    const common = Buffer.alloc(26);
    common.writeUInt16LE(20, 0); // version needed to unpack
    common.writeUInt16LE(8, 4); // deflate
    // Year since 1980, month and day share the 16 bits: 45 * 512 + 1 * 32 + 1.
    common.writeUInt16LE(0x5a21, 8); // 1 January 2025
    // The checksum is that of the unpacked bytes, XML declaration included.
    common.writeUInt32LE(crc32(raw), 10);
    common.writeUInt32LE(packed.length, 14);
    common.writeUInt32LE(raw.length, 18);
    // Counted in bytes of the encoded path, not in characters.
    common.writeUInt16LE(path.length, 22);
    const body = Buffer.concat([Buffer.from('PK\x03\x04'), common, path, packed]);
    const rest = Buffer.alloc(14);
    // The directory entry points back to the file's header, so `at` may only grow after this.
    rest.writeUInt32LE(at, 10);
    directory.push(Buffer.from('PK\x01\x02'), Buffer.from([20, 0]), common, rest, path);
    bodies.push(body);
    at += body.length;
  }
  const list = Buffer.concat(directory);
  // The closing record, by which readers find the directory. By now `at` is the sum of all bodies,
  // which is exactly where the directory starts.
  const end = Buffer.alloc(22);
  end.write('PK\x05\x06', 'latin1');
  end.writeUInt16LE(bodies.length, 8);
  end.writeUInt16LE(bodies.length, 10);
  end.writeUInt32LE(list.length, 12);
  end.writeUInt32LE(at, 16);
  return Buffer.concat([...bodies, list, end]);
}
