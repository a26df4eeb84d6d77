import { patchLatestRecord } from '../../../kit/data/patchLatestRecord.ts'
import { toObjectOrEmpty, type Fields } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { requestCompanies, loadCompany, type CompanyDetail } from '../company.ts'
import type { RowKey, Stored } from './rowState.ts'

interface RowRequests<Row> {
  companyId: number
  /** Name of the list in the service's URLs. */
  list: 'services' | 'products' | 'faqs' | 'team-contacts'
  /** Returns the rows of this list from the details of the company. */
  getRows: (detail: CompanyDetail) => readonly Row[]
  fields: readonly (keyof Row & string)[]
  /**
   * Reads the saved values of a row from a response. Returns undefined if the response doesn't
   * confirm the save.
   */
  read: (answer: Fields, row: Row) => Partial<Row> | undefined
  /**
   * Error message if the response doesn't confirm the save. Clicking again then repeats the same
   * request.
   */
  unreadable?: string
}

const once = createIdempotentClient(requestCompanies)

/** Returns the functions that save and delete single records of a company, such as its products. */
export function createCompanyRowRequests<Row extends Stored>(options: RowRequests<Row>) {
  const { companyId, list, getRows, fields, read, unreadable = 'Save failed' } = options
  const listUrl = path`/api/companies/${companyId}/${list}`
  const getRequestBody = (row: Row) =>
    Object.fromEntries(fields.map((field) => [field, row[field]]))
  const getResponseOptions = (row: Row) => ({
    unreadable,
    read: (answer: unknown) => read(toObjectOrEmpty(answer), row),
  })

  /** Keeps what colleagues have changed in the row since it was loaded. */
  const updateRow = (row: Row, input: Partial<Row>): Promise<Partial<Row>> =>
    patchLatestRecord(
      async () => getRows(await loadCompany(companyId)).find(({ id }) => id === row.id) ?? row,
      input,
      async (updatedRow) => {
        const stored = await requestCompanies(`${listUrl}/${row.id}`, {
          ...getResponseOptions(row),
          json: getRequestBody(updatedRow),
          method: 'PUT',
        })
        return { ...updatedRow, ...stored }
      },
    )

  function createRow(row: Row, key: RowKey): Promise<Partial<Row>> {
    const json = getRequestBody(row)
    // Include the row's key in the identity of the request, because two new rows with the same
    // content are separate requests.
    return once.create(listUrl, { ...getResponseOptions(row), json, identity: [key, json] })
  }

  return {
    save: (row: Row, key: RowKey, input: Partial<Row>): Promise<Partial<Row>> =>
      row.id ? updateRow(row, input) : createRow(row, key),
    remove: ({ id }: Row) =>
      requestCompanies(`${listUrl}/${id}`, {
        method: 'DELETE',
        errorMessageSources: [],
        fallbackMessage: 'Delete failed',
        unreachable: 'Delete failed',
      }),
  }
}
