import { fileNameExtension } from '../../src/files/upload/extensions.ts'
import { createPdf } from './pdf.ts'
import { createSpreadsheet, createPresentation, createWordFile } from './writeOffice.ts'

/**
 * Creates a file that office programs can open. The file extension determines the format: CSV
 * becomes a workbook. Markdown becomes a PDF, a Word document, or slides with one for each heading.
 */
export function makeFile(name: string, text: string): File {
  const extension = fileNameExtension(name)
  const createFile = FILE_CREATORS[extension]
  return createFile
    ? createFile(name, text)
    : new File([text], name, { type: TEXTS[extension] ?? 'text/plain' })
}

const FILE_CREATORS: Record<string, (name: string, text: string) => File> = {
  pdf: createPdf,
  docx: createWordFile,
  xlsx: createSpreadsheet,
  pptx: createPresentation,
}

const TEXTS: Record<string, string> = {
  csv: 'text/csv',
  html: 'text/html',
  json: 'application/json',
  md: 'text/markdown',
  svg: 'image/svg+xml',
}
