import { useState } from 'react'
import { UnsavedInputContext, usePanelAdapter } from '../../../kit/context/index.ts'
import { List, LoadMoreAtListEnd, ListOrStatus } from '../../../kit/ui/index.ts'
import { PeopleToolbar } from './PeopleToolbar.tsx'
import { PersonRow } from './PersonRow.tsx'
import { usePeopleKnownToAssistant } from './usePeopleKnownToAssistant.ts'

/**
 * Number of people that the list shows at first, and adds each time the user scrolls to its end.
 * The whole list can contain hundreds.
 */
const PAGE_SIZE = 40

/** List of people in the user's life, with what the assistant knows about them. */
export function PeopleAndDates() {
  const people = usePeopleKnownToAssistant()
  const [visibleCount, setVisibleCount] = useState(PAGE_SIZE)
  const allPeople = people.list.data ?? []
  // Once the list has loaded, `PeopleToolbar` reports the view instead.
  usePanelAdapter(people.list.loading ? { view: 'people_dates', loading: true } : {})
  const pagination = {
    hasMore: allPeople.length > visibleCount,
    loadingMore: false,
    error: null,
    showMore: () => setVisibleCount((count) => count + PAGE_SIZE),
  }
  return (
    <>
      {people.list.data && <PeopleToolbar people={people} allPeople={allPeople} />}
      <ListOrStatus
        loadState={people.list}
        actionRunner={people.action}
        count={allPeople.length}
        empty={{
          icon: 'person',
          title: 'Nothing stored yet',
          text: 'Tell Quorvin about your people and dates in chat, or add an entry above.',
        }}
      >
        <UnsavedInputContext value={people.editorInput}>
          <List>
            {allPeople.slice(0, visibleCount).map((person) => (
              <PersonRow
                key={person.subject_id}
                person={person}
                people={people}
                allPeople={allPeople}
              />
            ))}
          </List>
        </UnsavedInputContext>
        <LoadMoreAtListEnd list={pagination} />
      </ListOrStatus>
    </>
  )
}
