import { useEffect, useState } from 'react'
import { useActionRunner, useUnsavedWorkTracker } from '../../../../kit/data/index.ts'
import { Button, ActionError, Section, SelectField, TextField } from '../../../../kit/ui/index.ts'
import { blobToBase64 } from '../../../../lib/blobToBase64.ts'
import { object, textId, toTextOrEmpty } from '../../../../lib/read.ts'
import { FeaturedImageChooser, type FeaturedImageValue } from '../../../../publishing/index.ts'
import type { SiteConnection } from '../createSiteConnection.ts'
import {
  getHtmlFieldName,
  KINDS,
  getSectionName,
  canHaveImages,
  type ContentKind,
  type PageSection,
} from './content.ts'
import { getChangedDetailsAfterEdit, getCurrentDetails, type ContentDraft } from './contentDraft.ts'
import { replaceCoverImage } from './html.ts'

interface ContentImagesProps {
  siteId: number
  connection: SiteConnection
  kind: ContentKind
  draft: ContentDraft
  disabled: boolean
  /** Passes the current draft to `getChanges`, because the user may have edited it during an upload. */
  changeDraft: (getChanges: (latestDraft: ContentDraft) => Partial<ContentDraft>) => void
  changeDetail: (name: string, value: unknown) => void
  /** Reports whether an image is selected or being prepared, but not in the draft yet. */
  onWaitingChange: (isWaiting: boolean) => void
}

/** No image has been chosen, and none is being prepared. */
const NO_IMAGE: FeaturedImageValue = { ready: true }

const readCreatedImage = object({ record: object({ url_path: textId }) })

/** Uploads an image to the site and adds it to the draft. */
export function ContentImagesForm(props: ContentImagesProps) {
  const { kind, draft } = props
  const imageSections = kind === 'pages' ? draft.sections.filter(canHaveImages) : []
  return kind === 'pages' && imageSections.length === 0 ? null : (
    <AddContentImageForm {...props} imageSections={imageSections} />
  )
}

function AddContentImageForm(
  props: ContentImagesProps & { imageSections: readonly PageSection[] },
) {
  const { siteId, connection, kind, draft, imageSections, disabled } = props
  const { changeDraft, changeDetail, onWaitingChange } = props
  const [image, setImage] = useState(NO_IMAGE)
  const [isChooserBusy, setChooserBusy] = useState(false)
  const [targetKey, setTargetKey] = useState('')
  /**
   * Number of images added so far. Used as a key, which resets the image chooser after each image.
   */
  const [imagesAdded, setImagesAdded] = useState(0)
  const action = useActionRunner()
  /** Whether an image is still being prepared, or is ready but not in the draft yet. */
  const isImagePending = !image.ready || image.file !== undefined
  const unsaved = useUnsavedWorkTracker(isImagePending && image)
  useEffect(() => {
    onWaitingChange(isImagePending)
    return () => onWaitingChange(false)
  }, [isImagePending, onWaitingChange])

  const targetSection = imageSections.find(({ key }) => key === targetKey) ?? imageSections[0]
  const body = draft[getHtmlFieldName(kind)]
  const description = toTextOrEmpty(getCurrentDetails(draft)['image_alt'])
  const addImage = (file: File) =>
    action.run('add', async () => {
      const altText = description || draft.title
      const createdImage = await unsaved.trackSave(async () =>
        connection.changeContent(
          'media.create',
          { base64: await blobToBase64(file), title: file.name, alt_text: altText },
          readCreatedImage,
        ),
      )
      const imageUrl = createdImage.record.url_path
      changeDraft((latestDraft) =>
        targetSection
          ? addImageToPage(latestDraft, targetSection.key, imageUrl, altText)
          : addImageToArticleOrEvent(latestDraft, kind, imageUrl, altText),
      )
      setImagesAdded((count) => count + 1)
      setImage(NO_IMAGE)
    })
  return (
    <Section title="Images" icon="image" hidesTitleFromAssistant mountOnOpen>
      {imageSections.length > 1 && (
        <SelectField
          label="Add image to"
          options={imageSections.map((section) => ({
            value: section.key,
            label: `${draft.sections.indexOf(section) + 1}. ${getSectionName(section)}`,
          }))}
          value={targetSection?.key ?? ''}
          onChange={setTargetKey}
        />
      )}
      <TextField
        label="Image description"
        assistantFieldName="details.image_alt"
        value={description}
        onChange={(newDescription) => changeDetail('image_alt', newDescription)}
      />
      <FeaturedImageChooser
        key={imagesAdded}
        siteId={siteId}
        provider="qv-sites"
        purpose={KINDS[kind].purpose}
        context={`${draft.title}\n${body}`}
        disabled={disabled || action.busy}
        onChange={setImage}
        onBusyChange={setChooserBusy}
      />
      {image.ready && image.file && (
        <Button
          icon="add"
          busy={action.busy}
          disabled={disabled || isChooserBusy}
          onClick={() => image.file && void addImage(image.file)}
        >
          Add accepted image to draft
        </Button>
      )}
      <ActionError>{action.error}</ActionError>
    </Section>
  )
}

const addImageToPage = (
  { sections }: ContentDraft,
  sectionKey: string,
  url: string,
  alt: string,
): Partial<ContentDraft> => ({
  sections: sections.map((section) =>
    section.key === sectionKey ? addImageToSection(section, url, alt) : section,
  ),
})

function addImageToArticleOrEvent(
  draft: ContentDraft,
  kind: ContentKind,
  url: string,
  alt: string,
): Partial<ContentDraft> {
  const htmlField = getHtmlFieldName(kind)
  return {
    [htmlField]: replaceCoverImage(draft[htmlField], url, alt),
    changed_details: getChangedDetailsAfterEdit(draft, 'featured_image', url),
  }
}

/** Adds an image to a section. Where it is stored depends on the type of the section. */
function addImageToSection(section: PageSection, url: string, alt: string): PageSection {
  const { section_type: type, settings } = section
  if (type === 'gallery') {
    const images = Array.isArray(settings['images']) ? settings['images'] : []
    return { ...section, settings: { ...settings, images: [...images, { url, alt }] } }
  }
  if (type === 'hero' || type === 'text_image')
    return {
      ...section,
      settings: {
        ...settings,
        image_url: url,
        image_alt: alt,
        ...(type === 'hero' && { background_image: url, background_type: 'image_overlay' }),
      },
    }
  return { ...section, content_html: replaceCoverImage(section.content_html, url, alt) }
}
