import { useState } from 'react'
import {
  Badge,
  CheckboxField,
  SearchField,
  Skeleton,
  useAnnounceResultCount,
} from '../../../kit/ui/index.ts'
import { filterPeopleAndGroupByRole, type ShareableUser } from './people.ts'
import './sharing.css'

interface SharePeoplePickerProps {
  people: readonly ShareableUser[] | undefined
  isLoading: boolean
  selectedIds: readonly number[]
  /** Whether the selection is being sent, so that it can't be changed anymore. */
  isSending: boolean
  onChange: (selectedIds: readonly number[]) => void
}

/** Checkboxes for the people of the account, grouped by role. */
export function SharePeoplePicker(props: SharePeoplePickerProps) {
  const { people, isLoading, selectedIds, isSending, onChange } = props
  const [search, setSearch] = useState('')
  const groups = filterPeopleAndGroupByRole(people ?? [], search)
  useAnnounceResultCount(groups.flatMap((group) => group.people).length, search)
  const togglePerson = (id: number) => {
    if (isSending) return
    onChange(
      selectedIds.includes(id) ? selectedIds.filter((other) => other !== id) : [...selectedIds, id],
    )
  }
  return (
    <div className="qv-share-people">
      <SearchField
        label="Search people"
        placeholder="Search people..."
        value={search}
        onChange={setSearch}
        debounceMs={0}
      />
      <div className="qv-people-groups">
        {isLoading && <Skeleton label="Loading people…" />}
        {!isLoading && people && groups.length === 0 && <p>No matching account users.</p>}
        {groups.map((group) => (
          <section key={group.heading} aria-label={group.heading}>
            <h3>{group.heading}</h3>
            {group.people.map((person) => (
              <CheckboxField
                key={person.id}
                className="qv-person"
                label={<PersonLabel person={person} />}
                readOnly={isSending}
                value={selectedIds.includes(person.id)}
                onChange={() => togglePerson(person.id)}
              />
            ))}
          </section>
        ))}
      </div>
    </div>
  )
}

const PersonLabel = ({ person: { name, email, role } }: { person: ShareableUser }) => (
  <>
    <span>
      {name}
      {email && <small>{email}</small>}
    </span>
    <Badge>{role.charAt(0).toUpperCase() + role.slice(1)}</Badge>
  </>
)
