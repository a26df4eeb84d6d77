import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { HintText, List, ListOrStatus, Row, SearchField } from '../../../kit/ui/index.ts'
import type { WatchIdentity } from './preferences.ts'

interface PersonSearchProps {
  label: string
  placeholder: string
  assistantFieldName: string
  find: (words: string, signal: AbortSignal) => Promise<readonly WatchIdentity[]>
  /** Number of characters that the user has to type before the search starts. */
  minLength?: number
  onPick: (person: WatchIdentity) => void
}

/** Search field in which the user finds and selects an existing contact or user. */
export function PersonSearch(props: PersonSearchProps) {
  const { label, placeholder, assistantFieldName, find, minLength = 1, onPick } = props
  const [input, setInput] = useState('')
  const query = input.trim()
  const shouldSearch = query.length >= minLength
  const results = useLoad([label, query], (signal) => find(query, signal), {
    enabled: shouldSearch,
  })
  return (
    <div className="qv-mailbox-stack">
      <SearchField
        label={label}
        placeholder={placeholder}
        assistantFieldName={assistantFieldName}
        value={input}
        onChange={setInput}
      />
      {shouldSearch && (
        <ListOrStatus
          loadState={results}
          count={results.data?.length}
          empty={<HintText role="status">No matches found.</HintText>}
        >
          <List className="qv-found-people">
            {results.data?.map((person) => (
              <Row
                key={`${person.source_type} ${person.source_reference_id}`}
                startContent="person"
                title={person.display_name}
                note={person.email || person.phone || person.company || person.source_type}
                onOpen={() => {
                  onPick(person)
                  setInput('')
                }}
              />
            ))}
          </List>
        </ListOrStatus>
      )}
    </div>
  )
}
