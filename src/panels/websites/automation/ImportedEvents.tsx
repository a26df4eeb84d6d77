import { useState } from 'react'
import type { Action } from '../../../kit/data/index.ts'
import {
  AuthImage,
  Button,
  EmptyState,
  HelpTrigger,
  Hint,
  ImageProgress,
  Pager,
  PlainList,
  Refusal,
  Section,
  SelectField,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { ImageFormatSelect, type ImageFormat } from '../../../publishing/index.ts'
import { formatEventRange } from '../times/times.ts'
import {
  changeItem,
  FILTERS,
  pagesOf,
  type CalendarAutomationStatus,
  type CalendarImportItem,
  type ItemAction,
  type ItemFilter,
} from './automation.ts'
import type { Write } from './CalendarAutomation.tsx'

interface ImportedEventsProps {
  siteId: number | string
  status: CalendarAutomationStatus & { page: number }
  filter: ItemFilter
  /** The list expands whenever this increases. */
  request: number
  isTurning: boolean
  action: Action
  errorAt: (where: string) => string | null
  write: Write
  onFilter: (filter: ItemFilter) => void
  onPage: (page: number) => void
}

/** Events that were imported from calendars, including those that need the user's attention. */
export function ImportedEvents(props: ImportedEventsProps) {
  const { siteId, status, filter, request, isTurning, action, errorAt, write } = props
  const { items, total, page, sources } = status
  const pages = pagesOf(total)
  const zoneOf = ({ source_id: id }: CalendarImportItem) =>
    sources.find((workflow) => String(workflow.id) === String(id))?.timezone ?? 'UTC'
  return (
    <Section title={`Imported events (${total})`} openRequest={request} named={false}>
      <SelectField label="Show" options={FILTERS} value={filter} onChange={props.onFilter} />
      {items.length === 0 && <EmptyState icon="calendar" title="No events here." />}
      <PlainList className="qv-automation-items" aria-busy={isTurning}>
        {items.map((item) => (
          <ItemCard
            key={item.id}
            siteId={siteId}
            item={item}
            zone={zoneOf(item)}
            action={action}
            error={errorAt(`event ${item.id}`)}
            staysListed={filter === 'all'}
            write={write}
          />
        ))}
      </PlainList>
      <Pager
        label="Imported events"
        page={page}
        pages={pages}
        summary={`${total} matches · Page ${page} of ${pages}`}
        words={['Previous', 'Next']}
        disabled={isTurning}
        onChange={props.onPage}
      />
    </Section>
  )
}

const SAID: Record<ItemAction, string> = {
  cancel: 'Pending event cancelled. WordPress unchanged.',
  dismiss: 'Dismissed. WordPress unchanged.',
  align_timezone: 'Timezone update queued for the existing event.',
  resend: 'Saved event queued for resend.',
  approve: 'Approval processed. Check the status below for the verified result.',
  retry: 'Queued for another attempt.',
  recheck: 'WordPress was rechecked without creating another event.',
}

const DOING: Record<ItemAction, string> = {
  approve: 'Publishing event to WordPress…',
  recheck: 'Checking the saved WordPress event…',
  resend: 'Queuing the saved event for resend…',
  align_timezone: 'Updating the event timezone…',
  retry: 'Queuing another attempt…',
  cancel: 'Cancelling pending event…',
  dismiss: 'Dismissing event…',
}

/** Actions that finish an event. Afterwards, only "All imported events" includes it. */
const ENDINGS: readonly ItemAction[] = ['cancel', 'dismiss']

const MAX_ERROR_LENGTH = 160

interface ItemCardProps extends Pick<ImportedEventsProps, 'siteId' | 'action' | 'write'> {
  item: CalendarImportItem
  zone: string
  error: string | null
  /** The list shows all events, so this one stays there after any action. */
  staysListed: boolean
}

function ItemCard(props: ItemCardProps) {
  const { siteId, item, zone, action, error, staysListed, write } = props
  const { id, event, state, can_resend: canResend, wp_event_id: eventId } = item
  const [format, setFormat] = useState<ImageFormat>('jpeg')
  const isGoing = event.cancelled || state === 'missing'
  const running = (Object.keys(DOING) as ItemAction[]).find((each) =>
    action.isBusy(`event ${id} ${each}`),
  )
  const act = (what: ItemAction) => {
    const isUnsure = what === 'dismiss' && state === 'uncertain'
    const message = isUnsure ? 'Dismissed. Automatic retries stopped.' : SAID[what]
    if (!action.busy)
      void write(`event ${id}`, what, event.title, message, () =>
        changeItem(siteId, item, what, format),
      )
  }
  const button = (what: ItemAction, label: string, isMain = false) => (
    <Button
      size="small"
      tone={isMain ? 'secondary' : 'quiet'}
      busy={running === what && !staysListed && ENDINGS.includes(what)}
      leaves
      disabled={action.busy}
      onClick={() => act(what)}
    >
      {label}
    </Button>
  )
  return (
    <li aria-busy={running !== undefined}>
      <strong>{event.title}</strong>
      <Hint>
        {canResend ? 'Image upload failed — event not published' : state}
        {eventId && ` · WordPress #${eventId}`}
        {' · '}
        {formatEventRange(event, zone)}
        {event.location && ` · ${event.location}`}
      </Hint>
      {event.cancelled && (
        <Hint>Cancelled in the source calendar — approval moves the linked event to draft.</Hint>
      )}
      {event.description && (
        <Section title="Event copy" className="qv-section-quiet" named={false}>
          <p className="qv-automation-text">{event.description}</p>
        </Section>
      )}
      {item.image_file_id && (
        <AuthImage
          fileId={item.image_file_id}
          src={path`/api/files/${item.image_file_id}/preview`}
          alt="Prepared event image"
          loading="lazy"
        />
      )}
      {canResend && (
        <>
          <Hint as="div">
            Ready to resend{' '}
            <HelpTrigger family="assistant-help" title="Resend saved event">
              Uses your saved copy and image with a fresh upload copy.
            </HelpTrigger>
          </Hint>
          <ImageFormatSelect value={format} disabled={action.busy} onChange={setFormat} />
        </>
      )}
      {item.error && !canResend && <ItemError item={item} />}
      {running && (
        <ImageProgress
          label={running === 'approve' && isGoing ? 'Moving event to draft…' : DOING[running]}
        />
      )}
      <div className="qv-automation-buttons">
        {canResend && button('resend', 'Resend saved event', true)}
        {['review', 'missing'].includes(state) &&
          button('approve', isGoing ? 'Approve moving to draft' : 'Approve & publish', true)}
        {state === 'failed' && !canResend && button('retry', 'Retry this item', true)}
        {eventId && state === 'uncertain' && button('recheck', 'Recheck saved WordPress event')}
        {eventId &&
          ['published', 'uncertain'].includes(state) &&
          button('align_timezone', 'Apply workflow timezone to existing event')}
        {['queued', 'ready'].includes(state) && (
          <>
            {button('cancel', 'Cancel pending event')}
            <HelpTrigger family="assistant-help" title="Cancel pending event">
              Stops this calendar occurrence, including after the workflow resumes. It makes no
              changes to WordPress.
            </HelpTrigger>
          </>
        )}
        {['review', 'missing', 'failed', 'uncertain'].includes(state) && (
          <>
            {button(
              'dismiss',
              state === 'uncertain' ? 'Dismiss from attention' : 'Dismiss this version',
            )}
            <HelpTrigger family="assistant-help" title="Dismiss event">
              Clears this alert in Quorvin. An uncertain occurrence will not be retried
              automatically, even if calendar details or workflow settings change. WordPress is
              unchanged.
            </HelpTrigger>
          </>
        )}
      </div>
      <Refusal>{error}</Refusal>
    </li>
  )
}

function ItemError({
  item: { state, error, operation_id: reference },
}: {
  item: CalendarImportItem
}) {
  const words =
    state === 'uncertain'
      ? 'Publication could not be verified.'
      : state === 'ignored'
        ? 'Dismissed or cancelled in Quorvin.'
        : error.length > MAX_ERROR_LENGTH
          ? 'This event needs attention.'
          : error
  return (
    <Hint as="div">
      {words}{' '}
      <HelpTrigger family="assistant-help" title="Event status">
        <p>{error}</p>
        {reference && <p>Support reference: {reference}</p>}
      </HelpTrigger>
    </Hint>
  )
}
