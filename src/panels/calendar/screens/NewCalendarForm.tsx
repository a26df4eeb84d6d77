/*
 * Collects the settings of a new calendar, which is either a QV calendar or one in a connected
 * Outlook or Google account. The chosen provider decides which fields appear: the type with its
 * linked project, goal or plan, or else the connected account. Both components work on the same
 * form, so values of hidden fields can remain in it. Saving therefore drops the links that don't
 * fit the type and adds the time zone before it creates the calendar, updates the view and returns
 * to it.
 */
import { useState } from 'react'
import { useForm, useProjectLabelFormatter, type Form } from '../../../kit/data/index.ts'
import { ColorField, FieldGrid, FormFooter, SelectField, TextField } from '../../../kit/ui/index.ts'
import { createCalendar } from '../calendar.ts'
import {
  getLinkedRecordName,
  type CalendarConnection,
  type CalendarKind,
  type Linkable,
  type NewCalendar,
} from '../calendarRecords.ts'
import { DISCARD_QUESTION } from '../useCalendarScreens.ts'
import type { CalendarState } from '../useCalendarState.ts'
import { CalendarScreenHeader } from './CalendarScreenHeader.tsx'

/**
 * The time zone isn't a form field. It is taken from the calendar state when saving.
 */
type Values = Omit<NewCalendar, 'timezone'>

const SUCCESS_MESSAGE =
  'Calendar created. Find it under Calendars. QV calendars are also available in Settings.'

export function NewCalendarForm({ calendar }: { calendar: CalendarState }) {
  const { workspace, projectId, zone } = calendar
  // The initializer runs once, so the form keeps the same initial values even if `projectId`
  // changes while it is open. Within a project, the form starts with that project selected.
  const [initialValues] = useState((): Values => ({
    name: '',
    provider: 'qv',
    calendar_type: projectId === null ? 'personal' : 'project',
    project_id: projectId,
    // Id of the goal or plan. The id of a project is in `project_id`.
    link_id: null,
    connection_uuid: '',
    color: '#ed7b20',
  }))
  const form = useForm(
    initialValues,
    async (values) => {
      const { calendar_type: type, project_id, link_id } = values
      // Keeps only the link that belongs to the type. If the user picks project 7 and then
      // switches to "Work", the form still contains 7, but `project_id` is sent as null. `link_id`
      // likewise survives only for goals and plans.
      const newCalendar = {
        ...values,
        name: values.name.trim(),
        project_id: type === 'project' ? project_id : null,
        link_id: type === 'goal' || type === 'plan' ? link_id : null,
        timezone: zone,
      }
      await createCalendar(newCalendar)
      // Runs only once the calendar has been created. If `createCalendar` fails, the error skips
      // the success message.
      await calendar.showMessageAndUpdateCalendar(SUCCESS_MESSAGE)
      return initialValues
    },
    { createsRecord: true, onSaved: calendar.showCalendar, question: DISCARD_QUESTION },
  )
  const { values, change } = form
  const { provider } = values
  // Without a workspace there are no connections, so Outlook and Google are both disabled and only
  // "QV Cal" can be chosen.
  const connections = workspace?.connections ?? []
  const isProviderConnected = (providerName: string) =>
    connections.some((it) => it.provider === providerName)
  // A provider without a connected account stays in the list but can't be selected, and its label
  // says why, such as "Outlook — Not connected".
  const getProviderOption = (value: 'outlook' | 'gmail', label: string) => ({
    value,
    label: isProviderConnected(value) ? label : `${label} — Not connected`,
    disabled: !isProviderConnected(value),
  })

  // Changing the provider below also clears `connection_uuid`, because the account list contains
  // only accounts of the selected provider. An Outlook account would otherwise stay selected after
  // switching to Google.
  return (
    <form className="qv-cal-form" onSubmit={form.submit}>
      <CalendarScreenHeader calendar={calendar} title="New calendar" hasAutoFocusedField />
      <FieldGrid columns={2}>
        <TextField
          className="qv-field-wide"
          label="Calendar name"
          required
          maxLength={150}
          autoFocus
          {...form.field('name')}
        />
        <SelectField
          label="Calendar version"
          options={[
            { value: 'qv', label: 'QV Cal' },
            getProviderOption('outlook', 'Outlook'),
            getProviderOption('gmail', 'Google'),
          ]}
          readOnly={form.saving}
          value={provider}
          onChange={(next) => change({ provider: next, connection_uuid: '' })}
        />
        <ColorField label="Color" {...form.field('color')} />
        {provider === 'qv' ? (
          <CalendarTypeFields calendar={calendar} form={form} />
        ) : (
          <SelectField
            label="Connected account"
            required
            options={[
              { value: '', label: 'Choose an account' },
              ...connections
                .filter((it) => it.provider === provider)
                .map((it) => ({ value: it.uuid, label: accountName(it) })),
            ]}
            {...form.field('connection_uuid')}
          />
        )}
      </FieldGrid>
      <p className="qv-field-help">
        {provider === 'qv'
          ? 'Personal, Work, Goals and Plans calendars are private to you. Company calendars are visible to admins and staff. Project calendars follow project membership.'
          : 'Creates the calendar in this account. That provider controls sharing and write permissions. Events can be edited in its calendar application.'}
      </p>
      <FormFooter form={form} saveLabel="Create calendar" onCancel={calendar.showCalendar} />
    </form>
  )
}

