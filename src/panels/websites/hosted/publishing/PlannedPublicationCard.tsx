/*
 * Shows one calendar entry of an automation and, while its status is 'planned', a form for moving
 * it to another time. The card owns the request to the site and passes it to the form as `onSave`;
 * the form owns the field, its check and the saving state. After a successful save, the form calls
 * `onMoved`, so the parent can react to the new date.
 */
import { useEffect, useRef } from 'react'
import { useForm } from '../../../../kit/data/index.ts'
import {
  expandAncestorsAndScroll,
  Button,
  HintText,
  IconButton,
  Notice,
  ActionError,
  TextField,
} from '../../../../kit/ui/index.ts'
import { getValidTimeZone, toZonedDateTimeLocal } from '../../../../lib/timeZones.ts'
import { ignoreResponseData } from '../createSiteConnection.ts'
import { toDateTimeFieldValue } from '../../times/times.ts'
import type { SectionProps } from '../workspace/sections.ts'
import { formatPublishingStatus, type PublishingEntry } from './calendar.ts'

interface PlannedPublicationCardProps extends Pick<SectionProps, 'connection' | 'toast'> {
  /**
   * The calendar entry to show. Pass a new object on each click, so that the card scrolls into view
   * again.
   */
  entry: PublishingEntry
  /**
   * Called by the close button. The card doesn't hide itself, so the parent has to remove it.
   */
  onClose: () => void
  /**
   * Called after a new date was saved, but not if saving failed.
   */
  onMoved: () => void
}

/** A publication that an automation has planned. Its content may not be written yet. */
export function PlannedPublicationCard(props: PlannedPublicationCardProps) {
  const { entry, connection, toast, onClose, onMoved } = props
  const { title, calendar_date, status, timezone, error_message, record_id } = entry
  const card = useRef<HTMLElement>(null)
  // Depends on the object itself, not on its ID. A new object for the same publication therefore
  // scrolls to the card again.
  useEffect(() => expandAncestorsAndScroll(card.current), [entry])
  return (
    <section ref={card} className="qv-site-job qv-shape-container" aria-label={title}>
      <header>
        <h3>{title}</h3>
        <IconButton icon="close" label="Close" onClick={onClose} />
      </header>
      <HintText>{`${calendar_date} · ${formatPublishingStatus(entry)}`}</HintText>
      {status === 'planned' && (
        <ReschedulePublicationForm
          entry={entry}
          label={`Publication date (${timezone})`}
          onSave={async (scheduled_for) => {
            // `scheduled_for` is a local time without an offset, so `timezone` has to be sent with
            // it. `expected_updated_at` names the version of the entry that the user saw.
            await connection.update(
              'program-reschedule',
              {
                occurrence_id: entry.occurrence_id,
                scheduled_for,
                timezone,
                expected_updated_at: entry.updated_at,
              },
              ignoreResponseData,
            )
            toast('Publication date updated.')
            // Runs in the background, so the form doesn't stay in its saving state until all data
            // has reloaded.
            void connection.refreshes.run()
          }}
          onMoved={onMoved}
        />
      )}
      {error_message && <Notice tone="error">{error_message}</Notice>}
      {record_id === null && (
        <HintText>Content will appear here after this occurrence has been prepared.</HintText>
      )}
    </section>
  )
}

interface ReschedulePublicationFormProps {
  entry: PublishingEntry
  label: string
  /**
   * Receives the value of the date field. It has to reject on failure, because a resolved promise
   * counts as saved.
   */
  onSave: (time: string) => Promise<void>
  onMoved: () => void
}

function ReschedulePublicationForm({
  entry,
  label,
  onSave,
  onMoved,
}: ReschedulePublicationFormProps) {
  // Starts with the entry's current date. The button is disabled until the field differs from it,
  // so an unchanged date isn't sent.
  const form = useForm(
    { time: toDateTimeFieldValue(entry.calendar_date) },
    async (values) => {
      await onSave(values.time)
      return values
    },
    {
      // `createsRecord` makes the field read-only during a save, because changing the date again
      // requires the new version that this save creates.
      createsRecord: true,
      onSaved: onMoved,
      checks: {
        // Compares texts, which works because date and time run from the largest unit to the
        // smallest with fixed widths. The current time is converted to the entry's zone first,
        // since the field holds a time in that zone. If it is 2030-05-01T14:00 there,
        // 2030-05-01T09:30 is smaller and is refused, whatever the user's own zone.
        time: (time) =>
          time < toZonedDateTimeLocal(new Date(), getValidTimeZone(entry.timezone)) &&
          'Choose a future time.',
      },
    },
  )
  return (
    <form className="qv-site-move" onSubmit={form.submit}>
      <TextField label={label} type="datetime-local" required {...form.field('time')} />
      <Button type="submit" busy={form.saving} disabled={!form.dirty}>
        Move this publication
      </Button>
      <ActionError>{form.error}</ActionError>
    </form>
  )
}
