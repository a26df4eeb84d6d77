import { useState } from 'react'
import type { GalleryEntry } from '../../kit/gallery/entries.ts'
import { FilesImagePicker } from '../pieces.ts'

export default {
  title: 'Files for other tools',
  examples: {
    'An image from My Files': () => {
      const [chosen, setChosen] = useState('')
      return (
        <>
          <FilesImagePicker onSelected={({ name }) => setChosen(name)} />
          <output aria-label="Chosen image">{chosen}</output>
        </>
      )
    },
  },
} satisfies GalleryEntry
