/*
 * Shows dictation in two ways: built into a text area, and as a separate button whose caller adds
 * the transcript itself.
 */
import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { TextAreaField } from '../fields/TextAreaField.tsx'
import { TextAreaWithDictation } from './TextAreaWithDictation.tsx'
import { DictationButton } from './DictationButton.tsx'
import { appendTranscribedText } from './useDictation.ts'

export default {
  title: 'Dictation',
  examples: {
    'A dictated field': () => {
      // Dictated text goes on a new line here, and the result is cut to 200 characters.
      const [note, setNote] = useState('Gutters first.')
      return (
        <div className="qv-gallery-form">
          <TextAreaWithDictation label="Note" value={note} onChange={setNote} maxLength={200} />
        </div>
      )
    },
    'Beside a field': () => {
      // The updater function appends to the text as it is when the transcript arrives, including
      // anything typed meanwhile. A space separates the two.
      const [note, setNote] = useState('Gutters first.')
      return (
        <div className="qv-gallery-form">
          <TextAreaField label="Note" value={note} onChange={setNote} />
          <DictationButton
            onText={(transcript) => setNote((text) => appendTranscribedText(text, transcript))}
          />
        </div>
      )
    },
  },
} satisfies GalleryEntry
