/*
 * Shows the two time inputs as a gallery example, held in local state. The date and time field
 * starts filled, with its raw value echoed below it, while the daily run starts empty and so
 * displays 12:00 PM until the user chooses a time.
 */
import { useState } from 'react'
import type { GalleryEntry } from '../../../kit/gallery/entries.ts'
import { FieldGroup } from '../../../kit/ui/index.ts'
import { TimeOfDaySelect } from './TimeOfDaySelect.tsx'
import { UsDateTimeField } from './UsDateTimeField.tsx'

function TimeFieldsExample() {
  const [start, setStart] = useState('2026-03-05T18:00')
  const [run, setRun] = useState('')
  return (
    <>
      <UsDateTimeField label="Start" required value={start} onChange={setStart} />
      <output>{start || 'Nothing'}</output>
      <FieldGroup label="Daily run">
        <TimeOfDaySelect label="Daily run" value={run} onChange={setRun} />
      </FieldGroup>
    </>
  )
}

export default {
  title: 'Dates and times of websites',
  examples: { 'Start of an event, daily run': () => <TimeFieldsExample /> },
} satisfies GalleryEntry
