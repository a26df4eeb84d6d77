import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { TextAreaField } from '../fields/TextAreaField.tsx'
import { DictatedField } from './DictatedField.tsx'
import { DictationButton } from './DictationButton.tsx'
import { appendDictation } from './useDictation.ts'

export default {
  title: 'Dictation',
  examples: {
    'A dictated field': () => {
      const [note, setNote] = useState('Gutters first.')
      return (
        <div className="qv-gallery-form">
          <DictatedField label="Note" value={note} onChange={setNote} maxLength={200} />
        </div>
      )
    },
    'Beside a field': () => {
      const [note, setNote] = useState('Gutters first.')
      return (
        <div className="qv-gallery-form">
          <TextAreaField label="Note" value={note} onChange={setNote} />
          <DictationButton onText={(said) => setNote((text) => appendDictation(text, said))} />
        </div>
      )
    },
  },
} satisfies GalleryEntry
