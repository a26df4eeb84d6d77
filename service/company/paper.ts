import { getBoxesOfTextRange, type PageBox, type WordBox } from './boxes.ts'
import { toWinAnsi } from './winAnsi.ts'
import { escapeXml } from './xml.ts'

/**
 * A document with its text and pages. Unless it's an uploaded PDF (`printed`), it has a fixed-width
 * font, so that the positions of its words can be calculated.
 */
export interface Paper {
  text: string
  pages: readonly (readonly string[])[]
  /**
   * The original pages of an uploaded PDF. Missing if the pages were laid out by `layOutTextPages`.
   */
  printed?: { sheets: readonly Sheet[]; boxes: Boxes }
}

interface Boxes {
  pages: PageBox[]
  words: WordBox[]
}

export const PAGE = { width: 612, height: 792 }
const PAGE_MARGIN = 72
const FONT_SIZE = 10
const LETTER_WIDTH = FONT_SIZE * 0.6
const LINE_HEIGHT = 14
const LETTERS_PER_LINE = Math.floor((PAGE.width - 2 * PAGE_MARGIN) / LETTER_WIDTH)
const LINES_PER_PAGE = Math.floor((PAGE.height - 2 * PAGE_MARGIN) / LINE_HEIGHT)

/** Lays out paragraphs on pages. A form feed starts a new page. */
export function layOutTextPages(text: string): Paper {
  const pages = text.split('\f').flatMap((part) => {
    const lines = part.trim().replaceAll('\t', '  ').split(/\r?\n/).flatMap(wrapParagraphIntoLines)
    const count = Math.max(1, Math.ceil(lines.length / LINES_PER_PAGE))
    return Array.from({ length: count }, (_, at) =>
      lines.slice(at * LINES_PER_PAGE, (at + 1) * LINES_PER_PAGE),
    )
  })
  return { pages, text: pages.map((lines) => lines.join('\n')).join('\f') }
}

/** Matches as many whole words as fit into a line. A word that is longer than a line is split. */
const WRAP_PATTERN = new RegExp(
  `\\S.{0,${LETTERS_PER_LINE - 1}}(?= |$)|\\S{${LETTERS_PER_LINE}}`,
  'gs',
)

const wrapParagraphIntoLines = (paragraph: string): string[] =>
  paragraph.match(WRAP_PATTERN) ?? ['']

export function getWordBoxes({ pages, printed }: Paper): Boxes {
  if (printed) return printed.boxes
  const words: WordBox[] = []
  let start = 0
  pages.forEach((lines, page) =>
    lines.forEach((line, row) => {
      for (const { 0: word, index } of line.matchAll(/\S+/g))
        words.push({
          page: page + 1,
          char_start: start + index,
          char_end: start + index + word.length,
          x: PAGE_MARGIN + index * LETTER_WIDTH,
          y: PAGE_MARGIN + row * LINE_HEIGHT,
          w: word.length * LETTER_WIDTH,
          h: FONT_SIZE + 2,
        })
      start += line.length + 1
    }),
  )
  return { pages: pages.map((_, index) => ({ page: index + 1, ...PAGE })), words }
}

/** Renders a page as an SVG image. */
export function renderPageSvg(lines: readonly string[]): string {
  const { words } = getWordBoxes({ text: '', pages: [lines] })
  const text = lines.join('\n')
  const drawn = words.map(
    ({ x, y, w, char_start, char_end }) =>
      `<text x="${x}" y="${y + FONT_SIZE}" textLength="${w}">${escapeXml(text.slice(char_start, char_end))}</text>`,
  )
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${PAGE.width} ${PAGE.height}" width="${PAGE.width}" height="${PAGE.height}"><rect width="100%" height="100%" fill="#fff"/><g font-family="Courier, monospace" font-size="${FONT_SIZE}">${drawn.join('')}</g></svg>`
}

/** A page of a PDF. Its size is in points, and `drawn` contains PDF drawing operators. */
export interface Sheet {
  width: number
  height: number
  drawn: string
  photo?: { jpeg: Buffer; width: number; height: number }
}

export interface Highlight {
  start: number
  end: number
  color: readonly [red: number, green: number, blue: number]
}

/**
 * Renders all pages of a document, with numbered frames around the highlights and with some lines
 * in bold.
 */
export function renderDocumentPages(
  sourceDocument: Paper,
  highlights: readonly Highlight[],
  boldLines: readonly string[] = [],
): Sheet[] {
  const boxes = highlights.length > 0 ? getWordBoxes(sourceDocument) : { words: [] }
  const frames = highlights.flatMap(({ start, end, color }, index) =>
    getBoxesOfTextRange(boxes, start, end).map((box) => ({
      ...box,
      color,
      number: index + 1,
    })),
  )
  const sheets =
    sourceDocument.printed?.sheets ??
    sourceDocument.pages.map((lines) => renderPdfPageContent(lines, boldLines))
  return sheets.map((sheet, index) => {
    const marks = frames
      .filter(({ page }) => page === index + 1)
      .map(({ x, y, w, h, color, number }) => {
        const bottom = sheet.height - y - h
        return `${color.join(' ')} RG ${color.join(' ')} rg 1.5 w ${x - 3} ${bottom - 1} ${w + 6} ${h + 1} re S BT /F1 7 Tf ${x + w + 5} ${bottom + 3} Td (${number}) Tj ET`
      })
    return { ...sheet, drawn: [sheet.drawn, ...marks].join(' ') }
  })
}

function renderPdfPageContent(lines: readonly string[], boldLines: readonly string[]): Sheet {
  const text = lines
    .map((line) => {
      const written = `(${toWinAnsi(line).replace(/[()\\]/g, '\\$&')}) Tj T*`
      return line && boldLines.includes(line) ? `2 Tr ${written} 0 Tr` : written
    })
    .join(' ')
  const drawn = `0.4 w BT /F1 ${FONT_SIZE} Tf ${PAGE_MARGIN} ${PAGE.height - PAGE_MARGIN - FONT_SIZE} Td ${LINE_HEIGHT} TL ${text} ET`
  return { ...PAGE, drawn }
}
