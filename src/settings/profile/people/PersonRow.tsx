import { Merge } from 'lucide-react'
import { useStore } from '../../../kit/data/index.ts'
import { Badge, IconButton, Row } from '../../../kit/ui/index.ts'
import { Entries } from './Entries.tsx'
import { entriesOf, type MyFactsPerson } from './people.ts'
import type { People } from './usePeople.ts'

interface PersonRowProps {
  person: MyFactsPerson
  people: People
  all: readonly MyFactsPerson[]
}

/** A person, who unfolds all that is known about them. */
export function PersonRow({ person, people, all }: PersonRowProps) {
  const { subject_id: id, display_name: name, is_self: isSelf } = person
  const isOpen = useStore(people.view, ({ expanded }) => expanded.has(id))
  const kept = isSelf
    ? 'Your own structured facts and preferences'
    : person.relationship_to_owner || 'Relationship not specified'
  const edit = (kind: 'person' | 'merge') => () => people.edit({ kind, id, personId: id })
  return (
    <Row
      title={
        <>
          {name} {isSelf && <Badge tone="accent">You</Badge>}
        </>
      }
      note={`${kept} · ${entriesOf(person)}`}
      unfolds
      onOpen={() => people.toggle(id)}
      actions={
        !isSelf && (
          <>
            <IconButton
              icon="edit"
              label={`Edit ${name}`}
              title="Edit"
              data-qv-row-action=""
              onClick={edit('person')}
            />
            <IconButton
              icon={<Merge aria-hidden="true" />}
              label={`Merge duplicate ${name}`}
              title="Merge duplicate"
              data-qv-row-action=""
              onClick={edit('merge')}
            />
            <IconButton
              icon="delete"
              label={`Delete ${name}`}
              title="Delete"
              data-qv-row-action=""
              disabled={people.isWriting}
              onClick={() => people.deletePerson(person)}
            />
          </>
        )
      }
      below={isOpen && <Entries person={person} people={people} all={all} />}
    />
  )
}
