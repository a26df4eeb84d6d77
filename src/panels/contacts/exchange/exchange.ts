import { createClient } from '../../../lib/http.ts'

export interface ImportRow {
  index: number
  /** Only those that are `new` can be saved. */
  status: string
  reason?: string | null
  fields: Partial<Record<'first_name' | 'last_name' | 'email' | 'company', string | null>>
}

export interface ImportPreview {
  /** Names what was reviewed, for the steps that follow. */
  token: string
  rows: ImportRow[]
}

export interface ImportResult {
  /** `saved`, or anything else for one that was skipped. */
  status: string
  message?: string | null
}

export type ImportResults = Readonly<Partial<Record<string, ImportResult>>>

export interface ExportRow {
  key: string
  name?: string | null
  company?: string | null
  email?: string | null
  phone?: string | null
  subscription_status?: string | null
}

export interface ExportPreview {
  token: string
  rows: ExportRow[]
  count: number
  crm_available?: boolean
}

export interface CrmHandoffResult {
  name: string
  message: string
  /** `prepared` for a lead that can be sent on. */
  status: string
  lead_id?: number | null
  revision?: number | null
}

const request = createClient({
  base: '/api/contact-exchange',
  errors: ['fields', 'message', 'error'],
  fallback: (status) => `Could not complete this step (${status}).`,
})

type Step =
  | 'import-preview'
  | 'import-save'
  | 'export-preview'
  | 'export-link'
  | 'copy-emails'
  | 'handoff'

/** One step of moving people into or out of the address book. */
export const contactExchangeRequest = <Answer>(step: Step, body: object): Promise<Answer> =>
  request<Answer>(`/${step}`, {
    method: 'POST',
    ...(body instanceof FormData ? { form: body } : { json: body }),
  })

const BATCH = 5

/** What is still to be saved, as many at a time as the service takes. */
export function importBatches(selected: readonly number[], results: ImportResults): number[][] {
  const open = selected.filter((index) => !results[index])
  return Array.from({ length: Math.ceil(open.length / BATCH) }, (_, at) =>
    open.slice(at * BATCH, (at + 1) * BATCH),
  )
}

/** What the assistant is asked to do with leads that were prepared. */
export const reviewRequest = (results: readonly CrmHandoffResult[]): string => {
  const records = results
    .filter(({ status }) => status === 'prepared')
    .map(({ lead_id, revision }) => `lead ${lead_id}, revision ${revision}`)
  return `Help me review and send these saved Lead Tracker records to my connected CRM: ${records.join('; ')}. Ask which CRM if needed, preserve existing links, and prepare each confirmation before sending.`
}
