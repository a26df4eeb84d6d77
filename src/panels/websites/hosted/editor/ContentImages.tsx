import { useEffect, useState } from 'react'
import { useAction, useUnsaved } from '../../../../kit/data/index.ts'
import { Button, Refusal, Section, SelectField, TextField } from '../../../../kit/ui/index.ts'
import { blobToBase64 } from '../../../../lib/blobToBase64.ts'
import { record, textId, textOf } from '../../../../lib/read.ts'
import { FeaturedImageChooser, type FeaturedImageValue } from '../../../../publishing/index.ts'
import type { SiteConnection } from '../site.ts'
import {
  bodyField,
  changeDetail,
  detailsOf,
  KINDS,
  sectionName,
  takesImages,
  type ContentDraft,
  type ContentKind,
  type PageSection,
} from './content.ts'
import { withCover } from './html.ts'

interface ContentImagesProps {
  siteId: number
  connection: SiteConnection
  kind: ContentKind
  draft: ContentDraft
  /** Returns the current draft, which may have changed during an upload. */
  latest: () => ContentDraft
  disabled: boolean
  onChange: (part: Partial<ContentDraft>) => void
  /** Reports whether an image is selected or being prepared, but not in the draft yet. */
  onWaitingChange: (isWaiting: boolean) => void
}

const readMade = record({ record: record({ url_path: textId }) })

/** Uploads an image to the site and adds it to the draft. */
export function ContentImages(props: ContentImagesProps) {
  const { kind, draft } = props
  const places = kind === 'pages' ? draft.sections.filter(takesImages) : []
  return kind === 'pages' && places.length === 0 ? null : <Images {...props} places={places} />
}

function Images(props: ContentImagesProps & { places: readonly PageSection[] }) {
  const { siteId, connection, kind, draft, latest, places, disabled } = props
  const { onChange, onWaitingChange } = props
  const [image, setImage] = useState<FeaturedImageValue>({ ready: true })
  const [isBusy, setBusy] = useState(false)
  const [target, setTarget] = useState('')
  /** Used as a key, which resets the image chooser after each image. */
  const [imagesAdded, setImagesAdded] = useState(0)
  const action = useAction()
  const isWaiting = !image.ready || image.file !== undefined
  const unsaved = useUnsaved(isWaiting && image)
  useEffect(() => {
    onWaitingChange(isWaiting)
    return () => onWaitingChange(false)
  }, [isWaiting, onWaitingChange])

  const place = places.find(({ key }) => key === target) ?? places[0]
  const body = draft[bodyField(kind)]
  const description = textOf(detailsOf(draft)['image_alt'])
  const add = (file: File) =>
    action.run('add', async () => {
      const words = description || draft.title
      const made = await unsaved.save(async () =>
        connection.change(
          'media.create',
          { base64: await blobToBase64(file), title: file.name, alt_text: words },
          readMade,
        ),
      )
      const address = made.record.url_path
      const now = latest()
      if (place)
        onChange({
          sections: now.sections.map((section) =>
            section.key === place.key ? withImage(section, address, words) : section,
          ),
        })
      else
        onChange({
          [bodyField(kind)]: withCover(now[bodyField(kind)], address, words),
          options: changeDetail(now, 'featured_image', address),
        })
      setImagesAdded((count) => count + 1)
      setImage({ ready: true })
    })
  return (
    <Section title="Images" icon="image" named={false} mountOnOpen>
      {places.length > 1 && (
        <SelectField
          label="Add image to"
          options={places.map((section) => ({
            value: section.key,
            label: `${draft.sections.indexOf(section) + 1}. ${sectionName(section)}`,
          }))}
          value={place?.key ?? ''}
          onChange={setTarget}
        />
      )}
      <TextField
        label="Image description"
        field="details.image_alt"
        value={description}
        onChange={(words) => onChange({ options: changeDetail(draft, 'image_alt', words) })}
      />
      <FeaturedImageChooser
        key={imagesAdded}
        siteId={siteId}
        provider="qv-sites"
        purpose={KINDS[kind].purpose}
        context={`${draft.title}\n${body}`}
        disabled={disabled || action.busy}
        onChange={setImage}
        onBusyChange={setBusy}
      />
      {image.ready && image.file && (
        <Button
          icon="add"
          busy={action.busy}
          disabled={disabled || isBusy}
          onClick={() => image.file && void add(image.file)}
        >
          Add accepted image to draft
        </Button>
      )}
      <Refusal>{action.error}</Refusal>
    </Section>
  )
}

/** Adds an image to a section. Where it is stored depends on the type of the section. */
function withImage(section: PageSection, address: string, alt: string): PageSection {
  const { section_type: type, settings } = section
  if (type === 'gallery') {
    const images = Array.isArray(settings['images']) ? settings['images'] : []
    return { ...section, settings: { ...settings, images: [...images, { url: address, alt }] } }
  }
  if (type !== 'hero' && type !== 'text_image')
    return { ...section, content_html: withCover(section.content_html, address, alt) }
  return {
    ...section,
    settings: {
      ...settings,
      image_url: address,
      image_alt: alt,
      ...(type === 'hero' && { background_image: address, background_type: 'image_overlay' }),
    },
  }
}
