import { fieldsOf, type Fields } from '../../../lib/read.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { askCompanies } from '../company.ts'
import type { RowKey, Stored } from './createRows.ts'

interface RowRequests<Row> {
  companyId: number
  /** What is listed, as the service's addresses call it. */
  list: 'services' | 'products' | 'faqs' | 'team-contacts'
  fields: readonly (keyof Row & string)[]
  /** What the answer says of a saved row; undefined where it doesn't tell that it is one. */
  read: (answer: Fields, row: Row) => Partial<Row> | undefined
  /** Then the next press sends the same request again, after this sentence. */
  unreadable?: string
}

const once = createOnce(askCompanies)

/** How the rows of a company are written, one by one. */
export function rowRequests<Row extends Stored>(options: RowRequests<Row>) {
  const { companyId, list, fields, read, unreadable = 'Save failed' } = options
  const all = path`/api/companies/${companyId}/${list}`
  return {
    async save(row: Row, key: RowKey): Promise<Partial<Row>> {
      const json = Object.fromEntries(fields.map((field) => [field, row[field]]))
      const call = { json, unreadable, read: (answer: unknown) => read(fieldsOf(answer), row) }
      if (row.id) return askCompanies(`${all}/${row.id}`, { ...call, method: 'PUT' })
      // Two new rows that say the same are two rows.
      return once(all, { ...call, about: [key, json] })
    },
    remove: ({ id }: Row) =>
      askCompanies(`${all}/${id}`, {
        method: 'DELETE',
        errors: [],
        fallback: 'Delete failed',
        unreachable: 'Delete failed',
      }),
  }
}
