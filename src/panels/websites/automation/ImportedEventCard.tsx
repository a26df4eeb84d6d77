import { Fragment, useState } from 'react'
import {
  ActionError,
  AuthImage,
  Button,
  HelpTrigger,
  HintText,
  ImageProgress,
  Section,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { ImageFormatSelect, type ImageFormat } from '../../../publishing/index.ts'
import { formatEventRange } from '../times/times.ts'
import {
  applyImportedEventAction,
  type CalendarImportItem,
  type ImportedEventAction,
} from './automation.ts'
import { getEventButtons, isFinalAction, isRemovedFromCalendar } from './eventButtons.ts'
import { getImportedEventKey, type RecordActions } from './useRecordActions.ts'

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

const MAX_ERROR_LENGTH = 160

interface ImportedEventCardProps {
  siteId: number | string
  importedEvent: CalendarImportItem
  zone: string
  /** Whether the list shows all events, so that this one stays in it after any action. */
  staysListed: boolean
  recordActions: RecordActions
}

/** An event that was imported from a calendar, with the buttons for its current state. */
export function ImportedEventCard(props: ImportedEventCardProps) {
  const { siteId, importedEvent, zone, staysListed, recordActions } = props
  const { event, state, can_resend: canResend, wp_event_id: eventId } = importedEvent
  const [format, setFormat] = useState<ImageFormat>('jpeg')
  const recordKey = getImportedEventKey(importedEvent)
  const runningAction = EVENT_ACTIONS.find((each) => recordActions.isRunning(recordKey, each))
  const removesEventFromList = (eventAction: ImportedEventAction) =>
    !staysListed && isFinalAction(eventAction)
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
            runningAction === 'approve' && isRemovedFromCalendar(importedEvent)
              ? 'Moving event to draft…'
              : PENDING_MESSAGES[runningAction]
          }
        />
      )}
      <div className="qv-automation-buttons">
        {getEventButtons(importedEvent).map(({ eventAction, label, isMainButton, help }) => (
          <Fragment key={eventAction}>
            <Button
              size="small"
              tone={isMainButton ? 'secondary' : 'quiet'}
              // While this button is busy, the event is hidden. Actions that keep the event in the
              // list only display their progress above the buttons.
              hidesRow
              busy={runningAction === eventAction && removesEventFromList(eventAction)}
              disabled={recordActions.isBusy}
              onClick={() => runEventAction(eventAction)}
            >
              {label}
            </Button>
            {help && (
              <HelpTrigger variant="assistant-help" title={help.title}>
                {help.text}
              </HelpTrigger>
            )}
          </Fragment>
        ))}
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
