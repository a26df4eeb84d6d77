import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { CheckboxField, ToggleRow } from './CheckboxField.tsx'
import { EditInPlace } from './EditInPlace.tsx'
import { SaveBar } from './SaveBar.tsx'
import { SelectField } from './SelectField.tsx'
import { TextAreaField } from './TextAreaField.tsx'
import { TextField } from './TextField.tsx'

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
