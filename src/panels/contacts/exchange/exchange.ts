import { createHttpClient } from '../../../lib/http.ts'
import {
  dictionary,
  flag,
  id,
  idAsIs,
  list,
  optional,
  number,
  object,
  text,
  type Read,
  type Reader,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'

export const readImportPreview = object({
  /**
   * Identifies the contacts that the user has reviewed. Sent with the requests that import them.
   */
  token: idAsIs,
  rows: list(
    object({
      // Leave out rows without an index, because they couldn't be imported.
      index: number.readOrUndefined,
      /** Import status of the contact. Only contacts with the status `new` can be imported. */
      status: text,
      reason: text,
      fields: object({ first_name: text, last_name: text, email: text, company: text }),
    }),
  ),
})

export type ImportPreview = Read<typeof readImportPreview>
export type ImportRow = ImportPreview['rows'][number]

/**
 * Reads the result for each imported contact. The status is `saved`, or another value if the
 * contact was skipped.
 */
const readImportResults = dictionary(object({ status: text, message: text }))

export const readSavedImport = object({ results: readImportResults })

export type ImportResults = Read<typeof readImportResults>
export type ImportResult = ImportResults[string]

export const readExportPreview = object({
  token: idAsIs,
  rows: list(
    object({
      key: idAsIs,
      name: text,
      company: text,
      email: text,
      phone: text,
      subscription_status: text,
    }),
  ),
  count: number,
  crm_available: flag,
})

export type ExportPreview = Read<typeof readExportPreview>
export type ExportRow = ExportPreview['rows'][number]

export const readCrmHandoff = object({
  results: list(
    object({
      name: text,
      message: text,
      /** `prepared` for a lead that can be sent to the CRM. */
      status: text,
      lead_id: optional(id),
      revision: optional(number),
    }),
  ),
})

export type CrmHandoffResult = Read<typeof readCrmHandoff>['results'][number]

const request = createHttpClient({
  base: '/api/contact-exchange',
  errorMessageSources: ['firstFieldError', 'message', 'error'],
  fallbackMessage: (status) => `Could not complete this step (${status}).`,
})

type Step =
  | 'import-preview'
  | 'import-save'
  | 'export-preview'
  | 'export-link'
  | 'copy-emails'
  | 'handoff'

const idempotentRequest = createIdempotentClient(request)

/** Sends the request for one step of importing or exporting contacts. */
export const contactExchangeRequest = <Answer>(step: Step, body: object, read: Reader<Answer>) =>
  idempotentRequest.create(`/${step}`, {
    read,
    ...(body instanceof FormData ? { form: body } : { json: body }),
  })

const BATCH_SIZE = 5

/**
 * Splits the selected contacts that haven't been imported yet into groups of the size that the
 * service accepts in one request.
 */
export function getRemainingImportBatches(
  selectedIndices: readonly number[],
  results: ImportResults,
): number[][] {
  const remaining = selectedIndices.filter((index) => !results[index])
  return Array.from({ length: Math.ceil(remaining.length / BATCH_SIZE) }, (_, at) =>
    remaining.slice(at * BATCH_SIZE, (at + 1) * BATCH_SIZE),
  )
}

/** Returns a message that asks the assistant to send the prepared leads to a CRM. */
export const getCrmHandoffPrompt = (results: readonly CrmHandoffResult[]): string => {
  const records = results
    .filter(({ status }) => status === 'prepared')
    .map(({ lead_id, revision }) => `lead ${lead_id}, revision ${revision}`)
  return `Help me review and send these saved Lead Tracker records to my connected CRM: ${records.join('; ')}. Ask which CRM if needed, preserve existing links, and prepare each confirmation before sending.`
}