interface CalendarTypeFieldsProps {
  calendar: CalendarState
  form: Form<Values>
}

/**
 * Fields for the type of a new Quorvin calendar, and for the project, goal or plan that it belongs
 * to.
 */
function CalendarTypeFields({ calendar, form }: CalendarTypeFieldsProps) {
  const { values, change, saving } = form
  const { projects = [], goals = [], plans = [], can_manage_company } = calendar.workspace ?? {}
  // Only projects that the user can edit are offered. Their names are replaced before the label
  // formatter sees them, so that it works with the displayed names.
  const editableProjects = projects
    .filter(({ can_edit }) => can_edit)
    .map((project) => ({ ...project, name: getLinkedRecordName(project) }))
  const getLabel = useProjectLabelFormatter(editableProjects)
  const { calendar_type: type, project_id, link_id } = values
  // For types other than "goal" and "plan" this is the list of plans too, but the field that uses
  // it isn't rendered then.
  const linkableRecords = type === 'goal' ? goals : plans
  // Without a workspace, "Company" and "Projects" are both disabled, because the permission is
  // undefined and the project list is empty.
  const types: { value: CalendarKind; label: string; disabled?: boolean }[] = [
    { value: 'personal', label: 'Personal' },
    { value: 'work', label: 'Work — My work calendar' },
    { value: 'company', label: 'Company — Admins and staff', disabled: !can_manage_company },
    { value: 'goal', label: 'Goals' },
    { value: 'plan', label: 'Plans' },
    { value: 'project', label: 'Projects', disabled: editableProjects.length === 0 },
  ]
  // Changing the type clears `link_id`, because goals and plans share that value and the id of a
  // goal must not be taken for a plan. `project_id` stays, so switching to another type and back
  // keeps the project. Select values are strings: project 7 becomes "7" and is converted back with
  // `Number`, while an empty choice becomes null. `link_id` is kept as a string.
  return (
    <>
      <SelectField
        label="Calendar type"
        readOnly={saving}
        options={types}
        value={type}
        onChange={(next) => change({ calendar_type: next, link_id: null })}
      />
      {type === 'project' && (
        <SelectField
          label="Associated company project"
          readOnly={saving}
          required
          options={getLinkedRecordOptions('Choose a project', editableProjects, getLabel)}
          value={String(project_id ?? '')}
          onChange={(id) => change({ project_id: id ? Number(id) : null })}
        />
      )}
      {(type === 'goal' || type === 'plan') && (
        <SelectField
          label={`Associated personal ${type}`}
          readOnly={saving}
          required
          options={getLinkedRecordOptions(`Choose a ${type}`, linkableRecords)}
          help={calendar.workspace && linkableRecords.length === 0 && `Create a ${type} first.`}
          value={link_id ?? ''}
          onChange={(id) => change({ link_id: id || null })}
        />
      )}
    </>
  )
}

/**
 * The placeholder has an empty value, which is also what the fields pass while nothing is
 * selected, so it is shown until the user picks a record. Ids are converted to strings to match
 * the value of the field.
 */
const getLinkedRecordOptions = (
  placeholder: string,
  records: readonly Linkable[],
  getLabel = getLinkedRecordName,
) => [
  { value: '', label: placeholder },
  ...records.map((it) => ({ value: String(it.id), label: getLabel(it) })),
]

/**
 * Falls back from the label to the address and then to the provider, skipping empty strings as
 * well.
 */
function accountName({ label, email_address: address, provider }: CalendarConnection): string {
  const name = label || address || provider
  // Adds the address only next to a label. Without a label, `name` already is the address and
  // would be shown twice.
  return label && address ? `${name} · ${address}` : name
}
