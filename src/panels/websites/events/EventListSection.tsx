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
  Hint,
  ListStates,
  Pager,
  SearchField,
  Section,
} from '../../../kit/ui/index.ts'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import { formatSiteRange, resolveDisplayZone } from '../times/times.ts'
import { loadEvents, type EventScope, type WordPressEvent } from './requests.ts'

interface EventListSectionProps {
  siteId: number | string
  scope: EventScope
  /** Incremented when the site may have new events. */
  news: number
  canCopy: boolean
  onZone: (zone: string) => void
  onCopy: (event: WordPressEvent) => void
}

const TITLES = { upcoming: 'Upcoming Events', past: 'Past Events' }

/** The upcoming or past events of a site. */
export function EventListSection(props: EventListSectionProps) {
  const { siteId, scope, news, canCopy, onZone, onCopy } = props
  const [search, setSearch] = useState('')
  // Clear the search when events were added, so that they are visible.
  const [shownNews, setShownNews] = useState(news)
  if (news !== shownNews) {
    setShownNews(news)
    setSearch('')
  }
  const list = usePagedList(
    ['site-events', siteId, scope, search.trim(), news],
    (page, signal) => loadEvents(siteId, scope, page, search.trim(), signal),
    { keepOld: true, reloadOn: ['websites'] },
  )
  usePanelAdapter({
    filters: { [`${scope}_search`]: search, [`${scope}_page`]: list.page },
    loading: list.loading,
  })
  const answer = list.data?.last
  const zone = answer?.timezone ?? ''
  useEffect(() => {
    if (zone) onZone(zone)
  }, [zone, onZone])

  const isEmpty = list.data !== undefined && list.items.length === 0 && !list.error
  if (isEmpty && !list.refreshing && search === '') return null
  return (
    <Section title={TITLES[scope]} count={answer?.pagination.total}>
      <Hint as="div">
        {resolveDisplayZone(zone).replaceAll('_', ' ')}{' '}
        <HelpTrigger family="assistant-help" title="Event dates">
          Times are displayed locally. Drafts are included when your WordPress account can read
          them.
        </HelpTrigger>
      </Hint>
      <SearchField
        label={`Search ${scope} events`}
        placeholder="Search event titles or details"
        restMs={600}
        value={search}
        onChange={setSearch}
      />
      <ListStates
        load={list}
        count={list.items.length}
        empty={<EmptyState icon="calendar" title={`No ${scope} events match this search.`} />}
        onClear={search !== '' && (() => setSearch(''))}
      >
        <Cards aria-busy={list.outdated || list.loadingMore}>
          {list.items.map((event) => (
            <EventCard
              key={event.id}
              event={event}
              zone={zone}
              canCopy={canCopy}
              onCopy={() => onCopy(event)}
            />
          ))}
        </Cards>
        {answer && (
          <Pager
            label={TITLES[scope]}
            page={list.page}
            pages={answer.pagination.total_pages}
            summary={`Page ${list.page} of ${answer.pagination.total_pages} · ${answer.pagination.total} matches`}
            words={['Previous', 'Next']}
            disabled={list.loadingMore || list.outdated}
            onChange={list.goTo}
          />
        )}
      </ListStates>
    </Section>
  )
}

interface EventCardProps {
  event: WordPressEvent
  zone: string
  canCopy: boolean
  onCopy: () => void
}

function EventCard({ event, zone, canCopy, onCopy }: EventCardProps) {
  const { id, title, status, start, end, all_day: isDay, venue, description, url } = event
  const picture = resolveAssetUrl(event.image_url)
  const name = `${title} image`
  return (
    <Card
      title={title}
      note={`#${id} · ${status} · ${formatSiteRange(start, end, zone, isDay)}`}
      {...(picture && {
        picture: <img src={picture} alt={name} loading="lazy" referrerPolicy="no-referrer" />,
      })}
      actions={
        <>
          <Button size="small" disabled={!canCopy} onClick={onCopy}>
            Use as a starting point
          </Button>
          <ButtonLink tone="quiet" size="small" href={url}>
            Open event
          </ButtonLink>
        </>
      }
    >
      {venue && <Hint>{venue}</Hint>}
      {description && (
        <Section title="Event details" className="qv-section-quiet" named={false}>
          <p className="qv-site-event-text">{description}</p>
        </Section>
      )}
    </Card>
  )
}
