import { fileNameExtension } from '../../src/files/upload/extensions.ts'
import { pdf } from './pdf.ts'
import { sheetFile, slidesFile, wordFile } from './writeOffice.ts'

/**
 * Creates a file that office programs can open. The file extension determines the format: CSV
 * becomes a workbook. Markdown becomes a PDF, a Word document, or slides with one for each heading.
 */
export function makeFile(name: string, text: string): File {
  const extension = fileNameExtension(name)
  const make = MADE[extension]
  return make
    ? make(name, text)
    : new File([text], name, { type: TEXTS[extension] ?? 'text/plain' })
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
