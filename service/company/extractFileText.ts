import { extractOfficeText } from './extractOfficeText.ts'
import { fromWinAnsi } from './winAnsi.ts'

const { stringify } = JSON
/**
 * Restores the original `JSON.stringify`. Both parts of the PDF library replace it with a slow
 * version, which makes every response of the service take ten times longer.
 */
const restoreJsonStringify = () => {
  JSON.stringify = stringify
}
const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs').finally(
  restoreJsonStringify,
)

/**
 * Extracts the text of a file. The sheets of a workbook are converted to CSV, and the pages of a
 * PDF are separated by form feeds. Returns an empty text for images and unreadable files.
 */
export async function extractFileText(file: Blob): Promise<string> {
  if (file.type.startsWith('image/')) return ''
  const bytes = new Uint8Array(await file.arrayBuffer())
  const head = String.fromCharCode(...bytes.subarray(0, 4))
  try {
    if (head === '%PDF') return await extractPdfText(bytes)
    if (head === 'PK\x03\x04') return extractOfficeText(bytes)
  } catch {
    return ''
  }
  if (head.startsWith('\xFF\xFE')) return new TextDecoder('utf-16le').decode(bytes)
  return bytes.includes(0) ? '' : decodeText(bytes)
}

/** Opens a PDF. `standardFontDataUrl` is a folder with fonts, for PDFs that don't embed theirs. */
export const openPdf = (data: Uint8Array, standardFontDataUrl?: string) =>
  getDocument({
    data,
    verbosity: VerbosityLevel.ERRORS,
    ...(standardFontDataUrl && { standardFontDataUrl }),
  }).promise.finally(restoreJsonStringify)

async function extractPdfText(data: Uint8Array): Promise<string> {
  const pdf = await openPdf(data)
  const pages: string[] = []
  for (let number = 1; number <= pdf.numPages; number++) {
    const { items } = await (await pdf.getPage(number)).getTextContent()
    const words = items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : ''))
    pages.push(joinParagraphLines(words.join('')))
  }
  await pdf.loadingTask.destroy()
  // The pages of a scanned PDF contain no text. Return an empty string then, instead of only form
  // feeds.
  return pages.join('').trim() && pages.join('\f')
}

/**
 * Joins lines that were wrapped at the edge of the page, unless the next line starts with a bullet
 * or a number.
 */
function joinParagraphLines(page: string): string {
  const longest = Math.max(...page.split('\n').map(({ length }) => length))
  const edge = Math.max(50, Math.floor(longest * 0.8))
  return page.replace(new RegExp(`(.{${edge}}) *\\n(?![-•\\d])`, 'g'), '$1 ')
}

/** Decodes a text file. Some Windows programs still use an older encoding than UTF-8. */
function decodeText(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return fromWinAnsi(bytes)
  }
}
