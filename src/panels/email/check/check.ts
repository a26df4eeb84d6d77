import { createHttpClient } from '../../../lib/http.ts'
import { flag, list, number, object, text, textId, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readFolder, type MailFolder } from '../mailbox/mailbox.ts'

const readAccount = object({
  uuid: textId,
  label: text,
  email: text,
  provider: text,
  is_default: flag,
})
export type CheckAccount = Read<typeof readAccount>

export interface CheckAccounts {
  accounts: readonly CheckAccount[]
  /** Whether the service can search mailboxes. Older versions can't. */
  supportsMailboxSearch: boolean
  /** Maximum number of emails that one review can include. */
  maxLimit: number
}

/** The maximum for a review if the service doesn't name one. */
export const DEFAULT_MAX_LIMIT = 200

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
  // The service reads the emails to find those that match.
  if (hasText(options.topic, options.description))
    return { start: 'Check Mail', limit: 'Maximum matches' }
  // The mailbox finds the emails.
  if (usesMailboxSearch(options)) return { start: 'Search Mail', limit: 'Maximum results' }
  // Without criteria, the service reviews the newest emails.
  return { start: 'Check Mail', limit: 'Newest unread messages' }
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
  errorMessageSources: ['allFields', 'message'],
  fallbackMessage: REQUEST_FAILED,
})
const once = createIdempotentClient(request)

/**
 * For the option `fallbackMessage` of a request, which is the error message if the response has none. A
 * request also fails if its response has a success status, but lacks the expected data. The message
 * is then `missingDataMessage`.
 */
const createFallbackMessage = (missingDataMessage: string) => (status: number) =>
  status < 400 ? missingDataMessage : REQUEST_FAILED

export async function loadEmailAccountsToCheck(signal: AbortSignal): Promise<CheckAccounts> {
  const answer = await request('/accounts', {
    signal,
    isSuccess: ({ accounts }) => Array.isArray(accounts),
    read: object({
      accounts: list(readAccount),
      literal_search_version: number,
      max_count: number,
    }),
    fallbackMessage: createFallbackMessage('Your email accounts could not be loaded.'),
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
    fallbackMessage: createFallbackMessage('The folder list is unavailable.'),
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
  once.create('/check', {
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
    fallbackMessage: createFallbackMessage(
      'The server did not confirm a queued review. Refresh your reviews before retrying.',
    ),
  })
