import { useRef, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useForm, useStore } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { Button, HelpTrigger, Toolbar } from '../../../kit/ui/index.ts'
import { AddEntryForm } from './AddEntryForm.tsx'
import { getNewEntryRequestBody, NEW_ENTRY, type NewEntryKind, type NewEntry } from './newEntry.ts'
import { getDateLabelError } from './entryFields.ts'
import type { MyFactsPerson } from './people.ts'
import { addPersonEntry } from './peopleRequests.ts'
import type { People } from './usePeopleKnownToAssistant.ts'

interface PeopleToolbarProps {
  people: People
  allPeople: readonly MyFactsPerson[]
}

/**
 * Controls above the list of people: a form for adding an entry, and buttons that expand or
 * collapse all people.
 */
export function PeopleToolbar({ people, allPeople }: PeopleToolbarProps) {
  const [isOpen, setOpen] = useState(false)
  const [kind, setKind] = useState<NewEntryKind>('date')
  /** Input of the closed form, for the next time it opens. */
  const keptInput = useRef<Partial<NewEntry>>({})
  const isEditing = useStore(people.viewStore, ({ editor }) => editor !== null)
  const areAllOpen = useStore(people.viewStore, ({ expanded }) =>
    allPeople.every(({ subject_id: id }) => expanded.has(id)),
  )
  const form = useForm(
    NEW_ENTRY,
    async (values) => {
      await people.saveAndReload(() => addPersonEntry(getNewEntryRequestBody(kind, values)))
      // The user may have closed the form during the save. It should be empty the next time.
      keptInput.current = {}
      // These are the form's next values. Only the type of date is kept.
      return { ...NEW_ENTRY, date_type: values.date_type }
    },
    {
      createsRecord: true,
      onSaved: () => setOpen(false),
      checks: kind === 'date' ? { label: getDateLabelError } : {},
    },
  )
  usePanelAdapter({ view: `people_dates${isEditing ? ':edit' : isOpen ? ':add' : ''}` })

  function openForm() {
    form.change(keptInput.current)
    keptInput.current = {}
    setOpen(true)
  }

  /** Closes the form without asking about unsaved changes, because its input is kept. */
  function closeForm() {
    keptInput.current = form.values
    form.discard()
    setOpen(false)
  }

  // Only one form can be open, so this first closes the editor of an existing person or entry.
  const toggleNewEntryForm = () => people.confirmAndCloseEditor(isOpen ? closeForm : openForm)

  // The save of this form also sets `isWriting`.
  const isOtherChangePending = people.isWriting && !form.saving

  return (
    <div>
      <Toolbar>
        <Button size="small" icon={isOpen ? undefined : 'add'} onClick={toggleNewEntryForm}>
          {isOpen ? 'Cancel' : 'Add entry'}
        </Button>
        {allPeople.length > 0 && (
          <Button
            tone="quiet"
            size="small"
            onClick={() =>
              areAllOpen
                ? people.collapseAll()
                : people.expand(allPeople.map(({ subject_id: id }) => id))
            }
          >
            {areAllOpen ? 'Collapse all' : 'Expand all'}
          </Button>
        )}
        <HelpTrigger variant="assistant-help" title="People & Dates">
          <p>
            Actionable facts are organized by person rather than stored as disconnected memory
            fragments.
          </p>
          <p>
            Chat can suggest new entries, but ambiguous pronouns and conflicting identities are
            rejected before storage. Use Merge duplicate when two cards are the same person.
          </p>
        </HelpTrigger>
      </Toolbar>
      <AnimatedCollapse open={isOpen}>
        <AddEntryForm
          form={form}
          kind={kind}
          onKindChange={setKind}
          canSave={!isOtherChangePending}
          onCancel={toggleNewEntryForm}
        />
      </AnimatedCollapse>
    </div>
  )
}
