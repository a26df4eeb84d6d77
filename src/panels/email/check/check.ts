import { createHttpClient } from '../../../lib/http.ts'
import { flag, list, number, object, text, textId, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readFolder } from '../mailbox/mailbox.ts'
import type { CheckOptions } from './checkOptions.ts'

const readAccount = object({
  uuid: textId,
  label: text,
  email: text,
  provider: text,
  is_default: flag,
})
type CheckAccount = Read<typeof readAccount>

export interface CheckAccounts {
  accounts: readonly CheckAccount[]
  /** Whether the service can search mailboxes. Older versions can't. */
  supportsMailboxSearch: boolean
  /** Maximum number of emails that one review can include. */
  maxLimit: number
}

/** The maximum for a review if the service doesn't name one. */
export const DEFAULT_MAX_LIMIT = 200

const REQUEST_FAILED = 'The email request could not be completed.'

const request = createHttpClient({
  base: '/api/email-triage',
  errorMessageSources: ['allFieldErrors', 'message'],
  fallbackMessage: REQUEST_FAILED,
})
const idempotentRequest = createIdempotentClient(request)

/**
 * Returns the `fallbackMessage` of a request that also fails if its response has a success status,
 * but lacks the expected data. `message` is then displayed.
 */
const createFallbackMessageGetter = (message: string) => (status: number) =>
  status < 400 ? message : REQUEST_FAILED

export async function loadEmailAccountsToCheck(signal: AbortSignal): Promise<CheckAccounts> {
  const answer = await request('/accounts', {
    signal,
    isSuccess: ({ accounts }) => Array.isArray(accounts),
    read: object({
      accounts: list(readAccount),
      literal_search_version: number,
      max_count: number,
    }),
    fallbackMessage: createFallbackMessageGetter('Your email accounts could not be loaded.'),
  })
  return {
    accounts: answer.accounts,
    supportsMailboxSearch: answer.literal_search_version !== 0,
    maxLimit: answer.max_count || DEFAULT_MAX_LIMIT,
  }
}

export async function loadEmailFoldersToCheck(accountUuid: string, signal: AbortSignal) {
  const { folders } = await request(path`/accounts/${accountUuid}/folders`, {
    signal,
    isSuccess: (answer) => Array.isArray(answer['folders']),
    read: object({ folders: list(readFolder) }),
    fallbackMessage: createFallbackMessageGetter('The folder list is unavailable.'),
  })
  return folders
}

const readStarted = object({
  uuid: textId,
  /** Whether a new email review was started. False if the same one was already running. */
  created: flag,
  scope_label: text,
})
export type StartedCheck = Read<typeof readStarted>

export const startMailCheck = (
  accountUuid: string,
  { folderMode, folders, readState, ...filters }: CheckOptions,
  maxEmails: number,
  thread_id: number | null,
) =>
  idempotentRequest.create('/check', {
    json: {
      connection_uuid: accountUuid,
      folder_mode: folderMode,
      folders: folderMode === 'selected' ? folders : [],
      count: maxEmails,
      read_state: readState,
      ...filters,
      thread_id,
    },
    isSuccess: (answer) => Boolean(answer['uuid']),
    read: readStarted,
    fallbackMessage: createFallbackMessageGetter(
      'The server did not confirm a queued review. Refresh your reviews before retrying.',
    ),
  })
