/*
 * Manages the saved visit lists and shows one page of visits at a time. `useVisitLists` holds the
 * opened list, its page and the unsaved input, and sends its requests through `run`; the
 * components read that state and call its actions. The visits in `openedList` are the last known
 * saved versions, while input goes into `edits`, and comparing the two decides what is unsaved.
 * Opening or closing a list and changing the page go through `confirmDiscard` first, because
 * showing another page clears `edits`.
 */
import { useState } from 'react'
import { getChangedFields } from '../../../kit/data/changedFields.ts'
import { patchLatestRecord, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import {
  expandAncestorsAndScroll,
  Button,
  confirmAction,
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
import {
  deleteVisitList,
  loadVisits,
  saveVisit,
  saveVisitList,
  VISIT_STATES,
  VISITS_PER_PAGE,
  type Place,
  type Visit,
  type VisitList,
} from './nearby.ts'
import { printVisits } from './printVisits.ts'
import type { NearbyState } from './useNearbySearch.ts'

export type VisitsState = ReturnType<typeof useVisitLists>

type VisitDetails = Pick<Visit, 'status' | 'note'>

/**
 * State and actions of the saved lists of businesses to visit: the opened list, and unsaved details
 * of its visits.
 */
export function useVisitLists({ run, lists }: NearbyState, showToast: (text: string) => void) {
  const [openedList, setOpenedList] = useState<VisitList | null>(null)
  const [page, setPage] = useState(1)
  // Keyed by `place_id`, with entries only for visits that the user has edited on the current
  // page. An entry holds both the status and the note, even if just one of them was changed.
  const [edits, setEdits] = useState<Readonly<Record<string, VisitDetails>>>({})
  const [deleting, setDeleting] = useState<VisitList['id'] | null>(null)
  /**
   * True while another page or list of visits is loading. The fields are then disabled, because new
   * input would be lost.
   */
  const [isPageLoading, setPageLoading] = useState(false)
  // An entry in `edits` alone doesn't count as a change. If the user alters the note “Call first”
  // and then types it back, the entry remains but this returns false, so the save button is
  // disabled again.
  const hasUnsavedVisitChanges = ({ place_id, status, note }: Visit) => {
    const details = edits[place_id]
    return details !== undefined && (details.status !== status || details.note !== note)
  }
  const unsaved = useUnsavedWorkTracker(
    openedList?.items.filter(hasUnsavedVisitChanges).map(({ place_id }) => edits[place_id]),
  )
  // Replaces the list, the page and the edits together. Edits are keyed by place and not by list,
  // so edits left over from another list would appear at the same business in this one. Passing
  // null closes the list and sets the page back to 1.
  const showVisitList = (list: VisitList | null, pageNumber = 1) => {
    setEdits({})
    setOpenedList(list)
    setPage(pageNumber)
  }
  // The old page stays visible until the new one has loaded. If loading fails, `showVisitList`
  // isn't reached, so the old page and its edits remain, and `finally` enables the fields again.
  async function loadAndShowVisitPage(id: VisitList['id'], pageNumber: number) {
    setPageLoading(true)
    try {
      showVisitList(await loadVisits(id, pageNumber), pageNumber)
    } finally {
      setPageLoading(false)
    }
  }
  return {
    openedList,
    page,
    edits,
    deleting,
    isPageLoading,
    hasEdits: hasUnsavedVisitChanges,
    changeDetails: (placeId: string, details: VisitDetails) =>
      setEdits((known) => ({ ...known, [placeId]: details })),

    /**
     * Closes the opened list of visits and then calls `then`. If there are unsaved details, first
     * asks whether to discard them.
     */
    closeList: (then?: () => void) =>
      unsaved.confirmDiscard(() => {
        // `then` is called even if no list is open, so callers don't have to check that first.
        if (openedList) showVisitList(null)
        then?.()
      }),
    openList: (id: VisitList['id']) =>
      unsaved.confirmDiscard(
        () => void run('Opening your visit list…', () => loadAndShowVisitPage(id, 1)),
      ),
    goToPage: (next: number) =>
      unsaved.confirmDiscard(() => {
        if (!openedList) return
        // Compared with the page that is still shown: from page 2, going to 3 opens the next
        // visits and going to 1 the previous ones.
        const pendingText = next > page ? 'Opening next visits…' : 'Opening previous visits…'
        void run(pendingText, () => loadAndShowVisitPage(openedList.id, next))
      }),
    saveAsVisitList: (title: string, places: readonly Place[]) =>
      run('Saving your visit list…', async () => {
        const { id } = await saveVisitList(title, places)
        // Builds the first page from the places at hand, so the new list can be shown without
        // loading it. Each place gets the initial status and an empty note. `total` still counts
        // all places: if a page held 25 visits, saving 30 places would show 25 of them with a
        // total of 30, which gives two pages.
        const items = places.slice(0, VISITS_PER_PAGE).map((place) => ({
          ...place,
          place_id: place.google_place_id,
          status: 'not_visited' as const,
          business_status: '',
          note: '',
        }))
        showVisitList({ id, title, total: places.length, items })
        showToast('Visit list saved.')
        // Add the new list of visits to the menu of saved lists. If the menu couldn't be loaded
        // before, load it again instead.
        if (lists.data) lists.change((known) => [{ id, title }, ...known])
        else void lists.reload()
      }),
    /**
     * Saves the status and notes of a visit. A colleague may have changed the visit since it was
     * loaded, so the edits are applied to the latest version.
     */
    saveDetails: (visit: Visit) =>
      run('Saving visit details…', async () => {
        // Keeps the edit as it is when the save starts. It is both what gets saved and the object
        // that later typing is compared with.
        const details = edits[visit.place_id]
        if (!openedList || !details) return
        const isEditedVisit = ({ place_id }: Visit) => place_id === visit.place_id
        // Loads the page again and applies only the fields that the user changed. If the user
        // edited the note while a colleague set the status, both changes survive. If the visit is
        // no longer on that page, the version passed in is the base instead.
        const mergeAndSaveVisit = () =>
          patchLatestRecord(
            async () => (await loadVisits(openedList.id, page)).items.find(isEditedVisit) ?? visit,
            getChangedFields(details, visit),
            async (mergedVisit) => {
              await saveVisit(openedList.id, mergedVisit)
              return mergedVisit
            },
          )
        const saved = await unsaved.save(mergeAndSaveVisit, details)
        // Puts the merged visit in place of the old one, which makes it the version that edits are
        // compared with from now on.
        setOpenedList({
          ...openedList,
          items: openedList.items.map((other) => (isEditedVisit(other) ? saved : other)),
        })
        // Don't discard details that the user has typed during the save.
        setEdits((known) => {
          // Typing creates a new details object each time, so comparing by identity shows whether
          // the user has typed since the save started. If not, the entry of this visit is removed
          // and those of other visits are kept.
          const { [visit.place_id]: latestEdits, ...others } = known
          return latestEdits === details ? others : known
        })
        showToast('Visit updated.')
      }),
    confirmAndDeleteList(id: VisitList['id'], title: string) {
      if (!confirmAction(`Delete visit list “${title}”? This does not remove any leads.`)) return
      const deleteVisitListAndUpdateView = async () => {
        setDeleting(id)
        try {
          await deleteVisitList(id)
          // Reached only if the deletion succeeded. After a failure, the menu and the opened list
          // stay as they are.
          lists.change((known) => known.filter((list) => list.id !== id))
          // Compared as text, so an id that is a number in one place and a string in the other
          // still matches.
          if (String(openedList?.id) === String(id)) showVisitList(null)
        } finally {
          setDeleting(null)
        }
      }
      void run('Deleting visit list…', deleteVisitListAndUpdateView, title)
    },
  }
}

interface VisitsProps {
  state: NearbyState
  visits: VisitsState
}

export function VisitLists({ state, visits }: VisitsProps) {
  const lists = state.lists.data ?? []
  const { busy } = state.action
  if (lists.length === 0) return null
  return (
    <Section title={`Saved visit lists (${lists.length})`} icon="clipboard">
      <List aria-label="Saved visit lists">
        {lists.map(({ id, title }) => (
          <Row
            key={id}
            title={title}
            onOpen={() => visits.openList(id)}
            actions={
              <IconButton
                icon="delete"
                label={`Delete ${title}`}
                title="Delete"
                busy={visits.deleting === id}
                disabled={busy}
                onClick={() => visits.confirmAndDeleteList(id, title)}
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
export function VisitListView({ state, visits }: VisitsProps) {
  const { openedList, page } = visits
  const [isBlocked, setBlocked] = useState(false)
  if (!openedList) return null
  const { title, total, items } = openedList
  const { busy } = state.action
  /**
   * Returns the visit with the user's unsaved details. These are included when the list is printed.
   */
  const getVisitWithUnsavedDetails = (visit: (typeof items)[number]) => ({
    ...visit,
    ...visits.edits[visit.place_id],
  })
  return (
    <section className="qv-market-visits" aria-label={title}>
      {/* The button that opened the list or the page may be far below, so scroll to the top of the
          list. */}
      <header ref={expandAncestorsAndScroll}>
        <h4>{title}</h4>
        <span>{formatCountWithNoun(total, 'business', 'businesses')}</span>
        <Button
          size="small"
          onClick={() =>
            setBlocked(!printVisits({ title, page, visits: items.map(getVisitWithUnsavedDetails) }))
          }
        >
          Print this page
        </Button>
        <IconButton
          icon="close"
          label="Close visit list"
          title="Close"
          disabled={busy}
          onClick={() => visits.closeList()}
        />
      </header>
      {isBlocked && <p role="alert">Allow popups to print this visit page.</p>}
      <ul className="qv-market-visit-list">
        {items.map((visit) => (
          <VisitEntry key={visit.place_id} visit={visit} visits={visits} busy={busy} />
        ))}
      </ul>
      <Attributions places={items} />
      <Pagination
        label="Visits"
        page={page}
        pages={Math.ceil(total / VISITS_PER_PAGE)}
        buttonTexts={['Previous', 'Next']}
        disabled={busy}
        onChange={visits.goToPage}
      />
    </section>
  )
}

interface VisitEntryProps {
  visit: Visit
  visits: VisitsState
  busy: boolean
}

function VisitEntry({ visit, visits, busy }: VisitEntryProps) {
  // `state` is the status of the business here, not the `NearbyState` that has this name in the
  // components above.
  const { place_id, name, formatted_address, business_status: state } = visit
  // Without an entry in `edits`, the fields show the saved values. The first change copies both of
  // them into the entry, so the value that wasn't changed is kept.
  const details = visits.edits[place_id] ?? { status: visit.status, note: visit.note }
  return (
    <li>
      <div role="group" aria-label={name}>
        <div>
          <b>{name}</b>
          <p className="qv-market-links">
            {formatted_address}
            {state && state !== 'OPERATIONAL' && <small>{titleCaseKey(state.toLowerCase())}</small>}
            <PlaceLinks place={{ ...visit, website: null }} />
          </p>
        </div>
        <SelectField
          label="Visit status"
          value={details.status}
          disabled={visits.isPageLoading}
          onChange={(status) => visits.changeDetails(place_id, { ...details, status })}
          options={VISIT_STATES}
        />
        <TextAreaField
          label="Notes"
          rows={2}
          maxLength={2000}
          value={details.note}
          disabled={visits.isPageLoading}
          onChange={(note) => visits.changeDetails(place_id, { ...details, note })}
        />
        <div>
          <Button
            size="small"
            disabled={busy || !visits.hasEdits(visit)}
            onClick={() => void visits.saveDetails(visit)}
          >
            Save visit details
          </Button>
        </div>
      </div>
    </li>
  )
}
