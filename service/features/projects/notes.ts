/*
 * Keeps notes that belong to a project and come from an answer in a conversation. Creating one
 * takes two requests: the preview suggests a text and stores the project and thread under a draft
 * token, and the second request trades this token for a note. The server therefore takes the
 * source of a note from its own draft, not from the request. Reading, editing and deleting work on
 * the same table, and each has its own rule about who may do it.
 */
import { PEOPLE } from '../../company/company.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { createDraftStore } from '../../world/drafts.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import conversations, { type Exchange } from '../chat/conversations.ts'
import people from '../users/people.ts'
import projects from './projects.ts'

interface ProjectNote {
  id: number
  project_id: number
  title: string
  note: string
  created_by: number
  created_at: string
  source_thread_id: number
}

const [, , priya] = PEOPLE

/** Endpoints for the notes of a project. Members create them from the assistant's answers. */
export default function projectNotes(world: World) {
  const currentSession = world.use(session)
  const { getName } = world.use(people)
  const { threads, getReadableThreads, getExchange } = world.use(conversations)
  const projectTable = world.use(projects)
  // Links the preview to the request that creates the note. It holds only the IDs, because the
  // user can still change the suggested title and text.
  const drafts = createDraftStore<{ project: number; thread: number }>()
  const notes = world.table<ProjectNote>({
    item: 'note',
    // This is a function because the signed-in user and the time can differ from one note to the
    // next.
    blank: () => ({ created_by: currentSession.user.id, created_at: new Date().toISOString() }),
    // Newest first. ISO timestamps in UTC have a fixed format, so comparing them as text also
    // compares them by time.
    sort: (a, b) => b.created_at.localeCompare(a.created_at),
  })
  // Deleting is open to administrators too, while editing is left to the author. Both the list and
  // the DELETE endpoint use this, so the button and the rule agree.
  const canDeleteNote = (authorId: number) =>
    authorId === currentSession.user.id || isAdmin(currentSession)
  // Looks up the note by its own ID, then checks that it belongs to the project in the path.
  // Without this check, a note could be changed through the address of any other project.
  const getProjectNote = ({ id, note }: { id: string; note: string }) => {
    const projectNote = notes.get(note)
    if (projectNote.project_id !== projectTable.get(id).id)
      throw refuse(404, 'This note no longer exists.')
    return projectNote
  }

  world.on('POST /api/project-notes/preview', ({ json }) => {
    const { project_id, assistant_message_id } = json()
    const project = projectTable.get(project_id).id
    const source = getExchange(assistant_message_id)
    return {
      draft: suggestNoteFromAnswer(
        source,
        getName(source.question.author_id ?? source.thread.user_id),
      ),
      draft_token: drafts.add({ project, thread: source.thread.id }),
    }
  })
  world.on('GET /api/projects/:id/notes', ({ params }) => {
    const project = projectTable.get(params.id).id
    return {
      notes: notes
        .all()
        .filter((note) => note.project_id === project)
        .map(({ created_by, ...note }) => ({
          ...note,
          created_by_name: getName(created_by),
          source_accessible: getReadableThreads().some(({ id }) => id === note.source_thread_id),
          can_edit: created_by === currentSession.user.id,
          can_delete: canDeleteNote(created_by),
        })),
    }
  })
  world.on('POST /api/projects/:id/notes', ({ params, json }) => {
    const token = json()['draft_token']
    const { project, thread } = drafts.get(token)
    if (project !== projectTable.get(params.id).id)
      throw refuse(422, 'This draft belongs to another project.')
    // `requireValidNote` returns just the title and the text, so other fields in the request, such
    // as an author, never reach the table.
    notes.add({ ...requireValidNote(json()), project_id: project, source_thread_id: thread })
    // Remove the draft only after the note was added. If the text is refused as too long, the
    // token still works for another attempt.
    drafts.remove(token)
    return { message: `The note was added to ${projectTable.get(project).project_name}.` }
  })
  world.on('PUT /api/projects/:id/notes/:note', ({ params, json }) => {
    const { id, created_by } = getProjectNote(params)
    if (created_by !== currentSession.user.id)
      throw refuse(403, 'Only its author can edit this note.')
    notes.change(id, requireValidNote(json()))
  })
  world.on('DELETE /api/projects/:id/notes/:note', ({ params }) => {
    const { id, created_by } = getProjectNote(params)
    if (!canDeleteNote(created_by)) throw refuse(403, 'Only its author can delete this note.')
    notes.remove(id)
  })

  // The sample notes need a project and one of its threads as their source. If either is missing,
  // none are added.
  const [project] = projectTable.all()
  const thread = threads.all().find(({ project_id }) => project_id === project?.id)
  if (project && thread)
    for (const note of SAMPLE)
      notes.add({ ...note, project_id: project.id, source_thread_id: thread.id })
  return notes
}

/**
 * Suggests a title and a text for a project note about an answer of the assistant: the question,
 * and the first lines of the answer.
 */
function suggestNoteFromAnswer({ question, answer }: Exchange, asker: string | null) {
  // Removes Markdown signs, but keeps hyphens, so that lists stay readable.
  const plain = answer.message.replaceAll(/[*_`#>|]/g, '')
  // Drops lines without a letter, digit or underscore. “**Yes.**”, “---” and “- Order 49” become
  // “Yes.” and “- Order 49”. At most seven lines end up in the note: the first and six more.
  const [first = '', ...more] = plain.split(/\n+/).filter((line) => /\w/.test(line))
  return {
    title: question.message.replace(/[?.!]+$/, '').slice(0, 80),
    note: [`${asker?.split(' ')[0]} asked: ${question.message}`, '', first, ...more.slice(0, 6)]
      .join('\n')
      .trim(),
  }
}

function requireValidNote({ title, note }: Partial<ProjectNote>) {
  if (!title?.trim() || !note?.trim()) throw refuse(422, 'A note needs a title and a text.')
  // The limits are inclusive: a title of 255 characters is accepted, one of 256 isn't. The text is
  // measured and saved as it was sent, without trimming.
  if (title.length > 255 || note.length > 20_000) throw refuse(422, 'This note is too long.')
  return { title, note }
}

const SAMPLE: Partial<ProjectNote>[] = [
  {
    title: 'Shingles: 49 bundles are enough',
    note: 'We have twelve bundles left in the yard from the Dunmore job.\nThey’re the same color but from a different batch, so keep them together on the rear slope.',
    created_by: priya.id,
    created_at: dateTimeFromNow(-1, '09:40'),
  },
  {
    title: 'Access for the scaffolding',
    note: 'The gate on the garden side is 7 ft wide. The neighbors are away until the end of the month.',
    created_at: dateTimeFromNow(-3, '16:05'),
  },
]
