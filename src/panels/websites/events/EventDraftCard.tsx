/*
 * Renders the form of one event in a batch, from title and dates to text and image. The draft is
 * owned by the batch: each edit is sent there under the event's ID and returns as a new draft
 * prop. Below the fields, the card works out the dates that the draft would create and lists them,
 * or shows why they can't be worked out. The text and image parts are separate components that use
 * the same edit function.
 */
import { memo } from 'react'
import { bindFields } from '../../../kit/data/index.ts'
import {
  CheckboxField,
  FieldGrid,
  HintText,
  IconButton,
  NumberField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { formatSiteDateTime } from '../times/times.ts'
import { UsDateTimeField } from '../times/UsDateTimeField.tsx'
import type { Batch } from './createEventBatchStore.ts'
import { eventOccurrences, MAX_DATES, type EventDraft } from './draft.ts'
import { EventCopyEditor } from './EventCopyEditor.tsx'
import { EventImageFields } from './EventImageFields.tsx'

interface EventDraftCardProps {
  siteId: number | string
  draft: EventDraft
  /** Number of the event among the new events, starting at 1. */
  index: number
  /**
   * Hides the numbered header along with its Remove button, so the last remaining event can't be
   * removed from its card.
   */
  isOnly: boolean
  /**
   * Disables the inputs and the Remove button. The list of dates stays visible while the card is
   * locked.
   */
  isLocked: boolean
  /**
   * The store itself, not a snapshot of its state. State changes in it don't alter this prop, so
   * they don't defeat the memoization.
   */
  batch: Batch
}

/**
 * The constant assertion keeps the values as literal types, so they can be matched with the type
 * of the draft's repeat field.
 */
const REPEATS = [
  { value: 'none', label: 'Does not repeat' },
  { value: 'daily', label: 'Every day' },
  { value: 'weekly', label: 'Every week' },
  { value: 'fortnightly', label: 'Every two weeks' },
] as const

/** The form for one event. Memoized, so that typing doesn't re-render the other events. */
export const EventDraftCard = memo(function EventDraftCard(props: EventDraftCardProps) {
  const { siteId, draft, index, isOnly, isLocked, batch } = props
  // Addresses the event by its ID. The number in the heading wouldn't do, because it shifts when
  // an earlier event is removed.
  const changeDraftInBatch = (changes: Partial<EventDraft>) => batch.edit(draft.uid, changes)
  const bindField = bindFields(draft, changeDraftInBatch)
  // Builds the common props of a field from its name, so "title" gives the binding to the title
  // and the assistant name "draft.title". The lock is added here, which means that a field wired
  // by hand, like the two date fields, must set it itself.
  const getFieldProps = <Name extends keyof EventDraft>(name: Name) => ({
    ...bindField(name),
    assistantFieldName: `draft.${name}`,
    disabled: isLocked,
  })
  // The number of occurrences is offered only for a repeating event. The description has two
  // roles: in assistant mode it is the raw material for the generated text, otherwise it is the
  // text itself, and its label changes accordingly.
  return (
    <section className="qv-site-event qv-shape-container" aria-label={`Event ${index}`}>
      {!isOnly && (
        <header>
          <h4>Event {index}</h4>
          <IconButton
            icon="close"
            label="Remove"
            disabled={isLocked}
            onClick={() => batch.remove(draft.uid)}
          />
        </header>
      )}
      <FieldGrid columns={2}>
        <TextField
          label="Title"
          required
          placeholder="Friday Night Open Mic"
          {...getFieldProps('title')}
        />
        <SelectField
          label="Status"
          options={[
            { value: 'draft', label: 'Draft' },
            { value: 'publish', label: 'Publish' },
          ]}
          {...getFieldProps('status')}
        />
        <UsDateTimeField
          label="Start"
          required
          value={draft.start}
          disabled={isLocked}
          onChange={(start) => changeDraftInBatch({ start })}
        />
        <UsDateTimeField
          label="End"
          value={draft.end}
          disabled={isLocked}
          onChange={(end) => changeDraftInBatch({ end })}
        />
      </FieldGrid>
      <CheckboxField label="All day" {...getFieldProps('all_day')} />
      <Section
        title="Location, price and repeat options"
        className="qv-section-quiet"
        hidesTitleFromAssistant
      >
        <FieldGrid columns={2}>
          <SelectField label="Repeat" options={REPEATS} {...getFieldProps('repeat')} />
          {draft.repeat !== 'none' && (
            <NumberField
              label="Number of occurrences (including first)"
              min={1}
              max={MAX_DATES}
              {...getFieldProps('count')}
            />
          )}
          <TextField
            label="Cost / admission"
            placeholder="$5, Free, or your admission details"
            {...getFieldProps('cost')}
          />
          <TextField label="Venue" {...getFieldProps('venue')} />
          <TextField label="Organizer" {...getFieldProps('organizer')} />
          <TextField
            label="Categories"
            placeholder="music, community"
            {...getFieldProps('categories')}
          />
        </FieldGrid>
      </Section>
      <TextAreaField
        label={draft.copy_mode === 'ai' ? 'Event details for Quorvin' : 'Your event copy'}
        rows={5}
        maxLength={8000}
        {...getFieldProps('description')}
      />
      <EventCopyEditor
        siteId={siteId}
        draft={draft}
        isLocked={isLocked}
        change={changeDraftInBatch}
      />
      <EventDatesReview draft={draft} batch={batch} />
      <EventImageFields
        draft={draft}
        isLocked={isLocked}
        batch={batch}
        change={changeDraftInBatch}
      />
    </section>
  )
})

/** The dates of the event, or why they are invalid. Empty until there is a title and a start. */
function EventDatesReview({ draft, batch }: { draft: EventDraft; batch: Batch }) {
  // A new, still empty event shouldn't greet the user with an error, so nothing is worked out
  // until both required fields have content.
  if (!draft.title.trim() || !draft.start) return null
  // The result is either a list of occurrences or a message, and the type of the value tells them
  // apart.
  const dates = getEventDatesOrError(draft)
  if (typeof dates === 'string') return <HintText className="qv-site-event-wrong">{dates}</HintText>
  // This needs no subscription, because the card re-renders when the batch has ended.
  const { createdOccurrenceIds } = batch.getState()
  // Passes on whether the event lasts all day, so that the start and the end of each occurrence
  // are formatted alike.
  const formatEventDateTime = (time: string) => formatSiteDateTime(time, '', draft.all_day)
  // The heading counts the dates, as in "Review 1 date" or "Review 4 dates". Occurrences whose IDs
  // the batch has recorded as created are marked, so after a partly finished batch the user can
  // tell which ones remain.
  return (
    <Section
      title={`Review ${dates.length} ${dates.length === 1 ? 'date' : 'dates'}`}
      className="qv-section-quiet"
      hidesTitleFromAssistant
    >
      <HintText>
        This creates separate dated WordPress events. Keep this panel open until the batch finishes.
        It does not set up an ongoing recurring program.
      </HintText>
      <ol className="qv-site-event-dates">
        {dates.map(({ id, start, end }) => (
          <li key={id}>
            {formatEventDateTime(start)}
            {end && ` – ${formatEventDateTime(end)}`}
            {createdOccurrenceIds.includes(id) && ' — already created; will not be resubmitted'}
          </li>
        ))}
      </ol>
    </Section>
  )
}

/**
 * Turns the exception for invalid dates into a return value that can be displayed.
 */
function getEventDatesOrError(draft: EventDraft) {
  try {
    // This runs during rendering on every edit, including half-finished ones. An exception that
    // escaped from here would make React drop the form instead of showing a hint.
    return eventOccurrences(draft)
  } catch (failure) {
    return getErrorMessage(failure)
  }
}
