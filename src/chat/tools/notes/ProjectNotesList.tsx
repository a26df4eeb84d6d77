/*
 * Displays a project's notes in a collapsible section and lets the user edit and delete them. The
 * notes live in the shared record of useProjectNotes, while this component holds which note is
 * being edited and whether the section is open. Cards report clicks through callbacks; changes go
 * to the service first and then into the shared record. Deletions run through the action runner,
 * which also provides the busy state of each card.
 */
import { NotebookPen } from 'lucide-react'
import { useState } from 'react'
import { reloadAndFindItem, patchLatestRecord, useActionRunner } from '../../../kit/data/index.ts'
import {
  UnsavedInputContext,
  usePanelAdapter,
  useUnsavedInputTracker,
} from '../../../kit/context/index.ts'
import { Cards, confirmAction, ListOrStatus, Section } from '../../../kit/ui/index.ts'
import { NoteCard } from './NoteCard.tsx'
import {
  changeNote,
  deleteNote,
  useProjectNotes,
  type NoteText,
  type ProjectNote,
} from './notes.ts'
import './notes.css'

interface ProjectNotesListProps {
  projectId: number
  showAuthors?: boolean
}

/** The notes of a project, collapsed at first. */
export default function ProjectNotesList(props: ProjectNotesListProps) {
  // The key makes React start afresh for another project. Otherwise, the expanded state and the
  // edited note's id would carry over.
  return <ProjectNotesSection key={props.projectId} {...props} />
}

function ProjectNotesSection({ projectId, showAuthors = true }: ProjectNotesListProps) {
  const [isExpanded, setExpanded] = useState(false)
  // A single id, so at most one note is open for editing. Null means none.
  const [editedId, setEditedId] = useState<ProjectNote['id'] | null>(null)
  const unsavedInput = useUnsavedInputTracker()
  const list = useProjectNotes(projectId)
  const { data: notes, reload, setData } = list
  const action = useActionRunner()
  const { run, isBusy } = action
  // Only applies while no note is being edited; editing has a view of its own.
  const listView = isExpanded ? 'project_notes:expanded' : 'project_notes'
  usePanelAdapter({
    view: editedId === null ? listView : 'project_notes:edit',
    selected: { note_id: editedId },
  })

  // The service expects both title and note, but the form supplies only what changed. The changes
  // are therefore handed over together with a way to load the latest version of the note, and
  // saveNote receives the complete text.
  const saveNoteChanges = ({ id }: ProjectNote, changed: Partial<NoteText>) => {
    const saveNote = async (mergedNote: NoteText) => {
      // Must come first: if the request fails, the list keeps the old text. After it, the list
      // displays the new text without waiting for the reload.
      await changeNote(projectId, id, mergedNote)
      setData((current) =>
        current.map((note) => (note.id === id ? { ...note, ...mergedNote } : note)),
      )
      await reload()
    }
    return patchLatestRecord({
      loadLatest: () =>
        reloadAndFindItem(list, (loadedNotes) => loadedNotes.find((note) => note.id === id)),
      changes: changed,
      save: saveNote,
    })
  }
  const deleteNoteAfterConfirmation = ({ id, title }: ProjectNote) => {
    if (!confirmAction(`Delete the project note “${title}”?`)) return
    // The id is passed as a string because it may be a number or text; isBusy looks it up in the
    // same form.
    void run(String(id), title, async () => {
      await deleteNote(projectId, id)
      // Reached only after the service has deleted the note, so a failed request leaves it in the
      // list.
      setData((current) => current.filter((note) => note.id !== id))
    })
  }

  return (
    <Section
      title={`Project Notes${notes ? ` (${notes.length})` : ''}`}
      icon={<NotebookPen />}
      className="qv-project-notes"
      onOpen={() => setExpanded(true)}
      onClose={() => setExpanded(false)}
    >
      <ListOrStatus
        loadState={list}
        actionRunner={action}
        count={notes?.length}
        empty={{
          title: 'No project notes yet.',
          text: 'Use an assistant answer’s menu to add one.',
        }}
        shape="cards"
      >
        <UnsavedInputContext value={unsavedInput}>
          <Cards size="wide">
            {notes?.map((note) => (
              <NoteCard
                key={note.id}
                note={note}
                showAuthor={showAuthors}
                isEditing={editedId === note.id}
                isBusy={isBusy(String(note.id))}
                onEdit={() => unsavedInput.confirmLeave(() => setEditedId(note.id))}
                onClose={() => setEditedId(null)}
                onSave={(changed) => saveNoteChanges(note, changed)}
                onDelete={() => deleteNoteAfterConfirmation(note)}
              />
            ))}
          </Cards>
        </UnsavedInputContext>
      </ListOrStatus>
    </Section>
  )
}
