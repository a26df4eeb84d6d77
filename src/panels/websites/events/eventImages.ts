import {
  buildImagePrompt,
  shouldGenerateImages,
  type EventDraft,
  type EventOccurrence,
} from './draft.ts'

export interface GeneratedImage {
  file: File
  /** Whether the user has reviewed the image and wants to use it. */
  isAccepted: boolean
}

/**
 * The images of all event drafts. The keys of each record are the `uid` of the draft, or begin with
 * it.
 */
export interface EventImages {
  /** Finished images that the user has chosen, by the draft's `uid`. */
  uploadedImages: Readonly<Record<string, File>>
  /** Images from which the user wants to generate new ones, by the draft's `uid`. */
  referenceImages: Readonly<Record<string, { file: File; version: string }>>
  /** Generated images, by the key that `getGeneratedImageKey` returns for them. */
  generatedImages: Readonly<Record<string, GeneratedImage>>
}

/**
 * Returns a key that depends on everything from which an image is generated. If any of it changes,
 * the key no longer matches the image that was already generated.
 */
export function getGeneratedImageKey(
  { referenceImages }: EventImages,
  draft: EventDraft,
  occurrence: EventOccurrence,
): string {
  const { uid, image_mode: mode, reference_mode: referenceMode } = draft
  const date = mode === 'generate_each' ? occurrence.start : 'shared'
  const referenceVersion =
    referenceMode === 'none' ? '' : (referenceImages[uid]?.version ?? 'missing')
  const prompt = buildImagePrompt(draft, occurrence)
  return [uid, date, referenceMode, referenceVersion, prompt].join(':')
}

/**
 * Returns the image to send with an event, or null if it has none. Throws an error for the user if
 * the image is missing or wasn't reviewed.
 */
export function getImageFile(
  images: EventImages,
  draft: EventDraft,
  occurrence: EventOccurrence,
): File | null {
  if (draft.image_mode === 'existing') {
    // The image is already on the site, so there is no file to send.
    if (draft.media_id) return null
    throw new Error(
      'This older image has no reusable WordPress media ID. Upload an image or generate a new one.',
    )
  }
  if (draft.image_mode === 'upload') {
    const file = images.uploadedImages[draft.uid]
    if (!file) throw new Error('Choose an image to upload, or select No image.')
    return file
  }
  if (!shouldGenerateImages(draft)) return null
  const image = images.generatedImages[getGeneratedImageKey(images, draft, occurrence)]
  if (!image)
    throw new Error('Generate and review all requested images before creating the events.')
  if (!image.isAccepted)
    throw new Error('Choose Use this image for each generated preview before creating the events.')
  return image.file
}

export function omitImagesOfDrafts(
  images: EventImages,
  draftIds: ReadonlySet<string>,
): EventImages {
  // The key of each image begins with the ID of its draft.
  const omitKeysOfDrafts = <Image>(record: Readonly<Record<string, Image>>) =>
    Object.fromEntries(
      Object.entries(record).filter(([key]) => !draftIds.has(key.split(':')[0] ?? '')),
    )
  return {
    uploadedImages: omitKeysOfDrafts(images.uploadedImages),
    referenceImages: omitKeysOfDrafts(images.referenceImages),
    generatedImages: omitKeysOfDrafts(images.generatedImages),
  }
}

/** Sets an entry of a record, or removes it if the value is null. */
export function setOrOmitKey<Value>(
  record: Readonly<Record<string, Value>>,
  key: string,
  value: Value | null,
): Record<string, Value> {
  if (value !== null) return { ...record, [key]: value }
  return Object.fromEntries(Object.entries(record).filter(([name]) => name !== key))
}
