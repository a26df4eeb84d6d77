/*
 * Lets the user pick where an event's image comes from and shows the controls for that choice.
 * Settings such as mode, prompt and format are stored in the draft through the change callback,
 * while the image files are kept in the batch store under the event's ID or an image key.
 * Generated images appear as cards, one for each key that has a result, and each must be accepted
 * by the user. Chosen files pass through a shared chooser, which checks them if they serve as a
 * reference.
 */
import { useState } from 'react'
import { FilesImagePicker } from '../../../files/index.ts'
import { useActionRunner, useObjectUrl, useStore } from '../../../kit/data/index.ts'
import {
  Button,
  SelectFilesButton,
  HintText,
  ActionError,
  SelectField,
  TextAreaField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import { IMAGE_TYPES, ImageFormatSelect, isUploadableImage } from '../../../publishing/index.ts'
import { formatSiteDateTime } from '../times/times.ts'
import type { Batch } from './createEventBatchStore.ts'
import { getOccurrencesNeedingImages, shouldGenerateImages, type EventDraft } from './draft.ts'
import { getGeneratedImageKey, type EventImages, type GeneratedImage } from './eventImages.ts'

interface EventImageFieldsProps {
  draft: EventDraft
  isLocked: boolean
  /**
   * Holds the files and starts the generation. Files go here and not into the draft.
   */
  batch: Batch
  /**
   * Stores settings in the draft. It is handed the changed fields alone.
   */
  change: (changes: Partial<EventDraft>) => void
}

/**
 * The values are stored in the draft as its image mode. Which of them count as generating is
 * decided by a function of the draft module, not in this list.
 */
const MODES = [
  { value: 'none', label: 'No image' },
  { value: 'upload', label: 'Use an existing image as-is — reuse for all dates' },
  { value: 'existing', label: 'Reuse the original event image' },
  { value: 'generate_shared', label: 'Generate one image — reuse for all dates' },
  { value: 'generate_each', label: 'Generate a different image for each date' },
] as const

const ORIGINAL_IMAGE_ALT = 'Original event image'

/**
 * Any value other than "none" brings up the chooser for a reference image, and "edit" also changes
 * the hint and the label of the prompt.
 */
const REFERENCES = [
  { value: 'none', label: 'Create without a reference' },
  { value: 'inspiration', label: 'Use my image for inspiration' },
  { value: 'edit', label: 'Edit my supplied image' },
] as const

/** The event's image: an existing one, or one that is generated and reviewed first. */
export function EventImageFields({ draft, isLocked, batch, change }: EventImageFieldsProps) {
  // The media ID and the address both describe the event's original image. The ID decides whether
  // reusing it is offered, the address whether it can be displayed.
  const { uid, image_mode: mode, media_id: mediaId, image_url: imageUrl } = draft
  // Selects this event's file alone, so the component doesn't depend on the files of the other
  // events in the batch.
  const uploadedImage = useStore(batch, (state) => state.uploadedImages[uid])
  // Reusing the original image is offered only with a media ID above 0, so a draft with ID 0 has
  // four modes to choose from instead of five. The format applies to supplied and generated images
  // and is hidden for the other modes.
  return (
    <div className="qv-site-event-image">
      <SelectField
        label="Event image"
        options={MODES.filter(({ value }) => value !== 'existing' || mediaId > 0)}
        value={mode}
        disabled={isLocked}
        onChange={(image_mode) => change({ image_mode })}
      />
      {mode === 'existing' && imageUrl && (
        <img
          src={resolveAssetUrl(imageUrl)}
          alt={ORIGINAL_IMAGE_ALT}
          referrerPolicy="no-referrer"
        />
      )}
      {mode === 'upload' && (
        <>
          <ImageChooser
            label="Supplied image"
            file={uploadedImage}
            isLocked={isLocked}
            onChange={(file) => batch.setUploadedImage(uid, file)}
          />
          <HintText>
            A finished image from Quorvin Files or your device goes to WordPress without AI changes.
            WordPress may make resized copies for display.
          </HintText>
        </>
      )}
      {shouldGenerateImages(draft) && (
        <GeneratedImageFields draft={draft} isLocked={isLocked} batch={batch} change={change} />
      )}
      {(mode === 'upload' || shouldGenerateImages(draft)) && (
        <ImageFormatSelect
          value={draft.image_format}
          disabled={isLocked}
          onChange={(image_format) => change({ image_format })}
        />
      )}
    </div>
  )
}

/**
 * The controls for generating: an optional reference, the prompt and the results. It is mounted
 * only in the modes that generate, but the files are in the store, so leaving such a mode doesn't
 * discard them here.
 */
function GeneratedImageFields({ draft, isLocked, batch, change }: EventImageFieldsProps) {
  const { uid, reference_mode: mode } = draft
  // Takes the whole state, because the image keys below are computed from it and not just from one
  // entry.
  const images = useStore(batch)
  // The main button passes the event's ID alone, while the button on a card adds the key of its
  // image to have that one made again. The captions show the date if each occurrence has its own
  // image, and otherwise say that the image is shared.
  return (
    <>
      <SelectField
        label="Reference image use"
        options={REFERENCES}
        value={mode}
        disabled={isLocked}
        onChange={(reference_mode) => change({ reference_mode })}
      />
      {mode !== 'none' && (
        <>
          <ImageChooser
            label="Reference image"
            file={images.referenceImages[uid]?.file}
            isReferenceImage
            isLocked={isLocked}
            onChange={(file) => batch.setReferenceImage(uid, file)}
          />
          <HintText>
            {mode === 'edit'
              ? 'Describe the changes and what should stay the same. AI edits may alter details; review the result before use. Choose as-is above when the original must remain unchanged.'
              : 'Your image guides a new composition. Tell Quorvin which colors, style or elements to draw from.'}{' '}
            JPEG, PNG or WebP, up to 8 MB and 16 megapixels.
          </HintText>
        </>
      )}
      <TextAreaField
        label={mode === 'edit' ? 'Editing instructions (required)' : 'Describe the image'}
        placeholder="A warmly lit billiards venue with a microphone on stage. Use purple and amber lighting."
        maxLength={6000}
        help="Images are saved in My Files. Review them here before creating any events."
        value={draft.image_prompt}
        disabled={isLocked}
        onChange={(image_prompt) => change({ image_prompt })}
      />
      <div>
        <Button
          icon="sparkles"
          disabled={isLocked}
          onClick={() => void batch.generateEventImages(uid)}
        >
          Generate images for review
        </Button>
      </div>
      <div className="qv-site-event-made">
        {getOccurrenceImageKeys(images, draft).map(({ key, start }) => {
          // A key exists for each occurrence that needs an image, even before anything was
          // generated. Without a result under that key, no card is shown.
          const image = images.generatedImages[key]
          return (
            image && (
              <GeneratedImageCard
                key={key}
                image={image}
                title={draft.title}
                caption={
                  draft.image_mode === 'generate_each'
                    ? formatSiteDateTime(start, '', draft.all_day)
                    : 'Shared image for every occurrence'
                }
                isLocked={isLocked}
                onAccept={() => batch.acceptImage(key)}
                onRegenerate={() => void batch.generateEventImages(uid, key)}
              />
            )
          )
        })}
      </div>
    </>
  )
}

/**
 * Returns the image key and the start of each occurrence of the event that needs an image, or an
 * empty list if the event's dates are invalid.
 */
function getOccurrenceImageKeys(images: EventImages, draft: EventDraft) {
  // The dates are worked out anew on each render and may be incomplete while the user is typing.
  // Catching the exception keeps the controls on the screen.
  try {
    // The key depends on the state and the draft as well as on the occurrence, so it has to be
    // computed from the current values and shouldn't be remembered across edits.
    return getOccurrencesNeedingImages(draft).map((occurrence) => ({
      key: getGeneratedImageKey(images, draft, occurrence),
      start: occurrence.start,
    }))
  } catch {
    // The message about invalid dates is not repeated here, because the event's card shows it with
    // the list of dates.
    return []
  }
}

/**
 * The card knows neither the key nor the batch. The parent binds both into the two callbacks.
 */
interface GeneratedImageCardProps {
  image: GeneratedImage
  title: string
  caption: string
  isLocked: boolean
  onAccept: () => void
  onRegenerate: () => void
}

/**
 * Shows one result with the choice to use or regenerate it. An accepted image can't be accepted
 * again, but it can still be regenerated unless the card is locked.
 */
function GeneratedImageCard(props: GeneratedImageCardProps) {
  const { image, title, caption, isLocked, onAccept, onRegenerate } = props
  // The image is a file in memory, so it needs an object URL to be displayed. Each card has its
  // own hook call, which is why the card is a component and not markup inside the loop.
  const previewUrl = useObjectUrl(image.file)
  const imageDescription = `Generated image for ${title}`
  return (
    <figure>
      <img src={previewUrl} alt={imageDescription} />
      <figcaption>
        <strong>{caption}</strong>
        <HintText as="span">
          {image.isAccepted
            ? 'Selected for this event.'
            : 'Review this preview and choose Use this image before creating the event.'}
        </HintText>
      </figcaption>
      <div className="qv-site-event-buttons">
        <Button size="small" disabled={isLocked || image.isAccepted} onClick={onAccept}>
          {image.isAccepted ? 'Image selected' : 'Use this image'}
        </Button>
        <Button size="small" tone="quiet" disabled={isLocked} onClick={onRegenerate}>
          Regenerate image
        </Button>
      </div>
    </figure>
  )
}

interface ImageChooserProps {
  label: string
  /**
   * Owned by the parent. The chooser shows this file and reports changes, but keeps none itself.
   */
  file: File | undefined
  /** Whether new images are generated from this one. Only some types and sizes can be used then. */
  isReferenceImage?: boolean
  isLocked: boolean
  /**
   * Called with null when the file is removed and also when a chosen file is rejected.
   */
  onChange: (file: File | null) => void
}

/** Lets the user choose an image from My Files or the device. */
function ImageChooser(props: ImageChooserProps) {
  const { label, file, isReferenceImage = false, isLocked, onChange } = props
  // Used for its error display: an exception thrown while choosing becomes the message under the
  // buttons.
  const action = useActionRunner()
  // True while the picker for My Files reports that it is busy. It disables that picker, but not
  // the choice from the device.
  const [isFetching, setFetching] = useState(false)
  // There may be no file yet, and the preview is left out as long as there is no URL.
  const previewUrl = useObjectUrl(file)
  // Both sources end up here, so a file from My Files is held to the same rules as one from the
  // device.
  const selectValidFileOrClear = (chosen: File) =>
    void action.run('choose', () => {
      // Images that are used as they are skip this check. It is needed even for files from the
      // device, because the accept attribute of a file input only suggests types and doesn't
      // enforce them.
      const isValid = !isReferenceImage || isUploadableImage(chosen)
      // Clearing comes before the exception. Otherwise the previous reference would stay selected
      // next to an error about the new one, and the next generation could use an image the user
      // meant to replace.
      onChange(isValid ? chosen : null)
      if (!isValid)
        throw new Error('Use a JPEG, PNG or WebP reference up to 8 MB and 16 megapixels.')
    })
  // The device button uses the first file of the selection and ignores an empty one, so cancelling
  // leaves the current image alone. Removing an image bypasses the check and reports null
  // directly.
  return (
    <div className="qv-site-event-own" role="group" aria-label={label}>
      {previewUrl && <img src={previewUrl} alt={label} />}
      <Toolbar>
        <FilesImagePicker
          disabled={isLocked || isFetching}
          onBusyChange={setFetching}
          onSelected={selectValidFileOrClear}
        />
        <SelectFilesButton
          size="small"
          accept={isReferenceImage ? IMAGE_TYPES : 'image/*'}
          disabled={isLocked}
          onFiles={([chosen]) => chosen && selectValidFileOrClear(chosen)}
        >
          Choose from this device
        </SelectFilesButton>
        {file && (
          <Button size="small" tone="quiet" disabled={isLocked} onClick={() => onChange(null)}>
            Remove image
          </Button>
        )}
      </Toolbar>
      <ActionError>{action.error}</ActionError>
    </div>
  )
}
