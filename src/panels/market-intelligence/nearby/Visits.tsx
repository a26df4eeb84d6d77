import { useState } from 'react'
import { changedFields } from '../../../kit/data/changedFields.ts'
import { patchLatest, useUnsaved } from '../../../kit/data/index.ts'
import {
  bringIntoView,
  Button,
  confirmAction,
  IconButton,
  List,
  Pager,
  Row,
  Section,
  SelectField,
  TextAreaField,
} from '../../../kit/ui/index.ts'
import { plural, titleCaseKey } from '../../../lib/text.ts'
import { Attributions, PlaceLinks } from './Attributions.tsx'
import {
  deleteVisitList,
  loadVisits,
  saveVisit,
  saveVisitList,
  VISIT_STATES,
  VISITS_A_PAGE,
  type Place,
  type Visit,
  type VisitList,
} from './nearby.ts'
import { printVisits } from './printVisits.ts'
import type { NearbyState } from './useNearby.ts'

export type VisitsState = ReturnType<typeof useVisits>

type Details = Pick<Visit, 'status' | 'note'>

/** Lists of businesses to visit: the opened list, and unsaved details of its businesses. */
export function useVisits({ run, lists }: NearbyState, tell: (text: string) => void) {
  const [open, setOpen] = useState<VisitList | null>(null)
  const [page, setPage] = useState(1)
  const [typed, setTyped] = useState<Readonly<Record<string, Details>>>({})
  const [deleting, setDeleting] = useState<VisitList['id'] | null>(null)
  /** Whether other visits are loading. The fields are disabled because they will be replaced. */
  const [isTurning, setTurning] = useState(false)
  const isTyped = ({ place_id, status, note }: Visit) => {
    const details = typed[place_id]
    return details !== undefined && (details.status !== status || details.note !== note)
  }
  const unsaved = useUnsaved(open?.items.filter(isTyped).map(({ place_id }) => typed[place_id]))
  const show = (list: VisitList | null, next = 1) => {
    setTyped({})
    setOpen(list)
    setPage(next)
  }
  async function read(id: VisitList['id'], next: number) {
    setTurning(true)
    try {
      show(await loadVisits(id, next), next)
    } finally {
      setTurning(false)
    }
  }
  return {
    open,
    page,
    typed,
    deleting,
    isTurning,
    isTyped,
    changeDetails: (placeId: string, details: Details) =>
      setTyped((known) => ({ ...known, [placeId]: details })),

    /** Asks about unsaved details, closes the list and calls `then`. */
    close: (then?: () => void) =>
      unsaved.confirmDiscard(() => {
        if (open) show(null)
        then?.()
      }),
    openList: (id: VisitList['id']) =>
      unsaved.confirmDiscard(() => void run('Opening your visit list…', () => read(id, 1))),
    goToPage: (next: number) =>
      unsaved.confirmDiscard(() => {
        if (!open) return
        const doing = next > page ? 'Opening next visits…' : 'Opening previous visits…'
        void run(doing, () => read(open.id, next))
      }),
    save: (title: string, places: readonly Place[]) =>
      run('Saving your visit list…', async () => {
        const { id } = await saveVisitList(title, places)
        const items = places.slice(0, VISITS_A_PAGE).map((place) => ({
          ...place,
          place_id: place.google_place_id,
          status: 'not_visited' as const,
          business_status: '',
          note: '',
        }))
        show({ id, title, total: places.length, items })
        tell('Visit list saved.')
        // The list is saved, even if loading the other lists fails.
        if (lists.data) lists.change((known) => [{ id, title }, ...known])
        else void lists.reload()
      }),
    /**
     * Merges the changes into the latest version, since a colleague may have edited the visit after
     * the page was loaded.
     */
    saveDetails: (visit: Visit) =>
      run('Saving visit details…', async () => {
        const details = typed[visit.place_id]
        if (!open || !details) return
        const isSame = ({ place_id }: Visit) => place_id === visit.place_id
        const write = () =>
          patchLatest(
            async () => (await loadVisits(open.id, page)).items.find(isSame) ?? visit,
            changedFields(details, visit),
            async (whole) => {
              await saveVisit(open.id, whole)
              return whole
            },
          )
        const saved = await unsaved.save(write, details)
        setOpen({ ...open, items: open.items.map((other) => (isSame(other) ? saved : other)) })
        // Keep details that the user has typed during the save.
        setTyped((known) => {
          const { [visit.place_id]: latest, ...others } = known
          return latest === details ? others : known
        })
        tell('Visit updated.')
      }),
    remove(id: VisitList['id'], title: string) {
      if (!confirmAction(`Delete visit list “${title}”? This does not remove any leads.`)) return
      const work = async () => {
        setDeleting(id)
        try {
          await deleteVisitList(id)
          lists.change((known) => known.filter((list) => list.id !== id))
          if (String(open?.id) === String(id)) show(null)
        } finally {
          setDeleting(null)
        }
      }
      void run('Deleting visit list…', work, title)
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
                onClick={() => visits.remove(id, title)}
              />
            }
          />
        ))}
      </List>
    </Section>
  )
}

/** A list of businesses to visit, with status and notes. Each page can be printed. */
export function VisitListView({ state, visits }: VisitsProps) {
  const { open, page } = visits
  const [isBlocked, setBlocked] = useState(false)
  if (!open) return null
  const { title, total, items } = open
  const { busy } = state.action
  /** The printed page includes unsaved details. */
  const withTyped = (visit: (typeof items)[number]) => ({
    ...visit,
    ...visits.typed[visit.place_id],
  })
  return (
    <section className="qv-market-visits" aria-label={title}>
      {/* Scroll here, because the button that opened the list or page may be far below. */}
      <header ref={bringIntoView}>
        <h4>{title}</h4>
        <span>{plural(total, 'business', 'businesses')}</span>
        <Button
          size="small"
          onClick={() => setBlocked(!printVisits({ title, page, visits: items.map(withTyped) }))}
        >
          Print this page
        </Button>
        <IconButton
          icon="close"
          label="Close visit list"
          title="Close"
          disabled={busy}
          onClick={() => visits.close()}
        />
      </header>
      {isBlocked && <p role="alert">Allow popups to print this visit page.</p>}
      <ul className="qv-market-visit-list">
        {items.map((visit) => (
          <VisitEntry key={visit.place_id} visit={visit} visits={visits} busy={busy} />
        ))}
      </ul>
      <Attributions places={items} />
      <Pager
        label="Visits"
        page={page}
        pages={Math.ceil(total / VISITS_A_PAGE)}
        words={['Previous', 'Next']}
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
  const { place_id, name, formatted_address, business_status: state } = visit
  const details = visits.typed[place_id] ?? { status: visit.status, note: visit.note }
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
          disabled={visits.isTurning}
          onChange={(status) => visits.changeDetails(place_id, { ...details, status })}
          options={VISIT_STATES}
        />
        <TextAreaField
          label="Notes"
          rows={2}
          maxLength={2000}
          value={details.note}
          disabled={visits.isTurning}
          onChange={(note) => visits.changeDetails(place_id, { ...details, note })}
        />
        <div>
          <Button
            size="small"
            disabled={busy || !visits.isTyped(visit)}
            onClick={() => void visits.saveDetails(visit)}
          >
            Save visit details
          </Button>
        </div>
      </div>
    </li>
  )
}
