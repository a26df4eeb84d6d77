import { createHttpClient } from '../../../lib/http.ts'
import { flag, list, number, record, text, textId, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readFolder, type MailFolder } from '../mailbox/mailbox.ts'

const readAccount = record({
  uuid: textId,
  label: text,
  email: text,
  provider: text,
  is_default: flag,
})
export type CheckAccount = Read<typeof readAccount>

export interface CheckAccounts {
  accounts: readonly CheckAccount[]
  /** Version of the search for keywords in emails that the service supports. 0 if it has none. */
  searchVersion: number
  /** Maximum number of emails that one review can include. */
  maxCount: number
}

export type FolderMode = 'saved' | 'inbox' | 'selected'

export const FOLDER_MODES: readonly { value: FolderMode; label: string }[] = [
  { value: 'saved', label: 'Use saved selection' },
  { value: 'inbox', label: 'Inbox' },
  { value: 'selected', label: 'Choose folders…' },
]

export type ReadState = 'all' | 'unread' | 'read'

export const READ_STATES: readonly { value: ReadState; label: string }[] = [
  { value: 'all', label: 'Read and unread' },
  { value: 'unread', label: 'Unread only' },
  { value: 'read', label: 'Read only' },
]

export interface CheckOptions {
  folderMode: FolderMode
  /** Ids of the mail folders to review, in the order in which the user selected them. */
  folders: readonly string[]
  readState: ReadState
  subject: string
  email: string
  name: string
  topic: string
  description: string
  date_from: string
  date_to: string
}

export const NO_OPTIONS: CheckOptions = {
  folderMode: 'saved',
  folders: [],
  readState: 'all',
  subject: '',
  email: '',
  name: '',
  topic: '',
  description: '',
  date_from: '',
  date_to: '',
}

export const MAX_FOLDERS = 30

/**
 * Returns whether the mailbox itself can search for at least one of the criteria: a name, an
 * address, a subject or a date. For topics and descriptions, the service has to read the emails.
 */
export const usesMailboxSearch = ({ name, email, subject, date_from, date_to }: CheckOptions) =>
  hasText(name, email, subject, date_from, date_to)

/**
 * Returns the labels of the form for an email review, which depend on the entered search criteria.
 */
export function getMailCheckFormTexts(options: CheckOptions): { start: string; limit: string } {
  const needsReading = hasText(options.topic, options.description)
  if (needsReading) return { start: 'Check Mail', limit: 'Maximum matches' }
  return usesMailboxSearch(options)
    ? { start: 'Search Mail', limit: 'Maximum results' }
    : { start: 'Check Mail', limit: 'Newest unread messages' }
}

const hasText = (...texts: string[]) => texts.some((text) => text.trim() !== '')

/**
 * Returns whether an email review can start with the selected folders: there must be at least one,
 * and all must still exist.
 */
export const isFolderSelectionValid = (
  { folderMode, folders }: CheckOptions,
  loadedFolders: readonly MailFolder[] | null | undefined,
): boolean =>
  folderMode !== 'selected' ||
  (folders.length > 0 &&
    Boolean(loadedFolders) &&
    folders.every((value) => loadedFolders?.some((folder) => folder.value === value)))

export const getReviewLimitOptions = (maxLimit: number): number[] =>
  [...new Set([25, 50, 100, 200, maxLimit])]
    .filter((limit) => limit <= maxLimit)
    .toSorted((a, b) => a - b)

const REQUEST_FAILED = 'The email request could not be completed.'

const request = createHttpClient({
  base: '/api/email-triage',
  errorSources: ['allFields', 'message'],
  fallback: REQUEST_FAILED,
})
const once = createIdempotentClient(request)

/**
 * Returns a function that chooses the error message of a request: `missingDataMessage` if the
 * response has a success status, but lacks the expected data, and otherwise a general message.
 */
const createErrorMessageGetter = (missingDataMessage: string) => (status: number) =>
  status < 400 ? missingDataMessage : REQUEST_FAILED

export async function loadEmailAccountsToCheck(signal: AbortSignal): Promise<CheckAccounts> {
  const answer = await request('/accounts', {
    signal,
    isSuccess: ({ accounts }) => Array.isArray(accounts),
    read: record({
      accounts: list(readAccount),
      literal_search_version: number,
      max_count: number,
    }),
    fallback: createErrorMessageGetter('Your email accounts could not be loaded.'),
  })
  return {
    accounts: answer.accounts,
    searchVersion: answer.literal_search_version,
    maxCount: answer.max_count || 200,
  }
}

export async function loadEmailFoldersToCheck(accountUuid: string, signal: AbortSignal) {
  const { folders } = await request(path`/accounts/${accountUuid}/folders`, {
    signal,
    isSuccess: (answer) => Array.isArray(answer['folders']),
    read: record({ folders: list(readFolder) }),
    fallback: createErrorMessageGetter('The folder list is unavailable.'),
  })
  return folders
}

const readStarted = record({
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
  once.add('/check', {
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
    fallback: createErrorMessageGetter(
      'The server did not confirm a queued review. Refresh your reviews before retrying.',
    ),
  })
