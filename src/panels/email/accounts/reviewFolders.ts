import { createClient } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'
import type { ListedFolder } from '../FolderChooser.tsx'

export type FolderProvider = 'imap' | 'outlook'

export interface FolderSelection {
  mode: 'inbox' | 'selected' | 'all'
  folders: readonly string[]
  version: unknown
  /** Only for Outlook; missing means true. */
  focused_only?: boolean
  /** The names of saved folders that are no longer listed. */
  folder_labels?: Readonly<Record<string, string>>
}

export interface ReviewFolders {
  folders: readonly ListedFolder[]
  selection: FolderSelection
}

interface SentFolder extends ListedFolder {
  delimiter?: string | null
}

const DEEPEST = 5

/** How deep a folder lies: as the provider says, else by its path. */
export function depthOf({ value, depth, delimiter }: SentFolder): number {
  const found = depth ?? (delimiter ? value.split(delimiter).length - 1 : 0)
  return Math.min(found, DEEPEST)
}

const request = createClient({
  base: '/api/email-preferences',
  errors: ['message'],
  fallback: 'Could not load email folders.',
})

export async function loadReviewFolders(
  provider: FolderProvider,
  uuid: string,
  signal: AbortSignal,
): Promise<ReviewFolders> {
  const { folders = [], selection } = await request<{
    folders?: SentFolder[]
    selection: FolderSelection
  }>(path`/${provider}-folders/${uuid}`, {
    signal,
    accept: (answer) => Boolean(answer['selection']),
  })
  return {
    folders: folders.map((folder) => {
      const depth = depthOf(folder)
      return { value: folder.value, label: depth > 0 ? `— ${folder.label}` : folder.label, depth }
    }),
    selection: { ...selection, folders: selection.folders ?? [] },
  }
}

export async function saveReviewFolders(
  provider: FolderProvider,
  uuid: string,
  { mode, folders, version, focused_only = true }: FolderSelection,
): Promise<FolderSelection> {
  const { selection } = await request<{ selection: FolderSelection }>(
    path`/${provider}-folders/${uuid}`,
    {
      method: 'PUT',
      json: {
        mode,
        folders: mode === 'selected' ? folders : [],
        version,
        ...(provider === 'outlook' && { focused_only }),
      },
      accept: (answer) => Boolean(answer['selection']),
    },
  )
  return { ...selection, folders: selection.folders ?? [] }
}
