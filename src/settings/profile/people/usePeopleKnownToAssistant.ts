import { useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { useUnsavedInputTracker } from '../../../kit/context/index.ts'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import { alertAfterTyping, confirmAction } from '../../../kit/ui/index.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { countPersonEntries, type EntryId, type MyFactsPerson } from './people.ts'
import {
  deleteEntry,
  deletePerson,
  loadPeople,
  createReminder,
  type EntryKind,
} from './peopleRequests.ts'

export type People = ReturnType<typeof usePeopleKnownToAssistant>

/** The open editor, for a person or for one of their entries. Only one can be open at a time. */
export interface MyFactsEditorState {
  kind: 'person' | 'merge' | 'fact' | 'relationship' | 'date'
  id: EntryId
  personId: number
}

interface View {
  expanded: ReadonlySet<number>
  editor: MyFactsEditorState | null
}

/**
 * Store for the expanded people and the open editor. Each row subscribes to its own part, so that
 * expanding one doesn't re-render the others.
 */
const createPeopleViewStore = () => createStore<View>(() => ({ expanded: new Set(), editor: null }))

/** Loads the people that the assistant knows about. Also returns the actions for changing them. */
export function usePeopleKnownToAssistant() {
  const list = useLoad(['people and dates'], loadPeople, { reloadOnPageReturn: true })
  const action = useActionRunner()
  const [viewStore] = useState(createPeopleViewStore)
  const [isWriting, setWriting] = useState(false)
  const editorInput = useUnsavedInputTracker()

  const setExpandedPeople = (personIds: Iterable<number>) =>
    viewStore.setState({ expanded: new Set(personIds) })

  const closeEditor = () => viewStore.setState({ editor: null })

  /**
   * Saves a change and reloads the list. Other changes are disabled until the list has reloaded.
   */
  async function saveAndReload(saveChange: () => Promise<unknown>) {
    setWriting(true)
    try {
      await saveChange()
      await list.reload()
    } finally {
      setWriting(false)
    }
  }

  const runDeletionAndReloadPeople = (
    recordKey: string,
    name: string,
    work: () => Promise<unknown>,
  ) => void action.run(`delete ${recordKey}`, name, () => saveAndReload(work))

  /**
   * Closes the open editor and calls `onClosed`. If there is unsaved input, the user is asked
   * first.
   */
  function confirmAndCloseEditor(onClosed = () => {}) {
    if (!viewStore.getState().editor) return onClosed()
    editorInput.confirmLeave(() => {
      closeEditor()
      onClosed()
    })
  }

  return {
    list,
    action,
    viewStore,
    editorInput,
    isWriting,
    saveAndReload,
    confirmAndCloseEditor,
    closeEditor,

    edit(next: MyFactsEditorState) {
      // Do nothing if this editor is already open, so that its input is kept.
      if (sameJsonContent(viewStore.getState().editor, next)) return
      confirmAndCloseEditor(() =>
        viewStore.setState(({ expanded }) => ({
          editor: next,
          expanded: new Set(expanded).add(next.personId),
        })),
      )
    },

    toggle(id: number) {
      const { expanded, editor } = viewStore.getState()
      if (!expanded.has(id)) return setExpandedPeople([...expanded, id])
      const collapsePerson = () =>
        setExpandedPeople([...viewStore.getState().expanded].filter((other) => other !== id))
      if (editor?.personId === id) confirmAndCloseEditor(collapsePerson)
      else collapsePerson()
    },
    expand: (ids: Iterable<number>) =>
      setExpandedPeople([...viewStore.getState().expanded, ...ids]),
    collapseAll: () => confirmAndCloseEditor(() => setExpandedPeople([])),

    deletePerson(person: MyFactsPerson) {
      const { subject_id: id, display_name: name } = person
      const entryCount = countPersonEntries(person)
      const removedRecords =
        entryCount === 0
          ? 'this empty person record'
          : `this person and ${formatCountWithNoun(entryCount, 'attached entry', 'attached entries')}`
      const question = `Delete ${name}? Quorvin will remove ${removedRecords}, including memory mirrors and any date reminders.`
      if (!confirmAction(question)) return
      const deletePersonAndCloseEditor = async () => {
        await deletePerson(id)
        if (viewStore.getState().editor?.personId === id) closeEditor()
      }
      runDeletionAndReloadPeople(`person ${id}`, name, deletePersonAndCloseEditor)
    },

    deleteEntry(kind: EntryKind, id: EntryId, name: string) {
      const question = `Delete this ${kind}? Quorvin will remove the structured record and its memory mirror.`
      if (confirmAction(question))
        runDeletionAndReloadPeople(`${kind} ${id}`, name, () => deleteEntry(kind, id))
    },

    remind: (id: EntryId) =>
      void action.run('remind', () =>
        saveAndReload(async () => {
          const { next_at } = await createReminder(id)
          const next = formatDateTime(next_at) || next_at
          alertAfterTyping(`Reminder set one month before${next && ` (next: ${next})`}.`)
        }),
      ),
  }
}
