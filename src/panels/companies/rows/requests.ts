import { patchLatest } from '../../../kit/data/patchLatest.ts'
import { fieldsOf, type Fields } from '../../../lib/read.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { askCompanies, loadCompany, type CompanyDetail } from '../company.ts'
import type { RowKey, Stored } from './createRows.ts'

interface RowRequests<Row> {
  companyId: number
  /** What is listed, as the service's addresses call it. */
  list: 'services' | 'products' | 'faqs' | 'team-contacts'
  /** Finds them among all that belongs to the company. */
  rowsIn: (detail: CompanyDetail) => readonly Row[]
  fields: readonly (keyof Row & string)[]
  /** What the answer says of a saved row; undefined where it doesn't tell that it is one. */
  read: (answer: Fields, row: Row) => Partial<Row> | undefined
  /** Then the next press sends the same request again, after this sentence. */
  unreadable?: string
}

const once = createOnce(askCompanies)

/** How the rows of a company are written, one by one. */
export function rowRequests<Row extends Stored>(options: RowRequests<Row>) {
  const { companyId, list, rowsIn, fields, read, unreadable = 'Save failed' } = options
  const all = path`/api/companies/${companyId}/${list}`
  return {
    /** What others have changed of a saved row since it was loaded stays. */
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
      // Two new rows that say the same are two rows.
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
