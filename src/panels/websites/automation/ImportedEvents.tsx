import { useState } from 'react'
import {
  AuthImage,
  Button,
  EmptyState,
  HelpTrigger,
  HintText,
  ImageProgress,
  Pagination,
  PlainList,
  ActionError,
  Section,
  SelectField,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { ImageFormatSelect, type ImageFormat } from '../../../publishing/index.ts'
import { formatEventRange } from '../times/times.ts'
import {
  applyImportedEventAction,
  FILTERS,
  getPageCount,
  type CalendarAutomationStatus,
  type CalendarImportItem,
  type ImportedEventAction,
  type ImportedEventFilter,
} from './automation.ts'
import type { RecordActions } from './useRecordActions.ts'

interface ImportedEventsProps {
  siteId: number | string
  status: CalendarAutomationStatus
  filter: ImportedEventFilter
  /** The list expands whenever this increases. */
  openSignal: number
  isPageLoading: boolean
  recordActions: RecordActions
  onFilter: (filter: ImportedEventFilter) => void
  onPage: (page: number) => void
}

/** Events that were imported from calendars, including those that need the user's attention. */
export function ImportedEvents(props: ImportedEventsProps) {
  const { siteId, status, filter, openSignal, isPageLoading, recordActions } = props
  const { importedEvents, total, page, workflows } = status
  const pageCount = getPageCount(total)
  const getEventTimeZone = ({ source_id: id }: CalendarImportItem) =>
    workflows.find((workflow) => String(workflow.id) === String(id))?.timezone ?? 'UTC'
  return (
    <Section title={`Imported events (${total})`} openSignal={openSignal} hidesTitleFromAssistant>
      <SelectField label="Show" options={FILTERS} value={filter} onChange={props.onFilter} />
      {importedEvents.length === 0 && <EmptyState icon="calendar" title="No events to show." />}
      <PlainList className="qv-automation-items" aria-busy={isPageLoading}>
        {importedEvents.map((importedEvent) => (
          <ImportedEventCard
            key={importedEvent.id}
            siteId={siteId}
            importedEvent={importedEvent}
            zone={getEventTimeZone(importedEvent)}
            staysListed={filter === 'all'}
            recordActions={recordActions}
          />
        ))}
      </PlainList>
      <Pagination
        label="Imported events"
        page={page}
        pages={pageCount}
        summary={`${total} matches · Page ${page} of ${pageCount}`}
        buttonTexts={['Previous', 'Next']}
        disabled={isPageLoading}
        onChange={props.onPage}
      />
    </Section>
  )
}

const DONE_MESSAGES: Record<ImportedEventAction, string> = {
  cancel: 'Pending event cancelled. WordPress unchanged.',
  dismiss: 'Dismissed. WordPress unchanged.',
  align_timezone: 'Timezone update queued for the existing event.',
  resend: 'Saved event queued for resend.',
  approve: 'Approval processed. Check the status below for the verified result.',
  retry: 'Queued for another attempt.',
  recheck: 'WordPress was rechecked without creating another event.',
}

const PENDING_MESSAGES: Record<ImportedEventAction, string> = {
  approve: 'Publishing event to WordPress…',
  recheck: 'Checking the saved WordPress event…',
  resend: 'Queuing the saved event for resend…',
  align_timezone: 'Updating the event timezone…',
  retry: 'Queuing another attempt…',
  cancel: 'Cancelling pending event…',
  dismiss: 'Dismissing event…',
}

const EVENT_ACTIONS = Object.keys(PENDING_MESSAGES) as ImportedEventAction[]

/** Actions after which an event is only listed under "All imported events". */
const FINAL_ACTIONS: readonly ImportedEventAction[] = ['cancel', 'dismiss']

const MAX_ERROR_LENGTH = 160

interface ImportedEventCardProps {
  siteId: number | string
  importedEvent: CalendarImportItem
  zone: string
  /** Whether the list shows all events, so that this one stays in it after any action. */
  staysListed: boolean
  recordActions: RecordActions
}

function ImportedEventCard(props: ImportedEventCardProps) {
  const { siteId, importedEvent, zone, staysListed, recordActions } = props
  const { id, event, state, can_resend: canResend, wp_event_id: eventId } = importedEvent
  const [format, setFormat] = useState<ImageFormat>('jpeg')
  const isRemovedFromCalendar = event.cancelled || state === 'missing'
  const recordKey = `event ${id}`
  const runningAction = EVENT_ACTIONS.find((each) => recordActions.isRunning(recordKey, each))
  const runEventAction = (eventAction: ImportedEventAction) => {
    if (recordActions.isBusy) return
    const isUncertain = eventAction === 'dismiss' && state === 'uncertain'
    void recordActions.runAndShowError({
      recordKey,
      actionName: eventAction,
      recordTitle: event.title,
      doneMessage: isUncertain
        ? 'Dismissed. Automatic retries stopped.'
        : DONE_MESSAGES[eventAction],
      send: () => applyImportedEventAction(siteId, importedEvent, eventAction, format),
    })
  }
  const renderEventActionButton = (
    eventAction: ImportedEventAction,
    label: string,
    tone: 'secondary' | 'quiet' = 'quiet',
  ) => {
    const removesEvent = !staysListed && FINAL_ACTIONS.includes(eventAction)
    return (
      <Button
        size="small"
        tone={tone}
        // `hidesRow` hides the event while this button is busy, so it is only busy if the action
        // removes the event from the list. Other actions display their progress above the buttons.
        hidesRow
        busy={removesEvent && runningAction === eventAction}
        disabled={recordActions.isBusy}
        onClick={() => runEventAction(eventAction)}
      >
        {label}
      </Button>
    )
  }
  return (
    <li aria-busy={runningAction !== undefined}>
      <strong>{event.title}</strong>
      <HintText>
        {canResend ? 'Image upload failed — event not published' : state}
        {eventId && ` · WordPress #${eventId}`}
        {' · '}
        {formatEventRange(event, zone)}
        {event.location && ` · ${event.location}`}
      </HintText>
      {event.cancelled && (
        <HintText>
          Cancelled in the source calendar — approval moves the linked event to draft.
        </HintText>
      )}
      {event.description && (
        <Section title="Event copy" className="qv-section-quiet" hidesTitleFromAssistant>
          <p className="qv-automation-text">{event.description}</p>
        </Section>
      )}
      {importedEvent.image_file_id && (
        <AuthImage
          fileId={importedEvent.image_file_id}
          src={path`/api/files/${importedEvent.image_file_id}/preview`}
          alt="Prepared event image"
          loading="lazy"
        />
      )}
      {canResend && (
        <>
          <HintText as="div">
            Ready to resend{' '}
            <HelpTrigger variant="assistant-help" title="Resend saved event">
              Uses your saved copy and image with a fresh upload copy.
            </HelpTrigger>
          </HintText>
          <ImageFormatSelect value={format} disabled={recordActions.isBusy} onChange={setFormat} />
        </>
      )}
      {importedEvent.error && !canResend && <ImportedEventError importedEvent={importedEvent} />}
      {runningAction && (
        <ImageProgress
          label={
            runningAction === 'approve' && isRemovedFromCalendar
              ? 'Moving event to draft…'
              : PENDING_MESSAGES[runningAction]
          }
        />
      )}
      <div className="qv-automation-buttons">
        {canResend && renderEventActionButton('resend', 'Resend saved event', 'secondary')}
        {['review', 'missing'].includes(state) &&
          renderEventActionButton(
            'approve',
            isRemovedFromCalendar ? 'Approve moving to draft' : 'Approve & publish',
            'secondary',
          )}
        {state === 'failed' &&
          !canResend &&
          renderEventActionButton('retry', 'Retry this item', 'secondary')}
        {eventId &&
          state === 'uncertain' &&
          renderEventActionButton('recheck', 'Recheck saved WordPress event')}
        {eventId &&
          ['published', 'uncertain'].includes(state) &&
          renderEventActionButton('align_timezone', 'Apply workflow timezone to existing event')}
        {['queued', 'ready'].includes(state) && (
          <>
            {renderEventActionButton('cancel', 'Cancel pending event')}
            <HelpTrigger variant="assistant-help" title="Cancel pending event">
              Stops this calendar occurrence, including after the workflow resumes. It makes no
              changes to WordPress.
            </HelpTrigger>
          </>
        )}
        {['review', 'missing', 'failed', 'uncertain'].includes(state) && (
          <>
            {renderEventActionButton(
              'dismiss',
              state === 'uncertain' ? 'Dismiss from attention' : 'Dismiss this version',
            )}
            <HelpTrigger variant="assistant-help" title="Dismiss event">
              Clears this alert in Quorvin. An uncertain occurrence will not be retried
              automatically, even if calendar details or workflow settings change. WordPress is
              unchanged.
            </HelpTrigger>
          </>
        )}
      </div>
      <ActionError>{recordActions.getError(recordKey)}</ActionError>
    </li>
  )
}

function ImportedEventError({
  importedEvent: { state, error, operation_id: reference },
}: {
  importedEvent: CalendarImportItem
}) {
  let message = error.length > MAX_ERROR_LENGTH ? 'This event needs attention.' : error
  if (state === 'uncertain') message = 'Publication could not be verified.'
  if (state === 'ignored') message = 'Dismissed or cancelled in Quorvin.'
  return (
    <HintText as="div">
      {message}{' '}
      <HelpTrigger variant="assistant-help" title="Event status">
        <p>{error}</p>
        {reference && <p>Support reference: {reference}</p>}
      </HelpTrigger>
    </HintText>
  )
}
