import { useLoadRecord } from '../../../kit/data/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { anyId, flag, id, list, optional, type Read, object, text } from '../../../lib/read.ts'

/** A short summary of a conversation with the assistant, for the members of a project. */
const readNote = object({
  id: anyId,
  title: text,
  note: text,
  created_by_name: text,
  created_at: text,
  source_thread_id: optional(id),
  /** Whether the user can open the conversation that the note was created from. */
  source_accessible: flag,
  can_edit: flag,
  can_delete: flag,
})

export type ProjectNote = Read<typeof readNote>

export type NoteText = Pick<ProjectNote, 'title' | 'note'>

/**
 * Draft of a project note, written by the service and edited by the user. It can only be saved in
 * the project for which it was requested.
 */
export interface NoteDraft extends NoteText {
  projectId: number
  token: string
}

export const MAX_NOTE_LENGTHS = { title: 255, note: 20_000 }

export const isNoteComplete = ({ title, note }: NoteText) => Boolean(title.trim() && note.trim())

const trimNote = ({ title, note }: NoteText) => ({ title: title.trim(), note: note.trim() })

const request = createHttpClient({
  errorMessageSources: ['error'],
  ...getDefaultErrorMessageOptions('Project notes could not be loaded.'),
})
const idempotentRequest = createIdempotentClient(request)

/**
 * Loads the notes of a project. All components that call this share the loaded notes: when the
 * dialog reloads them, the list is updated, too.
 */
export const useProjectNotes = (projectId: number, options?: { enabled: boolean }) =>
  useLoadRecord(
    ['project-notes', projectId],
    (signal) => loadProjectNotes(projectId, signal),
    options,
  )

/**
 * Returns a function that reloads the notes of a project if they are displayed elsewhere. Doesn't
 * load them otherwise.
 */
export function useReloadDisplayedNotes(projectId: number): () => Promise<void> {
  const notes = useProjectNotes(projectId, { enabled: false })
  return async () => {
    if (notes.data) await notes.reload()
  }
}

async function loadProjectNotes(projectId: number, signal: AbortSignal): Promise<ProjectNote[]> {
  const { notes } = await request(path`/api/projects/${projectId}/notes`, {
    signal,
    read: object({ notes: list(readNote) }),
  })
  return notes
}

export async function generateNoteDraft(
  projectId: number,
  assistantMessageId: number,
): Promise<NoteDraft> {
  const fallback = 'Quorvin could not prepare the note summary.'
  const { draft, draft_token: token } = await request('/api/project-notes/preview', {
    method: 'POST',
    json: { project_id: projectId, assistant_message_id: assistantMessageId },
    read: object({ draft: object({ title: text, note: text }), draft_token: text }),
    fallbackMessage: fallback,
    unreachable: `${fallback} Nothing was saved.`,
  })
  // Treat a response without a token as an error, because the draft couldn't be saved without it.
  if (!token) throw new Error(fallback)
  return { projectId, token, title: draft.title, note: draft.note }
}

export async function createNote({ projectId, token, ...edits }: NoteDraft): Promise<string> {
  const { message } = await idempotentRequest.create(path`/api/projects/${projectId}/notes`, {
    json: { draft_token: token, ...trimNote(edits) },
    read: object({ message: text }),
    fallbackMessage: 'The project note could not be saved.',
    unreachable: 'The project note could not be saved. Nothing was changed.',
  })
  return message || 'Project note saved.'
}

export const changeNote = (projectId: number, noteId: ProjectNote['id'], edits: NoteText) =>
  request(path`/api/projects/${projectId}/notes/${noteId}`, {
    method: 'PUT',
    json: trimNote(edits),
    ...getDefaultErrorMessageOptions('The project note could not be updated.'),
  })

export const deleteNote = (projectId: number, noteId: ProjectNote['id']) =>
  request(path`/api/projects/${projectId}/notes/${noteId}`, {
    method: 'DELETE',
    ...getDefaultErrorMessageOptions('The project note could not be deleted.'),
  })
