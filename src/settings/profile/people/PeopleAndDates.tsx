import { useState } from 'react'
import { UnsavedInputContext, usePanelAdapter } from '../../../kit/context/index.ts'
import { List, ListEnd, ListStates } from '../../../kit/ui/index.ts'
import { AddEntry } from './AddEntry.tsx'
import { PersonRow } from './PersonRow.tsx'
import { usePeople } from './usePeople.ts'

/** How many people to render at once. There can be hundreds. */
const AT_ONCE = 40

/** The people in the user's life, as the assistant knows them. */
export function PeopleAndDates() {
  const people = usePeople()
  const [drawn, setDrawn] = useState(AT_ONCE)
  const all = people.list.data ?? []
  usePanelAdapter(people.list.loading ? { view: 'people_dates', loading: true } : {})
  const end = {
    hasMore: all.length > drawn,
    loadingMore: false,
    error: null,
    showMore: () => setDrawn((count) => count + AT_ONCE),
  }
  return (
    <>
      {people.list.data && <AddEntry people={people} all={all} />}
      <ListStates
        load={people.list}
        action={people.action}
        count={all.length}
        empty={{
          icon: 'person',
          title: 'Nothing stored yet',
          text: 'Tell Quorvin about your people and dates in chat, or add an entry above.',
        }}
      >
        <UnsavedInputContext value={people.editorText}>
          <List>
            {all.slice(0, drawn).map((person) => (
              <PersonRow key={person.subject_id} person={person} people={people} all={all} />
            ))}
          </List>
        </UnsavedInputContext>
        <ListEnd list={end} />
      </ListStates>
    </>
  )
}
