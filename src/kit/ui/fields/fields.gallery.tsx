import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { CheckboxField, ToggleRow } from './CheckboxField.tsx'
import { EditInPlace } from './EditInPlace.tsx'
import { FieldGrid } from './FieldGrid.tsx'
import { ListField } from './ListField.tsx'
import { SaveBar } from './SaveBar.tsx'
import { SecretField } from './SecretField.tsx'
import { SelectField } from './SelectField.tsx'
import { TextAreaField } from './TextAreaField.tsx'
import { TextField } from './TextField.tsx'
import { TimeZoneField } from './TimeZoneField.tsx'

const nothing = () => {}

export default {
  title: 'Fields',
  examples: {
    'A form that saves': () => {
      const [saved, setSaved] = useState('Milton Bakery')
      const [name, setName] = useState(saved)
      const [size, setSize] = useState('small')
      return (
        <form className="qv-gallery-form">
          <TextField
            label="Company"
            value={name}
            onChange={setName}
            required
            error={name ? null : 'A company needs a name.'}
          />
          <SelectField
            label="Size"
            value={size}
            onChange={setSize}
            options={[
              { value: 'small', label: 'Up to 10 people' },
              { value: 'large', label: 'More than 10 people' },
            ]}
          />
          <TextField
            label="Password"
            type="password"
            value="harbor"
            onChange={() => {}}
            help="At least 12 characters."
          />
          <TextAreaField
            label="Note"
            value="Gutters first, the roof in spring."
            onChange={() => {}}
          />
          <SaveBar
            dirty={name !== saved}
            onSave={() => setSaved(name)}
            onDiscard={() => setName(saved)}
          />
        </form>
      )
    },
    'Dates, lists, secrets': () => {
      const [due, setDue] = useState('2026-12-22')
      const [zone, setZone] = useState('America/Los_Angeles')
      const [tags, setTags] = useState(['roof', 'harbor street'])
      const [key, setKey] = useState('')
      return (
        <div className="qv-gallery-form">
          <TextField label="Due" type="date" value={due} onChange={setDue} />
          <TextField label="Starts at" type="time" value="08:30" onChange={() => {}} />
          <TimeZoneField value={zone} onChange={setZone} />
          <ListField label="Tags" help="With commas between them" value={tags} onChange={setTags} />
          <output aria-label="Tags as a list">{tags.join(' | ')}</output>
          <SecretField label="Access key" value={key} onChange={setKey} />
        </div>
      )
    },
    'Side by side': () => (
      <FieldGrid columns={2}>
        <TextField label="First name" value="Dana" onChange={nothing} />
        <TextField label="Last name" value="Whitfield" onChange={nothing} />
        <TextAreaField
          className="qv-field-wide"
          label="Note"
          value="Decides about the gutters."
          onChange={nothing}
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
            checked={weekly}
            onChange={setWeekly}
          />
          <ToggleRow
            label="Alerts on this phone"
            help="New messages and finished work."
            checked={alerts}
            onChange={setAlerts}
          />
          <ToggleRow label="Read answers aloud" checked onChange={() => {}} />
        </div>
      )
    },
    'Edit in place': () => {
      const [title, setTitle] = useState('Call Dana about the Harbor Street roof')
      return (
        <>
          <EditInPlace label="Task" value={title} onSave={setTitle} />
          <br />
          <EditInPlace
            label="Reference"
            value="HS-204"
            onSave={() => Promise.reject(new Error('This reference is taken.'))}
          />
        </>
      )
    },
  },
} satisfies GalleryEntry
