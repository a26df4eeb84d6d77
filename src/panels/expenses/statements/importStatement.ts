import { getResponseErrorText } from '../../../lib/errorResponses.ts'
import { RequestError } from '../../../lib/http.ts'
import { toObjectOrEmpty } from '../../../lib/read.ts'
import { request } from '../expenses.ts'

export interface StatementImport {
  imported: number
  skipped: number
  total: number
  already_imported: boolean
}

const SIGNED_OUT = 'Your session expired. Sign in again and choose the statement.'
const UNCONFIRMED = 'Quorvin could not confirm the import. Check your entries before trying again.'

export async function importStatement(statement: File): Promise<StatementImport> {
  const form = new FormData()
  form.append('statement', statement)
  let response: Response
  try {
    response = await request('/import-statement', {
      method: 'POST',
      form,
      read: 'response',
      fallbackMessage: '',
      unreachable:
        'The connection ended before Quorvin confirmed the import. Check your entries or retry the same file.',
    })
  } catch (failure) {
    if (!(failure instanceof RequestError) || failure.kind !== 'http') throw failure
    throw new Error(getStatementImportError(failure.status, failure.body))
  }
  // If the session has expired, the service redirects to the sign-in page.
  if (response.redirected) throw new Error(SIGNED_OUT)
  const body: unknown = await response.json().catch(() => null)
  const result = readStatementImportResult(body)
  if (!result) throw new Error(getStatementImportError(response.status, body))
  return result
}

export function getStatementImportError(status: number, body: unknown): string {
  const reason = getResponseErrorText(body, ['error'])
  if (status === 413)
    return reason ?? 'This statement exceeds the upload limit. Export a smaller date range.'
  if (status === 419 || status === 401) return SIGNED_OUT
  return reason ?? UNCONFIRMED
}

/**
 * Reads the response to the import of a bank statement. Returns null unless it confirms how many
 * entries were imported.
 */
export function readStatementImportResult(body: unknown): StatementImport | null {
  const { success, imported, skipped, total, already_imported } = toObjectOrEmpty(body)
  const isConfirmed =
    success === true &&
    isNonNegativeInteger(imported) &&
    isNonNegativeInteger(skipped) &&
    Number.isFinite(total)
  if (!isConfirmed || Number(total) < 0) return null
  return {
    imported,
    skipped,
    total: Number(total),
    already_imported: already_imported === true,
  }
}

const isNonNegativeInteger = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 0
