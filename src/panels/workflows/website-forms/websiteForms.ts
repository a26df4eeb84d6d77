import type { Tone } from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { anyId, readAnyValue, flag, list, object, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'

const readForm = object({
  id: anyId,
  name: text,
  category: text,
  assignee: text,
  create_lead: flag,
  acknowledge: flag,
  acknowledgment: text,
  enabled: flag,
  /** Describes a problem with the form. Empty if there is none. */
  attention: text,
  last_received_at: text,
  last_subject: text,
  version: readAnyValue,
})

export type WebsiteForm = Read<typeof readForm>

const readSettings = object({
  categories: list(text),
  members: list(object({ id: anyId, name: text })),
  forms: list(readForm),
  url: text,
})

export type WebsiteFormSettings = Read<typeof readSettings>

export interface FormDraft {
  name: string
  category: string
  assignee: string
  create_lead: boolean
  acknowledge: boolean
  acknowledgment: string
}

const request = createHttpClient({
  base: '/api/website-form-settings',
  errorMessageSources: ['firstFieldError', 'message'],
  fallbackMessage: 'The connection could not be updated.',
})
/**
 * Sends requests that must only run once, even if they are retried. For example, the service
 * creates a new secret, and a retry after a lost response has to return the same one.
 */
const idempotentRequest = createIdempotentClient(request)

export const loadWebsiteForms = (signal?: AbortSignal) =>
  request('', { signal, cache: 'no-store', read: readSettings })

/** Each of the requests below can return a new secret. Otherwise, the text is empty. */
const readSecret = object({ secret: text })

export async function saveWebsiteForm(
  draft: FormDraft,
  savedForm: WebsiteForm | null,
): Promise<string> {
  if (!savedForm) {
    const { secret } = await idempotentRequest.create('', { json: draft, read: readSecret })
    return secret
  }
  const { id, ...savedFields } = savedForm
  const { secret } = await idempotentRequest.update(path`/${id}/edit`, {
    json: { ...savedFields, ...draft },
    read: readSecret,
  })
  return secret
}

export type FormAction = 'enable' | 'disable' | 'rotate'

export async function runWebsiteFormActionAndGetSecret(
  { id, version }: WebsiteForm,
  action: FormAction,
) {
  const { secret } = await idempotentRequest.update(path`/${id}/${action}`, {
    changedItem: id,
    json: { version },
    read: readSecret,
  })
  return secret
}

/**
 * Sends a test submission. `submissionReference` identifies it, so that a retry doesn't create
 * another one.
 */
export async function sendTestSubmissionAndGetSecret(
  { id }: WebsiteForm,
  submissionReference: string,
): Promise<string> {
  const { secret } = await request(path`/${id}/test`, {
    method: 'POST',
    json: { reference: submissionReference },
    read: readSecret,
  })
  return secret
}

/** Returns the status of a website form's connection, as displayed in its badge. */
export function getFormConnectionStatus({ enabled, attention, last_received_at }: WebsiteForm): {
  label: string
  tone: Tone
} {
  if (!enabled) return { label: 'Disabled', tone: 'neutral' }
  if (attention) return { label: 'Needs attention', tone: 'warning' }
  if (last_received_at) return { label: 'Connected', tone: 'success' }
  return { label: 'No submissions yet', tone: 'neutral' }
}

/**
 * Returns an example of the request that the website's server has to send for each form submission.
 */
export const getExampleHttpRequest = (url: string) =>
  `POST ${url}
Authorization: Bearer YOUR_SECRET
Content-Type: application/json

${JSON.stringify(
  {
    reference: 'application-104',
    name: 'Example Applicant',
    email: 'applicant@example.com',
    message: 'I would like to apply.',
  },
  null,
  2,
)}`
