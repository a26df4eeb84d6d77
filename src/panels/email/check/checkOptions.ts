import type { MailFolder } from '../mailbox/mailbox.ts'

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

/** Options of a mail check, which starts an email review. */
export interface CheckOptions {
  folderMode: FolderMode
  /** Ids of the mail folders to review, in the order in which the user selected them. */
  folders: readonly string[]
  readState: ReadState
  subject: string
  /** Email address of the person or company to search for. */
  email: string
  /** Name of the person or company to search for. */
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

/** Returns the labels of the form that depend on the entered search criteria. */
export function getMailCheckLabels(options: CheckOptions): {
  startLabel: string
  limitLabel: string
} {
  // The service reads the emails to find those that match.
  if (hasText(options.topic, options.description))
    return { startLabel: 'Check Mail', limitLabel: 'Maximum matches' }
  // The mailbox finds the emails.
  if (usesMailboxSearch(options))
    return { startLabel: 'Search Mail', limitLabel: 'Maximum results' }
  // Without criteria, the service reviews the newest emails.
  return { startLabel: 'Check Mail', limitLabel: 'Newest unread messages' }
}

const hasText = (...texts: string[]) => texts.some((text) => text.trim() !== '')

/**
 * Returns whether a check can start with the selected folders: there must be at least one, and all
 * must still exist.
 */
export function isFolderSelectionValid(
  { folderMode, folders }: CheckOptions,
  loadedFolders: readonly MailFolder[] | null | undefined,
): boolean {
  if (folderMode !== 'selected') return true
  const existingIds = loadedFolders?.map(({ value }) => value) ?? []
  return folders.length > 0 && folders.every((id) => existingIds.includes(id))
}

export const getReviewLimitOptions = (maxLimit: number): number[] =>
  [...new Set([25, 50, 100, 200, maxLimit])]
    .filter((limit) => limit <= maxLimit)
    .toSorted((a, b) => a - b)
