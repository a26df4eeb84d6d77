import { useState, type ComponentProps } from 'react'
import { RequestError } from '../../../lib/http.ts'
import { bindFields } from '../../data/bindFields.ts'
import { useForm } from '../../data/useForm.ts'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Button } from '../controls/Button.tsx'
import { InlineConfirmation } from '../controls/InlineConfirmation.tsx'
import { PanelFrame } from '../header/PanelFrame.tsx'
import { HintText } from '../lists/HintText.tsx'
import { Toolbar } from '../lists/Toolbar.tsx'
import { CheckboxGroupField } from './CheckboxGroupField.tsx'
import { CheckboxField, ToggleRow } from './CheckboxField.tsx'
import { SelectMenu } from './SelectMenu.tsx'
import { ColorField } from './ColorField.tsx'
import { EditFormDialog } from './EditFormDialog.tsx'
import { InlineEditableText } from './InlineEditableText.tsx'
import { FieldGrid } from './FieldGrid.tsx'
import { FormFooter } from './FormFooter.tsx'
import { CommaSeparatedField } from './CommaSeparatedField.tsx'
import { NumberField } from './NumberField.tsx'
import { RadioField } from './RadioField.tsx'
import { RangeField } from './RangeField.tsx'
import { RenameForm } from './RenameForm.tsx'
import { FormSaveBar } from './FormSaveBar.tsx'
import { SecretField } from './SecretField.tsx'
import { SegmentedControlField } from './SegmentedControlField.tsx'
import { SelectField } from './SelectField.tsx'
import { TextAreaField } from './TextAreaField.tsx'
import { TextField } from './TextField.tsx'
import { TimeZoneField } from './TimeZoneField.tsx'
import { BusinessHoursField } from './BusinessHoursField.tsx'

const doNothing = () => {}

const SIZES = [
  { value: 'small', label: 'Up to 10 people' },
  { value: 'large', label: 'More than 10 people' },
] as const

const COMPANY = {
  name: 'Milton Bakery',
  size: 'small' as (typeof SIZES)[number]['value'],
  towns: ['Harbor', 'Milton'],
  note: 'Gutters first, the roof in spring.',
  billed: true,
}

const NO_DIGITS = new RequestError('The company could not be saved.', 'http', 422, {
  errors: { name: ['A name has no digits.'] },
})

const PLANS = [
  { value: null, label: 'No plan' },
  { value: 7, label: 'A second van' },
]

const HOURS: ComponentProps<typeof BusinessHoursField>['value'] = {
  mon: { open: '07:30', close: '16:00', closed: false },
  sun: { closed: true },
}

const VEHICLES = [
  'None',
  { label: 'Vans', options: ['Small van', 'Large van'] },
  { label: 'Trailers', options: ['Ladder trailer'] },
]

const LATE = [
  { value: 'once', label: 'Remind me once', help: 'Then as planned again.' },
  { value: 'skip', label: 'Skip it' },
]

const WEEKDAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun']

const REMINDER = {
  message: 'Inspect the ladders',
  planId: null as number | null,
  weeks: 2,
  hours: null as number | null,
  time: '07:00',
  days: ['Mon'],
  late: 'once',
}

