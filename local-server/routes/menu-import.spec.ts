/*
 * Tests the reading of products from a spreadsheet built in memory. The spreadsheet helper packs
 * XML parts into a zip archive, and productRows has to find the right sheet, join split texts and
 * read numbers in both spellings.
 */
import { deflateRawSync } from 'node:zlib';
import { expect, it } from 'vitest';
import { productRows } from './menu-import.ts';

it('reads products as Excel and people write them', () => {
  const file = spreadsheet({
    'xl/sharedStrings.xml': `<sst><si><t>Kategori</t></si><si><t>Ürün adı *</t></si><si><t>Fiyat (₺)</t></si>
      <si><t>KDV (%)</t></si><si><r><t>Köfte </t></r><r><t>&amp; Piyaz</t></r></si></sst>`,
    'xl/worksheets/sheet1.xml': '<worksheet><sheetData><row r="1"><c r="A1"/></row></sheetData></worksheet>',
    'xl/worksheets/sheet2.xml': `<worksheet><sheetData>
      <row r="2"><c r="A2" t="s"><v>0</v></c><c r="B2" t="s"><v>1</v></c><c r="D2" t="s"><v>2</v></c><c r="E2" t="s"><v>3</v></c></row>
      <row r="3"><c r="A3" s="1"/><c r="B3" t="s"><v>4</v></c><c r="D3"><v>12.5</v></c><c r="E3"><v>0</v></c></row>
      <row r="6"><c r="B6" t="inlineStr"><is><t>Tandır</t></is></c><c r="D6" t="str"><v>1.250,50</v></c><c r="E6" t="str"><v>%0</v></c></row>
      <row r="7"><c r="B7" t="inlineStr"><is><t>Sürpriz</t></is></c></row>
    </sheetData></worksheet>`,
  });
  expect(productRows(file)).toMatchObject([
    { number: 3, name: 'Köfte & Piyaz', price: 12.5, vat: 0 },
    { number: 6, name: 'Tandır', price: 1250.5, vat: 0 },
    { number: 7, name: 'Sürpriz', price: NaN, vat: 10 },
  ]);
  expect(() => productRows(Buffer.from('no spreadsheet'))).toThrow('FILE_TYPE');
});

/** A zip archive with the given parts, which is all that an .xlsx file is. */
function spreadsheet(parts: Record<string, string>): Buffer {
  const files: Buffer[] = [];
  const directory: Buffer[] = [];
  let at = 0;
  for (const [name, text] of Object.entries(parts)) {
    const content = deflateRawSync(text);
    // The local header leaves the sizes at zero, so a reader has to take the compressed size from
    // the directory entry below.
    const local = Buffer.alloc(30);
    local.write('PK\x03\x04', 'latin1');
    local.writeUInt16LE(name.length, 26);
    const entry = Buffer.alloc(46);
    entry.write('PK\x01\x02', 'latin1');
    entry.writeUInt16LE(8, 10);
    entry.writeUInt32LE(content.length, 20);
    entry.writeUInt16LE(name.length, 28);
    // Each entry points to its local header, which is why the offset grows by header, name and
    // content together. Name lengths count characters, which equals bytes for the plain ASCII
    // names used here.
    entry.writeUInt32LE(at, 42);
    directory.push(entry, Buffer.from(name));
    files.push(local, Buffer.from(name), content);
    at += local.length + name.length + content.length;
  }
  const end = Buffer.alloc(22);
  end.write('PK\x05\x06', 'latin1');
  end.writeUInt16LE(Object.keys(parts).length, 10);
  end.writeUInt32LE(at, 16);
  return Buffer.concat([...files, ...directory, end]);
}
