import { fileNameExtension } from '../../src/files/upload/extensions.ts'
import { pdf } from './pdf.ts'
import { sheetFile, slidesFile, wordFile } from './writeOffice.ts'

/**
 * A file that its own programs open. The ending of its name says what is made of the text: of CSV a
 * workbook; of Markdown a PDF, a Word document, or slides, one for each heading.
 */
export function makeFile(name: string, text: string): File {
  const ending = fileNameExtension(name)
  const make = MADE[ending]
  return make ? make(name, text) : new File([text], name, { type: TEXTS[ending] ?? 'text/plain' })
}

const MADE: Record<string, (name: string, text: string) => File> = {
  pdf,
  docx: wordFile,
  xlsx: sheetFile,
  pptx: slidesFile,
}

const TEXTS: Record<string, string> = {
  csv: 'text/csv',
  html: 'text/html',
  json: 'application/json',
  md: 'text/markdown',
  svg: 'image/svg+xml',
}
