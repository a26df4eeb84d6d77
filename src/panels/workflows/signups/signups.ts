import { createHttpClient } from '../../../lib/http.ts'
import {
  readAnyValue,
  dictionary,
  flag,
  idAsIs,
  list,
  number,
  oneOf,
  object,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'

const readMailbox = object({ uuid: textId, label: text, email_address: text, provider: text })

export type Mailbox = Read<typeof readMailbox>

const readSetup = object({
  connected: flag,
  connections: list(readMailbox),
  audiences: list(object({ id: textId, name: text })),
  /** Address of the company's own inbox. */
  intake: text,
})

export type SignupSetup = Read<typeof readSetup>

const readConfig = object({
  /**
   * ID of the mailbox that receives the signup emails. "shared" stands for the company's own inbox.
   */
  connection_uuid: text,
  sender: text,
  newsletter_subject: text,
  contact_subject: text,
  audience: text,
  audience_name: text,
  subscribe_mode: oneOf('pending', 'subscribed'),
  without_consent: oneOf('skip', 'transactional'),
  newsletter_is_signup: flag,
  consent_field: text,
  consent_values: list(text),
  tags: list(text),
  field_map: dictionary(text),
  merge_fields: dictionary(text),
})

export type SignupConfig = Read<typeof readConfig>

const readWorkflow = object({
  id: idAsIs,
  version: readAnyValue,
  name: text,
  active: flag,
  error: text,
  counts: dictionary(number),
  activity: list(object({ id: idAsIs, email: text, status: text, message: text })),
  config: readConfig,
})

export type SignupWorkflow = Read<typeof readWorkflow>

const readActivity = object({
  workflows: list(readWorkflow),
  exports: list(object({ uuid: textId })),
})

const readPreview = object({
  token: text,
  visitor: object({
    first_name: text,
    last_name: text,
    email: text,
    phone: text,
    fields: dictionary(text),
  }),
  action: text,
  audience: text,
})

export type SignupPreview = Read<typeof readPreview>

/** Contact details whose labels in the website form can be configured. */
export const MAPPED_FIELDS = ['email', 'name', 'first_name', 'last_name', 'phone', 'company']

const NEW_CONFIG: SignupConfig = {
  connection_uuid: 'shared',
  sender: '',
  newsletter_subject: '',
  contact_subject: '',
  audience: '',
  audience_name: '',
  subscribe_mode: 'pending',
  without_consent: 'skip',
  newsletter_is_signup: false,
  consent_field: '',
  consent_values: ['yes', 'true', '1', 'checked'],
  tags: [],
  field_map: {},
  merge_fields: {},
}

/**
 * The values in the form of a signup workflow: its settings, its name, and whether it is active.
 */
export interface SignupDraft extends SignupConfig {
  name: string
  active: boolean
}

export const getSignupWorkflowDraft = (workflow: SignupWorkflow | null): SignupDraft => ({
  ...(workflow?.config ?? NEW_CONFIG),
  name: workflow?.name ?? 'Website form signups',
  active: workflow?.active ?? true,
})

export const getSignupConfig = ({
  name: _name,
  active: _active,
  ...config
}: SignupDraft): SignupConfig => config

const request = createHttpClient({
  base: '/api/email-forms',
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'This request could not complete.',
})
const idempotentRequest = createIdempotentClient(request)

export const loadSignupSetup = (signal?: AbortSignal) =>
  request('/setup', { signal, read: readSetup })

export const loadSignupActivity = (signal?: AbortSignal) =>
  request('/activity', { signal, read: readActivity })

// The endpoint `/setup` returns different data for each query.

const readFields = object({ fields: list(object({ name: text, tag: textId })) })

export const loadAudienceFields = async (audienceId: string, signal?: AbortSignal) =>
  (await request('/setup', { query: { audience: audienceId }, signal, read: readFields })).fields

const readFolders = object({ folders: list(object({ value: textId, label: text })) })

export const loadFolders = async (mailboxId: string, signal?: AbortSignal) =>
  (await request('/setup', { query: { folders: mailboxId }, signal, read: readFolders })).folders

export interface SampleEmail {
  from: string
  subject: string
  body: string
}

export const testWorkflowWithSampleEmail = (draft: SignupDraft, sample: SampleEmail) =>
  request('/preview', {
    method: 'POST',
    json: { config: getSignupConfig(draft), sample },
    read: readPreview,
  })

const readMessage = object({ message: text })

export async function saveSignupWorkflow(
  draft: SignupDraft,
  savedWorkflow: SignupWorkflow | null,
  previewToken: string | undefined,
): Promise<string> {
  const { name, active } = draft
  const write = savedWorkflow ? idempotentRequest.update : idempotentRequest.create
  const { message } = await write('/save', {
    json: {
      ...savedWorkflow,
      name,
      active,
      config: getSignupConfig(draft),
      ...(previewToken && { preview_token: previewToken }),
    },
    read: readMessage,
  })
  return message
}

export async function runSignupWorkflowAction(
  { id: workflowId, version }: SignupWorkflow,
  action: 'pause' | 'retry' | 'delete',
): Promise<string> {
  const { message } = await idempotentRequest.update('/action', {
    changedItem: workflowId,
    json: { id: workflowId, version, action },
    read: readMessage,
  })
  return message
}

export interface ContactExport {
  connection_uuid: string
  sender: string
  keyword: string
  date_from: string
  date_to: string
  timezone: string
  folders: readonly string[]
}

/** The service expects the ID of an export request in another field. */
const idempotentExportRequest = createIdempotentClient(request, 'request_key')

export const startContactExport = (contactExport: ContactExport) =>
  idempotentExportRequest.create('/exports', { json: contactExport })

/**
 * Whether the user can retry signups that have failed or need a review. This requires an active
 * workflow.
 */
export const canRetrySignups = ({ active, error, counts }: SignupWorkflow): boolean =>
  active && (error !== '' || (counts['retry'] ?? 0) > 0 || (counts['needs_review'] ?? 0) > 0)

/** Describes how many signups have each status, for example as "2 retry · 1 needs review". */
export const formatSignupCounts = ({ counts }: SignupWorkflow): string =>
  Object.entries(counts)
    .map(([status, count]) => `${count} ${status.replaceAll('_', ' ')}`)
    .join(' · ')
