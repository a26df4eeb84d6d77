import { patchLatest } from '../../../kit/data/patchLatest.ts'
import { fieldsOf, type Fields } from '../../../lib/read.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { askCompanies, loadCompany, type CompanyDetail } from '../company.ts'
import type { RowKey, Stored } from './createRows.ts'

interface RowRequests<Row> {
  companyId: number
  /** Name of the list in the service's URLs. */
  list: 'services' | 'products' | 'faqs' | 'team-contacts'
  /** Returns these rows from the details of the company. */
  rowsIn: (detail: CompanyDetail) => readonly Row[]
  fields: readonly (keyof Row & string)[]
  /** Reads the saved values from a response. Returns undefined if it doesn't confirm the save. */
  read: (answer: Fields, row: Row) => Partial<Row> | undefined
  /** Error if the response doesn't confirm the save. Clicking again repeats the same request. */
  unreadable?: string
}

const once = createOnce(askCompanies)

/** Requests that save and delete single rows of a company. */
export function rowRequests<Row extends Stored>(options: RowRequests<Row>) {
  const { companyId, list, rowsIn, fields, read, unreadable = 'Save failed' } = options
  const all = path`/api/companies/${companyId}/${list}`
  return {
    /** Keeps what colleagues have changed in a saved row since it was loaded. */
    async save(row: Row, key: RowKey, typed: Partial<Row>): Promise<Partial<Row>> {
      const bodyOf = (whole: Row) =>
        Object.fromEntries(fields.map((field) => [field, whole[field]]))
      const call = { unreadable, read: (answer: unknown) => read(fieldsOf(answer), row) }
      if (row.id)
        return patchLatest(
          async () => rowsIn(await loadCompany(companyId)).find(({ id }) => id === row.id) ?? row,
          typed,
          async (whole) => {
            const json = bodyOf(whole)
            const stored = await askCompanies(`${all}/${row.id}`, { ...call, json, method: 'PUT' })
            return { ...whole, ...stored }
          },
        )
      const json = bodyOf(row)
      // Two new rows with the same content are two separate rows.
      return once.add(all, { ...call, json, about: [key, json] })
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
