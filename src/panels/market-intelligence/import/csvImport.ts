import { dictionary, list, number, object, text, textId, type Read } from '../../../lib/read.ts'
import { marketRequest, idempotentRequest } from '../client.ts'
import { readSavedListId } from '../requests.ts'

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

/**
 * For each field of a business, the name of the CSV column that contains it. Empty if the field
 * isn't imported.
 */
export type ColumnMap = Partial<Record<ImportField, string>>

const readPreview = object({
  total_rows: number,
  headers: list(textId),
  sample_rows: list(dictionary(text)),
  auto_map: dictionary(text),
})
export type ImportPreview = Read<typeof readPreview>

const createCsvFormData = (file: File) => {
  const form = new FormData()
  form.set('csv_file', file)
  return form
}

export const loadCsvPreview = (file: File) =>
  marketRequest('/api/mi/import/preview', {
    method: 'POST',
    form: createCsvFormData(file),
    read: readPreview,
  })

/**
 * Imports the file as a new list. A retry after a lost response has the same request id, so that
 * the list isn't created twice.
 */
export async function importFile(file: File, columns: ColumnMap): Promise<number> {
  const identity = { name: file.name, size: file.size, changed: file.lastModified, columns }
  const form = createCsvFormData(file)
  form.set('column_map', JSON.stringify(columns))
  const { job_id: listId } = await idempotentRequest.upload(
    '/api/mi/import',
    form,
    identity,
    readSavedListId,
  )
  return listId
}

/**
 * Formats a sample row of the CSV file for the preview, for example as "Harbor Flats · Port Alder ·
 * (555) 010-0311". `columns` are the columns that the user has selected.
 */
export function getSampleRowNameAndDetails(row: Record<string, string>, columns: ColumnMap) {
  const getCell = (field: ImportField) => row[columns[field] ?? ''] ?? ''
  return {
    name: columns.name ? getCell('name') : '(no name mapped)',
    rest: [getCell('city'), getCell('phone')]
      .filter(Boolean)
      .map((text) => ` · ${text}`)
      .join(''),
  }
}
