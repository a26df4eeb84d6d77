/*
 * Shows one person as an expandable row with a short description and a count of their entries.
 * Whether it is open is read from the shared view store by the person's id, and `PersonEntries` is
 * mounted only while it is. The editors opened from the buttons here are rendered by
 * `PersonEntries`, so they can be seen only in an expanded row. The user's own row has no buttons
 * for editing, merging or deleting.
 */
import { Merge } from 'lucide-react'
import { useStore } from '../../../kit/data/index.ts'
import { Badge, RecordActions, Row } from '../../../kit/ui/index.ts'
import { PersonEntries } from './PersonEntries.tsx'
import { formatPersonEntryCount, type MyFactsPerson } from './people.ts'
import type { People } from './usePeopleKnownToAssistant.ts'

interface PersonRowProps {
  person: MyFactsPerson
  people: People
  allPeople: readonly MyFactsPerson[]
}

/** Row for a person. It expands to show everything that the assistant knows about them. */
export function PersonRow({ person, people, allPeople }: PersonRowProps) {
  const { subject_id: id, display_name: name, is_self: isSelf } = person
  const isOpen = useStore(people.viewStore, ({ expanded }) => expanded.has(id))
  // An empty relationship gets a fallback text, so the note never starts with the separator.
  const description = isSelf
    ? 'Your own structured facts and preferences'
    : person.relationship_to_owner || 'Relationship not specified'
  // Returns a click handler instead of acting at once. The person's id is passed twice because
  // `PersonEntries` first compares `personId` to find the right person and then `id` to find what
  // is being edited.
  const createEditHandler = (kind: 'person' | 'merge') => () =>
    people.edit({ kind, id, personId: id })
  return (
    <Row
      title={
        <>
          {name} {isSelf && <Badge tone="accent">You</Badge>}
        </>
      }
      note={`${description} · ${formatPersonEntryCount(person)}`}
      isExpandable
      onOpen={() => people.toggle(id)}
      actions={
        !isSelf && (
          <RecordActions
            name={name}
            actions={[
              {
                icon: 'edit',
                label: `Edit ${name}`,
                title: 'Edit',
                onSelect: createEditHandler('person'),
              },
              {
                icon: <Merge aria-hidden="true" />,
                label: `Merge duplicate ${name}`,
                title: 'Merge duplicate',
                onSelect: createEditHandler('merge'),
              },
              {
                icon: 'delete',
                label: `Delete ${name}`,
                title: 'Delete',
                tone: 'danger',
                busy: people.action.isBusy(`delete person ${id}`),
                disabled: people.isWriting,
                onSelect: () => people.deletePerson(person),
              },
            ]}
          />
        )
      }
      below={isOpen && <PersonEntries person={person} people={people} allPeople={allPeople} />}
    />
  )
}
