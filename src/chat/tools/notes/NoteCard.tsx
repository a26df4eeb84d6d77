import { useEffect, useRef } from 'react'
import { Button, Card } from '../../../kit/ui/index.ts'
import { formatDate, parseServiceTime } from '../../../lib/time.ts'
import { useChatStore } from '../../useChat.tsx'
import { NoteFields } from './NoteFields.tsx'
import { isComplete, type ProjectNote } from './notes.ts'

interface NoteCardProps {
  note: ProjectNote
  /** The note with what the user has typed, while it is being edited. */
  edited: ProjectNote | null
  showAuthor: boolean
  isBusy: boolean
  onEdit: (edited: ProjectNote | null) => void
  onSave: (edited: ProjectNote) => void
  onDelete: (note: ProjectNote) => void
}

export function NoteCard(props: NoteCardProps) {
  const { note, edited, showAuthor, isBusy, onEdit, onSave, onDelete } = props
  const chat = useChatStore()
  const editButton = useRef<HTMLButtonElement>(null)
  const isEdited = edited !== null
  const wasEdited = useRef(false)
  useEffect(() => {
    // The form has taken the focus with it.
    const hasNoFocus = document.activeElement === document.body
    if (wasEdited.current && !isEdited && hasNoFocus) editButton.current?.focus()
    wasEdited.current = isEdited
  }, [isEdited])

  if (edited)
    return (
      <li className="qv-project-note-form qv-shape-container">
        <NoteFields
          text={edited}
          rows={7}
          fields={{ title: 'editTitle', note: 'editNote' }}
          onChange={(change) => onEdit({ ...edited, ...change })}
        />
        <footer>
          <Button onClick={() => onEdit(null)}>Cancel</Button>
          <Button
            tone="primary"
            busy={isBusy}
            disabled={!isComplete(edited)}
            onClick={() => onSave(edited)}
          >
            {isBusy ? 'Saving…' : 'Save'}
          </Button>
        </footer>
      </li>
    )
  const { source_accessible: hasSource, source_thread_id: source } = note
  return (
    <Card
      title={note.title}
      note={[showAuthor && `Added by ${note.created_by_name}`, dateOf(note)]
        .filter(Boolean)
        .join(' · ')}
      actions={
        <>
          {hasSource && (
            <Button size="small" tone="quiet" onClick={() => void chat.open(Number(source))}>
              Source
            </Button>
          )}
          {note.can_edit && (
            <Button ref={editButton} size="small" tone="quiet" onClick={() => onEdit(note)}>
              Edit
            </Button>
          )}
          {note.can_delete && (
            <Button size="small" tone="danger" busy={isBusy} onClick={() => onDelete(note)}>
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

function dateOf({ created_at }: ProjectNote): string | null {
  const date = parseServiceTime(created_at, { bare: 'utc' })
  return date && formatDate(date, { dateStyle: 'medium' })
}
