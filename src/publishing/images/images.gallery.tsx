/*
 * Renders the image components with sample input and keeps each example's value in local React
 * state. The setter is passed as the change callback, so an edit flows back into what the example
 * shows. The website id and the sample pictures come from requests, while the brand kits are fixed
 * data.
 */
import { useState } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import type { GalleryEntry } from '../../kit/gallery/entries.ts'
import { createHttpClient } from '../../lib/http.ts'
import { parseNumericId, toObjectList, toTextOrEmpty } from '../../lib/read.ts'
import { FeaturedImageChooser, type FeaturedImageValue } from './FeaturedImageChooser.tsx'
import type { ImageGuidance } from './guidance.ts'
import { ImageOptionsEditor } from './ImageOptionsEditor.tsx'
import { ImageStyleSection } from './ImageStyleSection.tsx'
import { defaultImageOptions, readImageOptions, type ImageOptions } from './options.ts'
import { IMAGE_TYPES } from './prepareUploadImage.ts'
import { EVENT_WORDS } from './words.ts'

/**
 * The automatic kit is the first entry. Neither id is 17, so the website example starts with a
 * selected kit that this list doesn't contain.
 */
const GUIDANCE: ImageGuidance = {
  brands: [
    { id: 4, name: 'Brightwater brand' },
    { id: 5, name: 'Milton Bakery' },
  ],
  auto_brand_id: 4,
  blog_defaults: null,
  error: '',
}

const request = createHttpClient({ fallbackMessage: 'The sites could not be loaded.' })

/**
 * Returns the id of the first website. Without the local service it is 1, and images can't be
 * generated.
 */
const useFirstSiteId = () =>
  useLoad(['first site'], async () => {
    const { sites } = await request('/api/blog-manager/sites/list')
    return parseNumericId(toObjectList(sites)[0]?.['id'])
  }).data ?? 1

const useSampleImageIds = () =>
  useLoad(['pictures'], async () => {
    const { files } = await request('/api/files', { query: { mime_group: 'image' } })
    // Keeps pictures whose MIME type occurs in the comma-separated list, so "image/png" stays and
    // "image/gif" is dropped.
    const pictures = toObjectList(files).filter(({ mime }) =>
      IMAGE_TYPES.includes(toTextOrEmpty(mime)),
    )
    return pictures.slice(0, 2).map(({ id }) => id)
  }).data

export default {
  title: 'Images for publishing',
  examples: {
    'The image of a post': () => {
      const [value, setValue] = useState<FeaturedImageValue>({ ready: true })
      const [busy, setBusy] = useState(false)
      // The website id comes from a hook called inside this JSX, so no render may return before
      // this point.
      return (
        <>
          <FeaturedImageChooser
            siteId={useFirstSiteId()}
            purpose="post"
            context="Ice dams: how they begin and how to stop them"
            onChange={setValue}
            onBusyChange={setBusy}
          />
          <output aria-label="To save">
            {value.ready ? (value.file?.name ?? 'no image') : 'not ready'}
            {busy && ', busy'}
          </output>
        </>
      )
    },
    'The pictures of a website': () => {
      // Null means that nothing has been edited yet. Until then the options are rebuilt from the
      // loaded pictures on each render. As an initial state they would stay as they were on the
      // first render, before the request had finished.
      const [options, setOptions] = useState<ImageOptions | null>(null)
      const pictures = useSampleImageIds()
      return (
        <ImageOptionsEditor
          value={options ?? readImageOptions({ image_reference_ids: pictures, image_brand_id: 17 })}
          onChange={setOptions}
          guidance={GUIDANCE}
          onRefresh={() => {}}
          maxReferences={24}
        />
      )
    },
    'The pictures of events': () => {
      // React calls the passed function for the initial state only, not on later renders.
      const [options, setOptions] = useState(defaultImageOptions)
      return (
        <ImageOptionsEditor
          value={options}
          onChange={setOptions}
          guidance={GUIDANCE}
          onRefresh={() => {}}
          purpose="event"
          texts={EVENT_WORDS}
          maxInstructions={1000}
          maxReferences={24}
        />
      )
    },
    'The pictures of newsletters': () => {
      const [options, setOptions] = useState(defaultImageOptions)
      return <ImageStyleSection value={options} onChange={setOptions} />
    },
  },
} satisfies GalleryEntry