export default {
  title: 'Fields',
  examples: {
    'A form that saves': () => {
      const [company, setCompany] = useState(COMPANY)
      const form = useForm(company, (values) => {
        if (/\d/.test(values.name)) throw NO_DIGITS
        setCompany(values)
        return values
      })
      return (
        <form className="qv-gallery-form" onSubmit={form.submit}>
          <TextField label="Company" required {...form.field('name')} />
          <SelectField label="Size" options={SIZES} {...form.field('size')} />
          <CommaSeparatedField
            label="Towns"
            help="With commas between them"
            {...form.field('towns')}
          />
          <TextAreaField label="Note" maxLength={60} {...form.field('note')} />
          <CheckboxField label="Sends us its invoices" {...form.field('billed')} />
          <FormSaveBar form={form} />
        </form>
      )
    },
    'A form that fills a panel': () => {
      const [reminder, setReminder] = useState(REMINDER)
      const form = useForm(reminder, (values) => {
        setReminder(values)
        return values
      })
      return (
        <>
          <div className="qv-gallery-panel">
            <PanelFrame isOpen icon="clock" title="Edit reminder" onClose={doNothing}>
              <form onSubmit={form.submit}>
                <FieldGrid columns={2}>
                  <TextField label="Remind me to" required {...form.field('message')} />
                  <SelectField label="Plan" options={PLANS} {...form.field('planId')} />
                  <NumberField label="Every" required min={1} {...form.field('weeks')} />
                  <NumberField label="Hours" step={0.25} {...form.field('hours')} />
                  <TextField label="At" type="time" {...form.field('time')} />
                  <CheckboxGroupField
                    className="qv-field-wide"
                    label="Days"
                    options={WEEKDAYS}
                    {...form.field('days')}
                  />
                </FieldGrid>
                <RadioField label="If it is late" options={LATE} {...form.field('late')} />
                <FormFooter form={form} saveLabel="Save reminder" onCancel={form.discard}>
                  <Button tone="quiet">Delete</Button>
                </FormFooter>
              </form>
            </PanelFrame>
          </div>
          <output aria-label="Saved reminder">{JSON.stringify(reminder)}</output>
        </>
      )
    },
    'Dates, lists, secrets': () => {
      const [due, setDue] = useState('2026-12-22')
      const [start, setStart] = useState('')
      const [zone, setZone] = useState('America/Los_Angeles')
      const [tags, setTags] = useState(['roof', 'harbor street'])
      const [key, setKey] = useState('')
      const [type, setType] = useState('Auto')
      return (
        <div className="qv-gallery-form">
          <TextField label="Due" type="date" value={due} onChange={setDue} />
          <TextField label="Starts at" type="datetime-local" value={start} onChange={setStart} />
          <TimeZoneField value={zone} onChange={setZone} />
          <CommaSeparatedField
            label="Tags"
            help="With commas between them"
            value={tags}
            onChange={setTags}
          />
          <output aria-label="Tags as a list">{tags.join(' | ')}</output>
          <SecretField label="Access key" value={key} onChange={setKey} />
          <SegmentedControlField
            label="Type"
            options={['Auto', 'Single', 'Multi-step']}
            value={type}
            onChange={setType}
          />
        </div>
      )
    },
    'Groups, ranges, long lists': () => {
      const [vehicle, setVehicle] = useState('Large van')
      const [size, setSize] = useState(12)
      const [seconds, setSeconds] = useState(10)
      const [color, setColor] = useState('#2f6f4f')
      const [values, setValues] = useState(['care', 'plain words'])
      return (
        <div className="qv-gallery-form">
          <SelectField label="Vehicle" options={VEHICLES} value={vehicle} onChange={setVehicle} />
          <NumberField
            label="Text size"
            help="From 8 to 72"
            required
            checksRangeOnBlur
            min={8}
            max={72}
            value={size}
            onChange={setSize}
          />
          <NumberField
            label="Seconds"
            help="Counts when the field is left; 10 if it is empty"
            reportsOnBlur
            valueIfEmpty={10}
            min={1}
            max={60}
            value={seconds}
            onChange={setSeconds}
          />
          <output aria-label="Length">{seconds} s</output>
          <ColorField label="Line color" value={color} onChange={setColor} />
          <RangeField
            label="Opacity"
            help="How much of the picture can be seen"
            min={0}
            max={100}
            format={(value) => `${value}%`}
            value={size}
            onChange={setSize}
          />
          <CommaSeparatedField
            label="Values"
            help="Up to three"
            limit={3}
            rows={2}
            value={values}
            onChange={setValues}
          />
        </div>
      )
    },
    'Opening hours': () => {
      const [hours, setHours] = useState(HOURS)
      const change: ComponentProps<typeof BusinessHoursField>['onChange'] = (day, touched) =>
        setHours({ ...hours, [day]: { ...hours[day], ...touched } })
      return (
        <div className="qv-gallery-form">
          <BusinessHoursField value={hours} onChange={change} />
          <output aria-label="Saved hours">{JSON.stringify(hours)}</output>
          <BusinessHoursField value={hours} onChange={change} asSwitch />
        </div>
      )
    },
    'A record in a dialog': () => {
      const [isOpen, setOpen] = useState(false)
      const [company, setCompany] = useState(COMPANY)
      const closeCompanyForm = () => setOpen(false)
      const form = useForm(
        company,
        (values) => {
          if (/\d/.test(values.name)) throw NO_DIGITS
          setCompany(values)
          return values
        },
        { onSaved: closeCompanyForm },
      )
      if (!isOpen) return <Button onClick={() => setOpen(true)}>Edit {company.name}</Button>
      return (
        <EditFormDialog
          form={form}
          title="Edit company"
          closesBy="buttons"
          noValidate
          onClose={closeCompanyForm}
          actions={
            <InlineConfirmation
              question="Delete this company?"
              confirmLabel="Delete"
              onConfirm={closeCompanyForm}
              trigger={(button) => (
                <Button tone="quiet" {...button}>
                  Delete
                </Button>
              )}
            />
          }
        >
          <TextField label="Company" required {...form.field('name')} />
          <SelectField label="Size" options={SIZES} {...form.field('size')} />
        </EditFormDialog>
      )
    },
    'Side by side': () => (
      <FieldGrid columns={2}>
        <TextField label="First name" value="Dana" onChange={doNothing} />
        <TextField label="Last name" value="Whitfield" onChange={doNothing} />
        <TextAreaField
          className="qv-field-wide"
          label="Note"
          value="Decides about the gutters."
          onChange={doNothing}
        />
      </FieldGrid>
    ),
    Choices: () => {
      const [weekly, setWeekly] = useState(true)
      const [alerts, setAlerts] = useState(false)
      return (
        <div className="qv-gallery-form">
          <CheckboxField
            label="Send me the weekly summary"
            help="Every Monday at eight."
            value={weekly}
            onChange={setWeekly}
          />
          <ToggleRow
            label="Alerts on this phone"
            help="New messages and finished work."
            value={alerts}
            onChange={setAlerts}
          />
          <ToggleRow label="Read answers aloud" value onChange={() => {}} />
          <ToggleRow
            icon="sun"
            iconColor="yellow"
            label="Morning briefing"
            help="At seven."
            value={alerts}
            onChange={setAlerts}
          />
        </div>
      )
    },
    'Choices that are saved at once': () => {
      const [job, setJob] = useState({ vehicle: 'Large van', priority: 'Medium' })
      const field = bindFields(job, (part) => setJob({ ...job, ...part }))
      return (
        <div className="qv-gallery-form">
          <SelectMenu label="Vehicle for the job" options={VEHICLES} {...field('vehicle')} />
          <Toolbar>
            <SelectMenu
              label="Priority"
              hideLabel
              options={['High', 'Medium', 'Low']}
              {...field('priority')}
            />
            <SelectMenu
              label="Crew"
              hideLabel
              busy
              options={['Tom’s crew']}
              value="Tom’s crew"
              onChange={doNothing}
            />
            <HintText as="span">They hold at once.</HintText>
          </Toolbar>
        </div>
      )
    },
    'Edit in place': () => {
      const [title, setTitle] = useState('Call Dana about the Harbor Street roof')
      return (
        <>
          <InlineEditableText label="Task" value={title} onSave={setTitle} whenEmpty="stay" />
          <br />
          <InlineEditableText
            label="Reference"
            value="HS-204"
            onSave={() => Promise.reject(new Error('This reference is taken.'))}
          />
        </>
      )
    },
    'A new name for a record': () => {
      const [name, setName] = useState('Groceries')
      return (
        <RenameForm key={name} label="List name" name={name} onSave={setName} onClose={doNothing} />
      )
    },
  },
} satisfies GalleryEntry
