import { useRecord } from '../../../kit/data/index.ts'
import { createClient, saying } from '../../../lib/http.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { listOf } from '../../../lib/read.ts'

/** A short summary of an exchange with the assistant, for the members of a project. */
export interface ProjectNote {
  id: number | string
  title: string
  note: string
  created_by_name?: string
  created_at?: string
  source_thread_id?: number | string | null
  /** Whether the user may open the conversation that it was made from. */
  source_accessible?: boolean
  can_edit?: boolean
  can_delete?: boolean
}

export type NoteText = Pick<ProjectNote, 'title' | 'note'>

/** As the service has prepared it and the user has changed it. It belongs to one project. */
export interface NoteDraft extends NoteText {
  projectId: number
  token: string
}

export const LONGEST = { title: 255, note: 20_000 }

export const isComplete = ({ title, note }: NoteText) => Boolean(title.trim() && note.trim())

const trimmed = ({ title, note }: NoteText) => ({ title: title.trim(), note: note.trim() })

const request = createClient({
  errors: ['error'],
  ...saying('Project notes could not be loaded.'),
})
const once = createOnce(request)

/** All who ask for a project's notes share them: the list shows at once what the dialog reloads. */
export const useProjectNotes = (projectId: number, options?: { when: boolean }) =>
  useRecord(['project-notes', projectId], (signal) => loadNotes(projectId, signal), options)

async function loadNotes(projectId: number, signal: AbortSignal): Promise<ProjectNote[]> {
  const { notes } = await request(path`/api/projects/${projectId}/notes`, { signal })
  return listOf(notes)
}

export async function prepareNote(
  projectId: number,
  assistantMessageId: number,
): Promise<NoteDraft> {
  const fallback = 'Quorvin could not prepare the note summary.'
  const answer = await request<{ draft?: Partial<NoteText>; draft_token?: string }>(
    '/api/project-notes/preview',
    {
      method: 'POST',
      json: { project_id: projectId, assistant_message_id: assistantMessageId },
      fallback,
      unreachable: `${fallback} Nothing was saved.`,
    },
  )
  // Without its token a draft can't be saved.
  if (!answer.draft_token) throw new Error(fallback)
  const { title = '', note = '' } = answer.draft ?? {}
  return { projectId, token: answer.draft_token, title, note }
}

export async function saveNote({ projectId, token, ...text }: NoteDraft): Promise<string> {
  const { message } = await once<{ message?: string }>(path`/api/projects/${projectId}/notes`, {
    json: { draft_token: token, ...trimmed(text) },
    fallback: 'The project note could not be saved.',
    unreachable: 'The project note could not be saved. Nothing was changed.',
  })
  return message || 'Project note saved.'
}

export const changeNote = (projectId: number, noteId: ProjectNote['id'], text: NoteText) =>
  request(path`/api/projects/${projectId}/notes/${noteId}`, {
    method: 'PUT',
    json: trimmed(text),
    ...saying('The project note could not be updated.'),
  })

export const deleteNote = (projectId: number, noteId: ProjectNote['id']) =>
  request(path`/api/projects/${projectId}/notes/${noteId}`, {
    method: 'DELETE',
    ...saying('The project note could not be deleted.'),
  })
