import type { Fields } from '../../../lib/read.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { askCompanies } from '../company.ts'
import type { RowKey, Stored } from './createRows.ts'

interface RowRequests<Row> {
  companyId: number
  /** What is listed, as the service's addresses call it. */
  list: 'services' | 'products' | 'faqs' | 'team-contacts'
  fields: readonly (keyof Row & string)[]
  /** What a saved row's answer says of it. */
  read: (answer: Fields, row: Row) => Partial<Row>
}

const once = createOnce(askCompanies)

/** How the rows of a company are written, one by one. */
export function rowRequests<Row extends Stored>(options: RowRequests<Row>) {
  const { companyId, list, fields, read } = options
  const all = path`/api/companies/${companyId}/${list}`
  return {
    async save(row: Row, key: RowKey): Promise<Partial<Row>> {
      const json = Object.fromEntries(fields.map((field) => [field, row[field]]))
      if (row.id) return read(await askCompanies(`${all}/${row.id}`, { method: 'PUT', json }), row)
      // Two new rows that say the same are two rows.
      return read(await once(all, { json, about: [key, json] }), row)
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
