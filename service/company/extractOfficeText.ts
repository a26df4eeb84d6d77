import { strFromU8, unzipSync } from 'fflate'
import { quoteCsvCell } from '../world/csv.ts'
import { getXmlText } from './xml.ts'

const PARTS_WITH_TEXT =
  /^(?:word\/document|ppt\/slides\/slide\d+|xl\/(?:sharedStrings|styles|worksheets\/sheet\d+))\.xml$/

/** Returns the text of a Word document or of slides, or the sheets of a workbook as CSV. */
export function extractOfficeText(bytes: Uint8Array): string {
  const parts = new Map(
    Object.entries(unzipSync(bytes, { filter: ({ name }) => PARTS_WITH_TEXT.test(name) })).map(
      ([name, part]) => [name, removeNamespacesAndHiddenText(strFromU8(part))],
    ),
  )
  const getPartsInNumericOrder = (pathPrefix: string) =>
    [...parts.keys()]
      .filter((name) => name.startsWith(pathPrefix))
      .toSorted((one, other) => one.localeCompare(other, 'en', { numeric: true }))
      .map((name) => parts.get(name) ?? '')
  const texts = [...getPartsInNumericOrder('word/'), ...getPartsInNumericOrder('ppt/')].map(
    extractParagraphText,
  )
  const strings = findXmlElements(parts.get('xl/sharedStrings.xml'), 'si').map(([, text]) =>
    getXmlText(text),
  )
  const isDate = createDateCellStyleCheck(parts.get('xl/styles.xml'))
  const sheets = getPartsInNumericOrder('xl/worksheets/').map((sheet) =>
    convertSheetToCsv(sheet, strings, isDate),
  )
  return [...texts, ...sheets].join('\n\n')
}

/**
 * Removes the namespace prefixes, which depend on the program that wrote the file, and text that
 * isn't displayed.
 */
const removeNamespacesAndHiddenText = (xml: string) =>
  xml
    .replace(/<(\/?)\w+:/g, '<$1')
    .replace(/<(instrText|delText|Fallback|rPh)\b[^>]*>.*?<\/\1>/gs, '')

/** Returns all elements with this name, each with its attributes and content. */
const findXmlElements = (xml = '', name: string): [attributes: string, content: string][] =>
  Array.from(
    xml.matchAll(new RegExp(`<${name}\\b([^>]*?)(?:/>|>(.*?)</${name}>)`, 'gs')),
    ([, attributes = '', content = '']) => [attributes, content],
  )

/** Extracts the text of all paragraphs. The cells of a table row stay on one line. */
const extractParagraphText = (xml: string) =>
  getXmlText(
    xml
      .replace(/<tr\b.*?<\/tr>/gs, (row) =>
        row
          .replace(/<\/p>(?=\s*<\/tc>)/g, '')
          .replace(/<\/tc>(?=\s*<tc\b)/g, '\t')
          .concat('\n'),
      )
      .replace(/<tab\/>/g, '\t')
      .replace(/<br\b[^>]*>|<\/p>/g, '\n'),
  ).trim()

/**
 * Converts a sheet of a workbook to CSV. Files omit empty cells, so the column of each cell is
 * taken from its reference, such as "C2".
 */
function convertSheetToCsv(
  xml: string,
  sharedStrings: readonly string[],
  isDateStyle: (style: string) => boolean,
) {
  const getCellValue = (attributes: string, content: string) => {
    const type = /\bt="(\w+)"/.exec(attributes)?.[1] ?? 'n'
    if (type === 'inlineStr') return getXmlText(content)
    const value = getXmlText(/<v\b[^>]*>(.*?)<\/v>/s.exec(content)?.[1] ?? '')
    if (type === 's') return sharedStrings[Number(value)] ?? ''
    if (type !== 'n' || !value) return value
    const days = Number(value)
    const isWritten = isDateStyle(/\bs="(\d+)"/.exec(attributes)?.[1] ?? '') && days < LAST_DAY
    return isWritten ? formatSpreadsheetDate(days) : String(Number(days.toPrecision(15)))
  }
  return findXmlElements(xml, 'row')
    .map(([, row]) => {
      const cells: (string | undefined)[] = []
      for (const [attributes, content] of findXmlElements(row, 'c')) {
        const letters = /\br="([A-Z]{1,3})\d/.exec(attributes)?.[1]
        cells[letters ? getColumnIndex(letters) : cells.length] = getCellValue(attributes, content)
      }
      return Array.from(cells, (cell = '') => quoteCsvCell(cell)).join(',')
    })
    .join('\n')
}

const getColumnIndex = (letters: string) =>
  Array.from(letters).reduce((column, letter) => column * 26 + letter.charCodeAt(0) - 64, 0) - 1

const DAY_MS = 24 * 60 * 60 * 1000
const FIRST_DAY = Date.UTC(1899, 11, 30)
/** The first day after the year 9999, as a spreadsheet date: the number of days since 1899. */
const LAST_DAY = 2_958_466

/**
 * Formats a date, which workbooks store as the number of days since 1899. Only the style of the
 * cell shows that the number is a date.
 */
function formatSpreadsheetDate(days: number): string {
  const [date, time] = new Date(FIRST_DAY + Math.round(days * DAY_MS)).toISOString().split(/[T.]/)
  if (days < 1) return time ?? ''
  return Number.isInteger(days) ? (date ?? '') : `${date} ${time}`
}

function createDateCellStyleCheck(stylesXml = ''): (style: string) => boolean {
  const getNumberFormatId = (attributes: string) =>
    Number(/\bnumFmtId="(\d+)"/.exec(attributes)?.[1])
  const customDateFormats = findXmlElements(stylesXml, 'numFmt')
    .filter(([attributes]) => {
      const code = /\bformatCode="([^"]*)"/.exec(attributes)?.[1] ?? ''
      return /[dhmsy]/i.test(getXmlText(code).replace(/"[^"]*"|\[[^\]]*\]|\\./g, ''))
    })
    .map(([attributes]) => getNumberFormatId(attributes))
  const isDateFormat = (formatId: number) =>
    (formatId >= 14 && formatId <= 22) || customDateFormats.includes(formatId)
  const [[, formats] = []] = findXmlElements(stylesXml, 'cellXfs')
  const dates = findXmlElements(formats, 'xf').map(([attributes]) =>
    isDateFormat(getNumberFormatId(attributes)),
  )
  return (style) => dates[Number(style)] ?? false
}
