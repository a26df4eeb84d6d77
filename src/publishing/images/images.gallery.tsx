import { useState } from 'react'
import type { GalleryEntry } from '../../kit/gallery/entries.ts'
import { FeaturedImageChooser, type FeaturedImageValue } from './FeaturedImageChooser.tsx'
import { ImageStyleSection } from './ImageStyleSection.tsx'
import { defaultImageOptions } from './options.ts'

export default {
  title: 'Images for publishing',
  examples: {
    'The image of a post': () => {
      const [value, setValue] = useState<FeaturedImageValue>({ ready: true })
      return (
        <>
          <FeaturedImageChooser
            siteId={1}
            purpose="post"
            context="Ice dams: how they begin and how to stop them"
            onChange={setValue}
          />
          <output aria-label="Would be saved">
            {value.ready ? (value.file?.name ?? 'no image') : 'not ready'}
          </output>
        </>
      )
    },
    'How the pictures of newsletters look': () => {
      const [options, setOptions] = useState(defaultImageOptions)
      return <ImageStyleSection value={options} onChange={setOptions} />
    },
  },
} satisfies GalleryEntry
