/*
 * Shows the form for a weekly publishing automation and sends it to the site. The field values
 * live in a form that is shared through `forms`, while the kind of content is local state and is
 * added when the request is built. After a successful creation, the values are remembered for that
 * kind, which disables the submit button until something changes. The caller is then told to
 * reload its list.
 */
import { useState } from 'react'
import {
  Button,
  CheckboxField,
  FieldGrid,
  FieldGroup,
  HintText,
  NumberField,
  ActionError,
  Section,
  SelectField,
  TextAreaField,
  TextField,
  TimeZoneField,
} from '../../../../kit/ui/index.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import { ignoreResponseData, type SiteConnection } from '../createSiteConnection.ts'
import { useSectionForm, type SectionForms } from '../workspace/sectionForms.ts'
import { getAutomationRequestBody, NEW_AUTOMATION } from './automation.ts'

interface AutomationFormProps {
  connection: SiteConnection
  toast: (text: string) => void
  forms: SectionForms
  /**
   * Only the initial choice. The user can select the other kind in the form, and later changes of
   * this prop don't affect the selection.
   */
  kind: 'blog' | 'event'
  onCreated: () => unknown
}

/**
 * `as const` keeps the values as the literals 'blog' and 'event', which match the type of the
 * `kind` state.
 */
const KINDS = [
  { value: 'blog', label: 'Blog articles' },
  { value: 'event', label: 'Events' },
] as const
/**
 * Weekdays are numbered from 1 for Monday to 7 for Sunday, not from 0 as the array index is or
 * from Sunday as in `Date.getDay()`.
 */
const WEEKDAYS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'].map(
  (label, index) => ({ value: index + 1, label }),
)
/**
 * These values are stored in the form's `review` field. Only 'automatic' lets items be published
 * without a review.
 */
const REVIEWS = [
  { value: 'review', label: 'Email me to review each draft first' },
  { value: 'automatic', label: 'I authorize automatic publication without review' },
] as const

/** Creates an automation that writes and publishes articles or events every week. */
export function NewAutomationForm(props: AutomationFormProps) {
  const { connection, toast, forms, onCreated } = props
  // This isn't a field of the form, because the sections share the form, but not the kind.
  const [kind, setKind] = useState(props.kind)
  // `timezone` comes after the spread, so the default time zone replaces any value in
  // `NEW_AUTOMATION`.
  const form = useSectionForm(
    forms,
    'automation',
    { ...NEW_AUTOMATION, timezone: forms.getDefaultTimeZone() },
    async (values) => {
      // `kind` is added last, so the current selection is what gets sent. If the request fails,
      // the error leaves this function before the values are remembered, and the button stays
      // usable for another attempt.
      await connection.create(
        'program-create',
        getAutomationRequestBody({ ...values, kind }),
        ignoreResponseData,
      )
      // Stored per kind. After creating a 'blog' automation, the same values are blocked for
      // 'blog', but switching to 'event' compares them with a different entry. Editing any value
      // makes the button available again.
      forms.lastCreatedAutomations.set(kind, values)
      toast('Automation created. Its publishing dates appear in the calendar.')
      // Don't wait for the list to reload, so that the user can leave right away.
      void onCreated()
    },
  )
  const { values, field } = form
  // Some limits depend on other input. The end date can't be before the start date, and has no
  // lower limit while the start date is empty. The event fields are mounted only for events, so
  // their `required` checks can't block a blog automation. A duration of at most 10,080 minutes
  // equals 7 days of 24 hours.
  return (
    <form
      className="qv-site-order"
      aria-label="Create a publishing automation"
      onSubmit={form.submit}
    >
      <HintText>
        Set the pattern once. Quorvin prepares each item, follows your review choice, and emails you
        when it is ready for review or live.
      </HintText>
      <SelectField
        label="Create"
        options={KINDS}
        disabled={form.saving}
        value={kind}
        onChange={setKind}
      />
      <TextAreaField
        label="Company, audience and content instructions"
        rows={3}
        required
        placeholder="Practical design tips from our company to fellow designers. Include the company facts and tone Quorvin should use."
        {...field('instructions')}
      />
      <Section title="Advanced content options" hidesTitleFromAssistant>
        <TextAreaField
          label="Topics to rotate (one per line)"
          rows={3}
          placeholder={'Accessible layouts\nChoosing typography\nPreparing images for the web'}
          {...field('topics')}
        />
        <NumberField label="Minimum words" min={100} max={5000} required {...field('words')} />
        <TextField
          label="Trusted research domains"
          placeholder="designers-association.example, print-weekly.example"
          {...field('domains')}
        />
      </Section>
      <FieldGrid columns={2}>
        <TextField label="Start date" type="date" required {...field('starts')} />
        <TextField
          label="End date"
          type="date"
          required
          min={values.starts || undefined}
          {...field('ends')}
        />
        <SelectField label="Publish every" options={WEEKDAYS} {...field('weekday')} />
        <TextField label="Publication time" type="time" required {...field('time')} />
        <TimeZoneField label="Timezone" required {...field('timezone')} />
      </FieldGrid>
      {kind === 'event' && (
        <FieldGroup label="When the event takes place">
          <FieldGrid columns={2}>
            <NumberField
              label="Days after publication"
              min={0}
              max={365}
              required
              {...field('days_after')}
            />
            <TextField label="Event start time" type="time" required {...field('event_time')} />
            <NumberField
              label="Duration in minutes"
              min={1}
              max={10_080}
              required
              {...field('minutes')}
            />
            <TextField label="Venue or online location" {...field('venue')} />
          </FieldGrid>
        </FieldGroup>
      )}
      <CheckboxField label="Generate a header image for each item" {...field('has_image')} />
      <SelectField label="Before publication" options={REVIEWS} {...field('review')} />
      <HintText>
        Approved items publish at the selected time. If approval arrives after that time, they
        publish when approved. Quorvin stops and asks if essential facts or requested content are
        missing. Authorization ends on the end date.
      </HintText>
      <ActionError>{form.error}</ActionError>
      <Button
        type="submit"
        tone="primary"
        busy={form.saving}
        // Submitting the same values again would create a duplicate.
        disabled={sameJsonContent(forms.lastCreatedAutomations.get(kind), values)}
      >
        Create automation
      </Button>
    </form>
  )
}
