import { dictionary, list, number, record, text, textId, type Read } from '../../../lib/read.ts'
import { market, readJob, write } from '../requests.ts'

export const IMPORT_FIELDS = [
  'name',
  'website',
  'email',
  'phone',
  'address',
  'city',
  'state',
  'zip',
  'type',
  'category',
  'notes',
] as const

export type ImportField = (typeof IMPORT_FIELDS)[number]

/** Maps fields to columns of the file. An empty string skips the field. */
export type ColumnMap = Partial<Record<ImportField, string>>

const readPreview = record({
  total_rows: number,
  headers: list(textId),
  sample_rows: list(dictionary(text)),
  auto_map: dictionary(text),
})
export type ImportPreview = Read<typeof readPreview>

const formOf = (file: File) => {
  const form = new FormData()
  form.set('csv_file', file)
  return form
}

export const previewFile = (file: File) =>
  market('/api/mi/import/preview', { method: 'POST', form: formOf(file), read: readPreview })

/** A retry after a lost response sends the same id, so that the list isn't created twice. */
export async function importFile(file: File, columns: ColumnMap): Promise<number> {
  const about = { name: file.name, size: file.size, changed: file.lastModified, columns }
  const form = formOf(file)
  form.set('column_map', JSON.stringify(columns))
  const { job_id } = await write.add('/api/mi/import', about, { form, read: readJob })
  return job_id
}

/**
 * Formats a row of the file as it will be imported: "Harbor Flats · Port Alder · (555) 010-0311".
 */
export function sampleLine(row: Record<string, string>, columns: ColumnMap) {
  const cell = (field: ImportField) => row[columns[field] ?? ''] ?? ''
  return {
    name: columns.name ? cell('name') : '(no name mapped)',
    rest: [cell('city'), cell('phone')]
      .filter(Boolean)
      .map((text) => ` · ${text}`)
      .join(''),
  }
}
