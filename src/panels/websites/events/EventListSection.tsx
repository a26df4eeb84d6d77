/*
 * Renders one searchable, paged list of a site's events, either upcoming or past, with a card for
 * each event. The search text is kept here and, with the site, the scope and the version counter,
 * identifies the list that is loaded. Each response also carries the site's time zone, which
 * formats the times on the cards and is passed up to the parent. A card can hand its event back to
 * the parent as the basis of a new draft.
 */
import { useEffect, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { usePagedList } from '../../../kit/data/index.ts'
import {
  Button,
  ButtonLink,
  Card,
  Cards,
  EmptyState,
  HelpTrigger,
  HintText,
  ListOrStatus,
  Pagination,
  SearchField,
  Section,
} from '../../../kit/ui/index.ts'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import { formatSiteTimeRange, resolveDisplayZone } from '../times/times.ts'
import { loadWebsiteEvents, type EventScope, type WordPressEvent } from './requests.ts'

interface EventListSectionProps {
  siteId: number | string
  scope: EventScope
  /** Incremented when the site may have new events. */
  eventsVersion: number
  /**
   * False disables the copy button on each card, while the list itself can still be read and
   * searched.
   */
  canUseAsStartingPoint: boolean
  onTimeZoneLoaded: (zone: string) => void
  onUseAsStartingPoint: (event: WordPressEvent) => void
}

const TITLES = { upcoming: 'Upcoming Events', past: 'Past Events' }

/** The upcoming or past events of a site. */
export function EventListSection(props: EventListSectionProps) {
  const {
    siteId,
    scope,
    eventsVersion,
    canUseAsStartingPoint,
    onTimeZoneLoaded,
    onUseAsStartingPoint,
  } = props
  const [search, setSearch] = useState('')
  // Clear the search when events were added, so that they are visible.
  const [shownVersion, setShownVersion] = useState(eventsVersion)
  // Setting state while rendering makes React render again before it shows anything, so the old
  // search never appears with the new version. The condition is needed to end this: going from 3
  // to 4 sets both values once, and the next render finds 4 on both sides.
  if (eventsVersion !== shownVersion) {
    setShownVersion(eventsVersion)
    setSearch('')
  }
  // The search is trimmed in the key as well as in the request, so "jazz" and "jazz " are the same
  // list. The version is only part of the key: the request doesn't need it, but a new number makes
  // it a different list.
  const list = usePagedList(
    ['site-events', siteId, scope, search.trim(), eventsVersion],
    (page, signal) => loadWebsiteEvents(siteId, scope, page, search.trim(), signal),
    { keepPreviousData: true, reloadOn: ['websites'] },
  )
  // The names contain the scope because both lists are on the same screen: `upcoming_search` and
  // `past_search` must not overwrite each other.
  usePanelAdapter({
    filters: { [`${scope}_search`]: search, [`${scope}_page`]: list.page },
    loading: list.loading,
  })
  const lastResponse = list.data?.lastResponse
  const zone = lastResponse?.timezone ?? ''
  // The parent's state may only be changed after rendering, hence the effect. The callback must
  // keep its identity between renders, or the effect would run each time.
  useEffect(() => {
    if (zone) onTimeZoneLoaded(zone)
  }, [zone, onTimeZoneLoaded])

  const isEmpty = list.data !== undefined && list.items.length === 0 && !list.error
  // A site without events in this scope gets no section at all. With text in the search field the
  // section stays, because the user needs the field to change or clear the search. This return
  // must stay below the hooks, which React requires to run in the same order on every render.
  if (isEmpty && !list.refreshing && search === '') return null
  return (
    <Section title={TITLES[scope]} count={lastResponse?.pagination.total}>
      <HintText as="div">
        {resolveDisplayZone(zone).replaceAll('_', ' ')}{' '}
        <HelpTrigger variant="assistant-help" title="Event dates">
          Times are displayed locally. Drafts are included when your WordPress account can read
          them.
        </HelpTrigger>
      </HintText>
      <SearchField
        label={`Search ${scope} events`}
        placeholder="Search event titles or details"
        debounceMs={600}
        value={search}
        onChange={setSearch}
      />
      <ListOrStatus
        loadState={list}
        count={list.items.length}
        empty={<EmptyState icon="calendar" title={`No ${scope} events match this search.`} />}
        onClear={search !== '' && (() => setSearch(''))}
      >
        <Cards aria-busy={list.isPreviousData || list.loadingMore}>
          {list.items.map((event) => (
            <EventCard
              key={event.id}
              event={event}
              zone={zone}
              canUseAsStartingPoint={canUseAsStartingPoint}
              onUseAsStartingPoint={() => onUseAsStartingPoint(event)}
            />
          ))}
        </Cards>
        {lastResponse && (
          <Pagination
            label={TITLES[scope]}
            page={list.page}
            pages={lastResponse.pagination.total_pages}
            summary={`Page ${list.page} of ${lastResponse.pagination.total_pages} · ${lastResponse.pagination.total} matches`}
            buttonTexts={['Previous', 'Next']}
            disabled={list.loadingMore || list.isPreviousData}
            onChange={list.goTo}
          />
        )}
      </ListOrStatus>
    </Section>
  )
}

interface EventCardProps {
  event: WordPressEvent
  zone: string
  canUseAsStartingPoint: boolean
  onUseAsStartingPoint: () => void
}

function EventCard({ event, zone, canUseAsStartingPoint, onUseAsStartingPoint }: EventCardProps) {
  const { id, title, status, start, end, all_day: isAllDay, venue, description, url } = event
  // Without a usable URL the card has no picture.
  const imageUrl = resolveAssetUrl(event.image_url)
  const imageDescription = `${title} image`
  return (
    <Card
      title={title}
      note={`#${id} · ${status} · ${formatSiteTimeRange(start, end, zone, isAllDay)}`}
      picture={
        imageUrl && (
          <img src={imageUrl} alt={imageDescription} loading="lazy" referrerPolicy="no-referrer" />
        )
      }
      actions={
        <>
          <Button size="small" disabled={!canUseAsStartingPoint} onClick={onUseAsStartingPoint}>
            Use as a starting point
          </Button>
          <ButtonLink tone="quiet" size="small" href={url}>
            Open event
          </ButtonLink>
        </>
      }
    >
      {venue && <HintText>{venue}</HintText>}
      {description && (
        <Section title="Event details" className="qv-section-quiet" hidesTitleFromAssistant>
          <p className="qv-site-event-text">{description}</p>
        </Section>
      )}
    </Card>
  )
}
