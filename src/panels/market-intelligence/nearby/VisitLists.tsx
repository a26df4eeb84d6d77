/*
 * Shows the menu of saved visit lists and the current page of the opened one. The lists, the
 * unsaved details and the requests belong to the `visitLists` state passed in: fields are filled
 * from `getDetails`, typing goes back through `changeDetails`, and saving is a separate step for
 * each visit. The only state kept here is whether the last attempt to print was blocked.
 */
import { useState } from 'react'
import {
  expandAncestorsAndScroll,
  Button,
  IconButton,
  List,
  Pagination,
  Row,
  Section,
  SelectField,
  TextAreaField,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun, titleCaseKey } from '../../../lib/text.ts'
import { Attributions, PlaceLinks } from './Attributions.tsx'
import { VISIT_STATUSES, VISITS_PER_PAGE, type Visit } from './visits.ts'
import { printVisits } from './printVisits.ts'
import type { VisitListsState } from './useVisitLists.ts'

interface VisitsProps {
  visitLists: VisitListsState
  /**
   * Whether any request of the nearby search is running. Buttons are then disabled, but the user
   * can keep typing, unless `visitLists.isPageLoading` is true.
   */
  busy: boolean
}

/**
 * Menu for opening and deleting saved lists. `deletingId` marks the one row whose list is being
 * deleted, while `busy` disables the delete buttons of all rows.
 */
export function SavedVisitLists({ visitLists, busy }: VisitsProps) {
  // Lists that haven't loaded are treated like an empty array, so the section is left out in both
  // cases.
  const lists = visitLists.savedLists.data ?? []
  if (lists.length === 0) return null
  return (
    <Section title={`Saved visit lists (${lists.length})`} icon="clipboard">
      <List aria-label="Saved visit lists">
        {lists.map(({ id, title }) => (
          <Row
            key={id}
            title={title}
            onOpen={() => visitLists.openList(id)}
            actions={
              <IconButton
                icon="delete"
                label={`Delete ${title}`}
                title="Delete"
                busy={visitLists.deletingId === id}
                disabled={busy}
                onClick={() => visitLists.confirmAndDeleteList(id, title)}
              />
            }
          />
        ))}
      </List>
    </Section>
  )
}

/**
 * The opened list of businesses to visit, with a status and notes for each. The current page can be
 * printed.
 */
export function OpenedVisitList({ visitLists, busy }: VisitsProps) {
  const { openedList, page } = visitLists
  // Belongs to a single page, because the parent's `key` contains the list id and the page. For
  // page 2 of list 7 it is `7 2`, so moving to page 3 also removes the message.
  const [isPopupBlocked, setPopupBlocked] = useState(false)
  // Has to come after the hooks, since React needs the same hooks to be called in every render.
  if (!openedList) return null
  const { title, total, items } = openedList
  const printPage = () => {
    // The details are spread last, so they replace the status and note of the loaded visit. They
    // come from the same `getDetails` that fills the fields, so the printout matches what is on
    // the screen.
    const visitsWithUnsavedDetails = items.map((visit) => ({
      ...visit,
      ...visitLists.visitEdits.getDetails(visit),
    }))
    // A falsy result is taken to mean that the popup was blocked. This is set on every attempt, so
    // printing successfully later removes the message.
    setPopupBlocked(!printVisits({ title, page, visits: visitsWithUnsavedDetails }))
  }
  return (
    <section className="qv-market-visits" aria-label={title}>
      {/* The button that opened the list or the page may be far below. So this `ref` function scrolls
          to the top of the list. `NearbyBusinessSearch` gives each page its own `key`, which
          remounts the header. */}
      <header ref={expandAncestorsAndScroll}>
        <h4>{title}</h4>
        <span>{formatCountWithNoun(total, 'business', 'businesses')}</span>
        <Button size="small" onClick={printPage}>
          Print this page
        </Button>
        <IconButton
          icon="close"
          label="Close visit list"
          title="Close"
          disabled={busy}
          onClick={() => visitLists.confirmAndCloseList()}
        />
      </header>
      {isPopupBlocked && <p role="alert">Allow popups to print this visit page.</p>}
      <ul className="qv-market-visit-list">
        {items.map((visit) => (
          <VisitEntry key={visit.place_id} visit={visit} visitLists={visitLists} busy={busy} />
        ))}
      </ul>
      <Attributions places={items} />
      <Pagination
        label="Visits"
        page={page}
        pages={Math.ceil(total / VISITS_PER_PAGE)}
        buttonTexts={['Previous', 'Next']}
        disabled={busy}
        onChange={visitLists.goToPage}
      />
    </section>
  )
}

function VisitEntry({ visit, visitLists, busy }: VisitsProps & { visit: Visit }) {
  // A visit without a business status, or with `OPERATIONAL`, gets no label. Other values are
  // lower-cased before they are formatted, so `CLOSED_TEMPORARILY` is passed on as
  // `closed_temporarily`.
  const { place_id, name, formatted_address, business_status: businessStatus } = visit
  // Taken out of `visitEdits` and called as plain functions, so they must not depend on `this`.
  const { getDetails, hasUnsavedChanges, changeDetails } = visitLists.visitEdits
  // Each change is stored as a complete pair of status and note. Choosing another status therefore
  // copies the current note from here; without the spread, the stored details would lack it.
  const details = getDetails(visit)
  return (
    <li>
      <div role="group" aria-label={name}>
        <div>
          <b>{name}</b>
          <p className="qv-market-links">
            {formatted_address}
            {businessStatus && businessStatus !== 'OPERATIONAL' && (
              <small>{titleCaseKey(businessStatus.toLowerCase())}</small>
            )}
            {/* Visits only link to the map. */}
            <PlaceLinks place={{ website: null, google_maps_url: visit.google_maps_url }} />
          </p>
        </div>
        <SelectField
          label="Visit status"
          value={details.status}
          disabled={visitLists.isPageLoading}
          onChange={(status) => changeDetails(place_id, { ...details, status })}
          options={VISIT_STATUSES}
        />
        <TextAreaField
          label="Notes"
          rows={2}
          maxLength={2000}
          value={details.note}
          disabled={visitLists.isPageLoading}
          onChange={(note) => changeDetails(place_id, { ...details, note })}
        />
        <div>
          <Button
            size="small"
            disabled={busy || !hasUnsavedChanges(visit)}
            onClick={() => void visitLists.saveDetails(visit)}
          >
            Save visit details
          </Button>
        </div>
      </div>
    </li>
  )
}
