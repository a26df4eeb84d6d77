/*
 * Displays one project note as a card, or as a form while it is being edited. It keeps no state of
 * its own: the list decides which note is edited and carries out saving and deleting through the
 * callbacks.
 */
import { Button, Card } from '../../../kit/ui/index.ts'
import { formatDate } from '../../../lib/time.ts'
import { useChatStore } from '../../useChatState.tsx'
import { ProjectNoteForm } from './ProjectNoteForm.tsx'
import type { NoteText, ProjectNote } from './notes.ts'

interface NoteCardProps {
  note: ProjectNote
  showAuthor: boolean
  isEditing: boolean
  /**
   * Affects the Delete button only; the edit form tracks its own saving.
   */
  isBusy: boolean
  onEdit: () => void
  onClose: () => void
  /**
   * Receives just the fields that the user changed, not the whole note.
   */
  onSave: (changed: Partial<NoteText>) => Promise<void>
  onDelete: () => void
}

export function NoteCard(props: NoteCardProps) {
  const { note, showAuthor, isEditing, isBusy, onEdit, onClose, onSave, onDelete } = props
  // Must stay above the early return, because React needs the same hooks on every render.
  const chat = useChatStore()

  if (isEditing)
    return (
      <li>
        <ProjectNoteForm note={note} onSave={onSave} onClose={onClose} />
      </li>
    )
  // Falsy if the note has no source conversation or the user can't open it; the Source button is
  // then left out.
  const sourceThreadId = note.source_accessible && note.source_thread_id
  return (
    <Card
      title={note.title}
      note={[
        showAuthor && note.created_by_name && `Added by ${note.created_by_name}`,
        formatDate(note.created_at),
      ]
        .filter(Boolean)
        .join(' · ')}
      actions={
        <>
          {sourceThreadId && (
            <Button size="small" tone="quiet" onClick={() => void chat.open(sourceThreadId)}>
              Source
            </Button>
          )}
          {note.can_edit && (
            <Button size="small" tone="quiet" onClick={onEdit}>
              Edit
            </Button>
          )}
          {note.can_delete && (
            <Button size="small" tone="danger" busy={isBusy} hidesRow onClick={onDelete}>
              Delete
            </Button>
          )}
        </>
      }
    >
      <p className="qv-project-note-text">{note.note}</p>
    </Card>
  )
}
