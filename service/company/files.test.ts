/*
 * Tests reading text out of files, mostly by a round trip: `makeFile` builds a PDF, Word, slide or
 * workbook file, and `extractFileText` has to give its words back. Other tests put together
 * workbook XML or raw bytes by hand, to cover details of the formats and damaged input. The last
 * test renders a PDF instead and compares the word positions with the typeset layout.
 */
import { strToU8, zipSync } from 'fflate'
import { expect, test, vi } from 'vitest'
import { makeFile } from './makeFile.ts'
import { PAGE, layOutTextPages, getWordBoxes } from './paper.ts'
import { renderPdfPages } from './printed.ts'
import { extractFileText } from './extractFileText.ts'

/**
 * The original `JSON.stringify`. Importing the PDF library replaces it, so this has to run before
 * all imports.
 */
const { stringify } = vi.hoisted(() => ({ stringify: JSON.stringify }))

const LONG = 'The slate is laid in three layers, “each” one fixed with copper nails. '
  .repeat(90)
  .trim()

// Markdown marks and the emoji disappear, while characters such as ’ and € survive. The code 0042
// keeps its leading zeros. Files ending in .md have no creator in `makeFile`, so their text comes
// back unchanged.
test.each([
  ['terms.pdf', `# ⚠️ Terms\n\n**4 %** off — it’s €12 (net)`, 'Terms\n4 % off — it’s €12 (net)'],
  ['terms.docx', '# Terms\n\n**4 %** off <each> & all', 'Terms\n4 % off <each> & all'],
  [
    'safety.pptx',
    '# Ladders\n\n- Tied\n\n# Wind\nNobody climbs.',
    'Ladders\n- Tied\n\nWind\nNobody climbs.',
  ],
  [
    'prices.xlsx',
    'Item,Price,Code\n"Nails, ""copper""",-4.5,0042',
    'Item,Price,Code\n"Nails, ""copper""",-4.5,0042',
  ],
  ['notes.md', '# Terms', '# Terms'],
])('%s contains the text from which it was created', async (name, text, said) => {
  expect(await extractFileText(makeFile(name, text))).toBe(said)
})

test('long text in a PDF continues on the next line and the next page', async () => {
  const text = await extractFileText(makeFile('slate.pdf', LONG))
  expect(text.split('\f').length).toBeGreaterThan(1)
  // Line ends and form feeds count as whitespace here, so only the words and their order are
  // compared.
  expect(text.split(/\s+/).join(' ')).toBe(LONG)
})

test('reading a PDF restores JSON.stringify, which the PDF library replaces', async () => {
  await extractFileText(makeFile('slate.pdf', LONG))
  expect(JSON.stringify).toBe(stringify)
})

test('reading a spreadsheet supports XML prefixes, shared strings, dates and formulas', async () => {
  const parts = {
    'xl/sharedStrings.xml':
      '<x:sst><x:si><x:t>Day</x:t></x:si><x:si><x:r><x:t>Roof </x:t></x:r><x:r><x:t>&amp; gutter</x:t></x:r></x:si></x:sst>',
    'xl/styles.xml':
      '<styleSheet><cellStyleXfs><xf numFmtId="0"/></cellStyleXfs><cellXfs><xf numFmtId="0"/><xf numFmtId="14"><alignment/></xf></cellXfs></styleSheet>',
    'xl/worksheets/sheet1.xml':
      '<worksheet><sheetData><row r="1"><c r="A1" t="s"><v>0</v></c><c r="C1" t="s"><v>1</v></c></row><row r="2"><c r="A2" s="1"><v>46380</v></c><c r="B2" s="1"/><c r="C2"><f>A1*2</f><v>12.499999999999998</v></c></row></sheetData></worksheet>',
  }
  const zipped = zipSync(
    Object.fromEntries(Object.entries(parts).map(([name, xml]) => [name, strToU8(xml)])),
  )
  const said = await extractFileText(new Blob([new Uint8Array(zipped)]))
  // B1 is left out of the file and B2 has no value, yet both keep their column. Style 1 is the
  // second `xf` inside `cellXfs`, not counting the one in `cellStyleXfs`; its format 14 is a date,
  // and 46380 days after 1899-12-30 is 2026-12-24. Rounding to 15 digits turns 12.499999999999998
  // into 12.5.
  expect(said).toBe('Day,,Roof & gutter\n2026-12-24,,12.5')
})

test.each([
  ['a damaged PDF', '%PDF-1.7 lost', ''],
  ['a damaged document', 'PK\u0003\u0004 lost', ''],
  ['a photo', '\u0089PNG\0\0', ''],
  ['a text of old programs', 'Caf\u00E9 \u0080 5', 'Café € 5'],
  ['a text in two bytes for each letter', '\u00FF\u00FED\0a\0y\0', 'Day'],
])('reading %s doesn’t fail', async (_, bytes, said) => {
  // Latin-1 writes each character as one byte. The blob has no type, so the bytes alone decide how
  // it is read.
  expect(await extractFileText(new Blob([Buffer.from(bytes, 'latin1')]))).toBe(said)
})

test('reading a PDF returns its pages and the position of each word', async () => {
  const paper = await renderPdfPages(makeFile('terms.pdf', 'Terms\nPayment within 90 days.'))
  const { words, pages } = getWordBoxes(paper!)
  expect(words.map((word) => paper!.text.slice(word.char_start, word.char_end))).toEqual(
    paper!.text.split(/\s+/),
  )
  expect(pages).toEqual([{ page: 1, ...PAGE }])
  // The words of the PDF are at the same position as in the typeset text.
  const [expectedWord] = getWordBoxes(layOutTextPages('Terms')).words
  // A precision of 0 accepts a difference below 0.5.
  expect(words[0]?.x).toBeCloseTo(expectedWord!.x, 0)
  expect(Math.abs(words[0]!.y - expectedWord!.y)).toBeLessThan(3)
})
