import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Hint, List, ListStates, Row, SearchField } from '../../../kit/ui/index.ts'
import type { WatchIdentity } from './preferences.ts'

interface PersonSearchProps {
  label: string
  placeholder: string
  field: string
  find: (words: string, signal: AbortSignal) => Promise<readonly WatchIdentity[]>
  /** Minimum number of characters before it searches. */
  shortest?: number
  onPick: (person: WatchIdentity) => void
}

/** Searches existing contacts and users. */
export function PersonSearch(props: PersonSearchProps) {
  const { label, placeholder, field, find, shortest = 1, onPick } = props
  const [typed, setTyped] = useState('')
  const words = typed.trim()
  const isAsked = words.length >= shortest
  const found = useLoad([label, words], (signal) => find(words, signal), { when: isAsked })
  return (
    <div className="qv-mailbox-stack">
      <SearchField
        label={label}
        placeholder={placeholder}
        field={field}
        value={typed}
        onChange={setTyped}
      />
      {isAsked && (
        <ListStates
          load={found}
          count={found.data?.length}
          empty={<Hint role="status">No one found.</Hint>}
        >
          <List className="qv-found-people">
            {found.data?.map((person) => (
              <Row
                key={`${person.source_type} ${person.source_reference_id}`}
                lead="person"
                title={person.display_name}
                note={person.email || person.phone || person.company || person.source_type}
                onOpen={() => {
                  onPick(person)
                  setTyped('')
                }}
              />
            ))}
          </List>
        </ListStates>
      )}
    </div>
  )
}
