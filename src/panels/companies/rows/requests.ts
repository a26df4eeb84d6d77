import { patchLatestRecord } from '../../../kit/data/patchLatestRecord.ts'
import { toObjectOrEmpty, type Fields } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { CompanyDetail } from '../company.ts'
import { requestCompanies, loadCompany } from '../companyRequests.ts'
import type { EditableRowsOptions } from './createEditableRows.ts'
import type { RowKey, RowRecord } from './rowState.ts'

interface RowRequestOptions<Row> {
  companyId: number
  /** Name of the list in the service's URLs. */
  list: 'services' | 'products' | 'faqs' | 'team-contacts'
  /** Returns the rows of this list from the details of the company. */
  getRows: (detail: CompanyDetail) => readonly Row[]
  /** Names of the fields that are sent to the service. */
  fieldNames: readonly (keyof Row & string)[]
  /**
   * Reads the response after a new row was saved. Returns one of these:
   *
   * - The saved values with an id.
   * - Values without an id. The row then still counts as new.
   * - Undefined if the response doesn't confirm the save. It then fails with the
   *   `unconfirmedMessage`, and clicking again repeats the same request.
   */
  readCreatedRow: (response: Fields) => Partial<Row> | undefined
  /**
   * Reads the response after an existing row was changed. Returns the saved values, or undefined if
   * the response doesn't confirm the save. By default, every response confirms it.
   */
  readUpdatedRow?: (response: Fields) => Partial<Row> | undefined
  unconfirmedMessage?: string
}

const idempotentRequest = createIdempotentClient(requestCompanies)

/** Returns the functions that save and delete single records of a company, such as its products. */
export function createCompanyRowRequests<Row extends RowRecord>(
  options: RowRequestOptions<Row>,
): Pick<EditableRowsOptions<Row>, 'save' | 'remove'> {
  const { companyId, list, getRows, fieldNames, readCreatedRow } = options
  const { readUpdatedRow = () => ({}), unconfirmedMessage = 'Save failed' } = options
  const listUrl = path`/api/companies/${companyId}/${list}`
  const getRequestBody = (row: Row) =>
    Object.fromEntries(fieldNames.map((name) => [name, row[name]]))

  function createRow(row: Row, rowKey: RowKey): Promise<Partial<Row>> {
    const json = getRequestBody(row)
    return idempotentRequest.create(listUrl, {
      json,
      // Include the row's key in the identity of the request, because two new rows with the same
      // content are separate requests.
      identity: [rowKey, json],
      read: (response) => readCreatedRow(toObjectOrEmpty(response)),
      unreadable: unconfirmedMessage,
    })
  }

  /** Saves the user's changes, and keeps what colleagues have changed since the row was loaded. */
  function updateRow(row: Row, changes: Partial<Row>): Promise<Partial<Row>> {
    const loadLatestRow = async () => {
      const latestRows = getRows(await loadCompany(companyId))
      // If a colleague has deleted the row, send it anyway. The service then returns the error.
      return latestRows.find(({ id }) => id === row.id) ?? row
    }
    return patchLatestRecord({
      loadLatest: loadLatestRow,
      changes,
      save: async (latestRow) => {
        const storedValues = await requestCompanies(`${listUrl}/${row.id}`, {
          method: 'PUT',
          json: getRequestBody(latestRow),
          read: (response) => readUpdatedRow(toObjectOrEmpty(response)),
          unreadable: unconfirmedMessage,
        })
        return { ...latestRow, ...storedValues }
      },
    })
  }

  return {
    save: (row, rowKey, changes) => (row.id ? updateRow(row, changes) : createRow(row, rowKey)),
    remove: ({ id }) =>
      requestCompanies(`${listUrl}/${id}`, {
        method: 'DELETE',
        errorMessageSources: [],
        fallbackMessage: 'Delete failed',
        unreachable: 'Delete failed',
      }),
  }
}
