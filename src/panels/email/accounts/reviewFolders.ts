import { createHttpClient } from '../../../lib/http.ts'
import {
  dictionary,
  flag,
  isObjectWithFields,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  textId,
  withDefault,
  type Fields,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'

export type FolderProvider = 'imap' | 'outlook'

const readSelection = object({
  mode: oneOf('inbox', 'selected', 'all'),
  folders: list(text),
  /** Sent back with each save, so that the service can detect changes made elsewhere. */
  version: (version: unknown) => version ?? null,
  /** Whether reviews only include the "Focused" inbox of Outlook. Ignored for other providers. */
  focused_only: withDefault(flag, true),
  /**
   * Readable names of the folders that the user has saved, by folder id. Needed for folders that no
   * longer exist in the mailbox.
   */
  folder_labels: dictionary(text),
})
export type FolderSelection = Read<typeof readSelection>

const readLoadedFolder = object({
  value: textId,
  label: text,
  depth: optional(number),
  delimiter: text,
})
type LoadedFolder = Read<typeof readLoadedFolder>

const MAX_DEPTH = 5

/**
 * Returns how many levels of folders contain this one, at most `MAX_DEPTH`. If the email provider
 * doesn't report the number, it's derived from the folder's path.
 */
function getFolderDepth({ value, depth, delimiter }: LoadedFolder): number {
  const actualDepth = depth ?? (delimiter ? value.split(delimiter).length - 1 : 0)
  return Math.min(actualDepth, MAX_DEPTH)
}

const request = createHttpClient({
  base: '/api/email-preferences',
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not load email folders.',
})

const hasSelection = (answer: Fields) => isObjectWithFields(answer['selection'])

export async function loadFoldersAndReviewSelection(
  provider: FolderProvider,
  connectionUuid: string,
  signal: AbortSignal,
) {
  const { folders, selection } = await request(path`/${provider}-folders/${connectionUuid}`, {
    signal,
    isSuccess: hasSelection,
    read: object({ folders: list(readLoadedFolder), selection: readSelection }),
  })
  return {
    folders: folders.map((folder) => {
      const depth = getFolderDepth(folder)
      return { value: folder.value, label: depth > 0 ? `— ${folder.label}` : folder.label, depth }
    }),
    selection,
  }
}
export type ReviewFolders = Awaited<ReturnType<typeof loadFoldersAndReviewSelection>>

export async function saveEmailFoldersToReview(
  provider: FolderProvider,
  connectionUuid: string,
  { mode, folders, version, focused_only }: FolderSelection,
) {
  const { selection } = await request(path`/${provider}-folders/${connectionUuid}`, {
    method: 'PUT',
    json: {
      mode,
      folders: mode === 'selected' ? folders : [],
      version,
      ...(provider === 'outlook' && { focused_only }),
    },
    isSuccess: hasSelection,
    read: object({ selection: readSelection }),
  })
  return selection
}
