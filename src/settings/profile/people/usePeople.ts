/*
 * Provides the list of people, the state of its view and the actions that change either. Expanded
 * people and the open editor share one store. Writes go through `write`, which reloads the list
 * afterwards, while switching editors or collapsing a person being edited goes through
 * `leaveEditor`, so that input isn't dropped without asking.
 */
import { useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { useUnsavedInputTracker } from '../../../kit/context/index.ts'
import { useAction, useLoad } from '../../../kit/data/index.ts'
import { alertAfterTyping, confirmAction } from '../../../kit/ui/index.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { formatMoment } from '../../../lib/time.ts'
import {
  countEntries,
  deleteEntry,
  deletePerson,
  formatEntryCount,
  loadPeople,
  createReminder,
  type EntryId,
  type EntryKind,
  type MyFactsPerson,
} from './people.ts'

export type People = ReturnType<typeof usePeople>

/** The editor that is open, for a person or one of their entries. There is only one at a time. */
export interface MyFactsEditorState {
  kind: 'person' | 'merge' | 'fact' | 'relationship' | 'date'
  id: EntryId
  personId: number
}

interface View {
  expanded: ReadonlySet<number>
  editor: MyFactsEditorState | null
}

/** Each card subscribes to its own part, so that opening one doesn't re-render the others. */
const createView = () => createStore<View>(() => ({ expanded: new Set(), editor: null }))

/** The people that the assistant knows, and the actions for them. */
export function usePeople() {
  const list = useLoad(['people and dates'], loadPeople, { reloadOn: [] })
  const action = useAction()
  // `createView` is passed without calling it, so that React creates the store on the first render
  // and keeps the same one afterwards.
  const [view] = useState(createView)
  const [isWriting, setWriting] = useState(false)
  const editorText = useUnsavedInputTracker()

  // Creates a new set each time, because the store's subscribers detect changes by identity.
  const setExpanded = (ids: Iterable<number>) => view.setState({ expanded: new Set(ids) })

  /** Only one write at a time, including the reload after it. */
  async function write(work: () => Promise<unknown>) {
    setWriting(true)
    try {
      // If `work` fails, the reload is skipped and the error reaches the caller, but `finally`
      // still ends the writing state.
      await work()
      await list.reload()
    } finally {
      setWriting(false)
    }
  }

  const remove = (recordKey: string, name: string, work: () => Promise<unknown>) =>
    void action.run(`delete ${recordKey}`, name, () => write(work))

  /** Closes the open editor, after asking about unsaved input. */
  function leaveEditor(onClosed = () => {}) {
    if (!view.getState().editor) return onClosed()
    // The editor is closed inside the callback, so `onClosed` can't run while the old editor is
    // still in the store.
    editorText.confirmLeave(() => {
      view.setState({ editor: null })
      onClosed()
    })
  }

  return {
    list,
    action,
    view,
    editorText,
    isWriting,
    write,
    leaveEditor,
    // Closes without asking about unsaved input, unlike `leaveEditor`.
    closeEditor: () => view.setState({ editor: null }),

    edit(next: MyFactsEditorState) {
      // This editor is already open.
      if (sameJsonContent(view.getState().editor, next)) return
      leaveEditor(() =>
        view.setState(({ expanded: expandedIds }) => ({
          editor: next,
          expanded: new Set(expandedIds).add(next.personId),
        })),
      )
    },

    toggle(id: number) {
      const { expanded: expandedIds, editor: currentEditor } = view.getState()
      if (!expandedIds.has(id)) return setExpanded([...expandedIds, id])
      // Reads the state again when it runs, since people may have been expanded while the user was
      // being asked.
      const collapse = () =>
        setExpanded([...view.getState().expanded].filter((other) => other !== id))
      if (currentEditor?.personId === id) leaveEditor(collapse)
      else collapse()
    },
    expand: (ids: Iterable<number>) => setExpanded([...view.getState().expanded, ...ids]),
    collapseAll: () => leaveEditor(() => setExpanded([])),

    deletePerson(person: MyFactsPerson) {
      const { subject_id: id, display_name: name } = person
      // Only the first space is replaced, so "3 entries" becomes "3 attached entries".
      const removedRecords =
        countEntries(person) === 0
          ? 'this empty person record'
          : `this person and ${formatEntryCount(person).replace(' ', ' attached ')}`
      const question = `Delete ${name}? Quorvin will remove ${removedRecords}, including memory mirrors and any date reminders.`
      if (!confirmAction(question)) return
      const work = async () => {
        // The editor is closed only after the deletion has succeeded, so a failed one leaves it
        // open.
        await deletePerson(id)
        if (view.getState().editor?.personId === id) view.setState({ editor: null })
      }
      remove(`person ${id}`, name, work)
    },

    deleteEntry(kind: EntryKind, id: EntryId, name: string) {
      const question = `Delete this ${kind}? Quorvin will remove the structured record and its memory mirror.`
      // The inner `deleteEntry` is the imported request, not this method.
      if (confirmAction(question)) remove(`${kind} ${id}`, name, () => deleteEntry(kind, id))
    },

    remind: (id: EntryId) =>
      void action.run('remind', () =>
        write(async () => {
          const { next_at } = await createReminder(id)
          // Shows the service's text if formatting gives an empty result. If both are empty, the
          // part in parentheses is omitted.
          const next = formatMoment(next_at) || next_at
          alertAfterTyping(`Reminder set one month before${next && ` (next: ${next})`}.`)
        }),
      ),
  }
}
