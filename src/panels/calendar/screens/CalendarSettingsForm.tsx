import { useForm } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxGroupField,
  CheckboxField,
  ErrorNotices,
  FieldGrid,
  FormFooter,
  CommaSeparatedField,
  NumberField,
  NewTabLink,
  Section,
  SelectField,
} from '../../../kit/ui/index.ts'
import { formatTimeZoneName } from '../../../lib/time.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import { loadCalendarSources } from '../calendar.ts'
import type { CalendarWorkspace } from '../calendarRecords.ts'
import { buildCalendarSettingsDraft, saveChangedCalendarSettings } from '../settings.ts'
import { DISCARD_QUESTION } from '../useCalendarScreens.ts'
import type { CalendarState } from '../useCalendarState.ts'
import { useLoadWithForcedRefresh } from '../useLoadWithForcedRefresh.ts'
import { MeetingBookings } from './MeetingBookings.tsx'
import { useEditableCalendarOptions } from './useEditableCalendarOptions.ts'
import { CalendarScreenHeader } from './CalendarScreenHeader.tsx'

const DAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'].map((label, value) => ({
  value,
  label,
}))

export function CalendarSettingsForm({ calendar }: { calendar: CalendarState }) {
  const { workspace } = calendar
  return workspace ? <LoadedCalendarSettingsForm calendar={calendar} workspace={workspace} /> : null
}

interface LoadedSettingsFormProps {
  calendar: CalendarState
  workspace: CalendarWorkspace
}

function LoadedCalendarSettingsForm({ calendar, workspace }: LoadedSettingsFormProps) {
  const sources = useLoadWithForcedRefresh(['calendar sources'], loadCalendarSources)
  const form = useForm(
    buildCalendarSettingsDraft(workspace.settings),
    async (values, changed) => {
      await saveChangedCalendarSettings(changed)
      await calendar.showMessageAndUpdateCalendar('Calendar settings saved.')
      return values
    },
    { onSaved: calendar.showCalendar, question: DISCARD_QUESTION },
  )
  const calendars = useEditableCalendarOptions(workspace)
  const bookingPage = httpsUrlOrNull(workspace.booking_url)
  const calendarsForBookingCopies = (sources.data?.sources ?? []).filter(
    ({ provider, can_edit, available }) => provider !== 'qv' && can_edit && available,
  )

  return (
    <form className="qv-cal-form" onSubmit={form.submit}>
      <CalendarScreenHeader calendar={calendar} title="Calendar settings" />
      <SelectField
        label="Default QV calendar for new events"
        help="This default lists QV calendars you can edit. Connected calendars are listed under Calendars; the booking-copy selection below chooses a Google or Outlook destination."
        options={calendars}
        {...form.field('default_calendar_id')}
      />
      <Button
        size="small"
        icon="add"
        onClick={() => form.confirmDiscard(() => calendar.openSubscreen({ name: 'new-calendar' }))}
      >
        New calendar
      </Button>
      <Section title="Meeting booking" initiallyOpen hidesTitleFromAssistant>
        <CheckboxField
          label="Accept meetings through my booking link"
          help="You are the host for this link. A company calendar can be selected by a team administrator. Email meeting-request workflows use this QV booking page."
          {...form.field('booking_enabled')}
        />
        <FieldGrid columns={2}>
          <SelectField
            label="Book meetings on"
            options={calendars}
            {...form.field('booking_calendar_id')}
          />
          <SelectField
            label="Also save a copy to"
            options={[
              { value: null, label: 'Quorvin only' },
              ...calendarsForBookingCopies.map(({ source_key, name }) => ({
                value: source_key,
                label: name,
              })),
            ]}
            {...form.field('sync_source_key')}
          />
        </FieldGrid>
        <ErrorNotices loadState={sources} />
        <FieldGrid columns={3}>
          <NumberField
            label="Meeting length (minutes)"
            required
            min={15}
            max={240}
            {...form.field('duration_minutes')}
          />
          <NumberField
            label="Buffer (minutes)"
            required
            min={0}
            max={120}
            {...form.field('buffer_minutes')}
          />
          <NumberField
            label="Minimum notice (minutes)"
            required
            min={0}
            max={10_080}
            {...form.field('min_notice_minutes')}
          />
        </FieldGrid>
        <CheckboxGroupField label="Available days" options={DAYS} {...form.field('weekdays')} />
        <CommaSeparatedField
          label={`Start times (${formatTimeZoneName(workspace.timezone)}), separated by commas`}
          placeholder="10:30, 13:30, 15:30"
          {...form.field('times')}
        />
        {bookingPage && <NewTabLink href={bookingPage}>Preview booking page</NewTabLink>}
        <p className="qv-field-help">
          QV sends one meeting confirmation with a calendar attachment. Guests can change their time
          or cancel using the private link in their confirmation. An optional connected-calendar
          copy has no guest invitations. A pending copy does not remove the QV booking.
        </p>
      </Section>
      <Section title="Meeting bookings" mountOnOpen hidesTitleFromAssistant>
        <MeetingBookings calendar={calendar} />
      </Section>
      <FormFooter form={form} saveLabel="Save settings" />
    </form>
  )
}
