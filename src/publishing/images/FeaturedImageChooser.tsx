import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useDebouncedValue } from '../../kit/data/index.ts'
import { ImageProgress, ActionError, SelectField } from '../../kit/ui/index.ts'
import { FeaturedImagePreview } from './FeaturedImagePreview.tsx'
import { useSiteImageAllowance } from './guidance.ts'
import { ImageFormatSelect } from './ImageFormatSelect.tsx'
import { ImageGenerationFields } from './ImageGenerationFields.tsx'
import {
  defaultImageOptions,
  getReferenceImageFields,
  type ImageFormat,
  type ImageOptions,
} from './options.ts'
import type { SiteProvider } from './sites.ts'
import { ReferenceOrFinishedImageField } from './ReferenceOrFinishedImageField.tsx'
import { useConvertedUploadImage } from './useConvertedUploadImage.ts'
import { useImageDrafts, type ImageDraft, type ImageMode } from './useImageDrafts.ts'
import { useImageGenerator } from './useImageGenerator.ts'
import './images.css'

/**
 * The image that the user has chosen for a page, post or event. The content can only be saved while
 * `ready` is true. If there is no `file`, it is saved without an image.
 */
export interface FeaturedImageValue {
  ready: boolean
  file?: File
}

interface FeaturedImageChooserProps {
  siteId: number | string
  provider?: SiteProvider
  purpose: 'page' | 'post' | 'event'
  /** Text that the image should match: the title, and below it the content or notes. */
  context: string
  /** The previously selected image, if the form is opened again. */
  image?: File | undefined
  /**
   * Called when the value changes. Until the first call, the value is `{ ready: true }`, which
   * means no image.
   */
  onChange: (value: FeaturedImageValue) => void
  disabled?: boolean
  /** Called with true while an image is being generated, prepared or downloaded. */
  onBusyChange?: (busy: boolean) => void
}

const MODES: readonly { value: ImageMode; label: string }[] = [
  { value: 'none', label: 'No image' },
  { value: 'upload', label: 'Use an existing image as-is' },
  { value: 'generate', label: 'Generate a new image' },
  { value: 'inspiration', label: 'Use my image for inspiration' },
  { value: 'edit', label: 'Edit my supplied image' },
]

/**
 * Lets the user select an existing image for a page, post or event, or generate one and accept it.
 * Nothing is sent to the website until the content is saved.
 */
export function FeaturedImageChooser(props: FeaturedImageChooserProps) {
  const { siteId, provider = 'wordpress', purpose, context, disabled = false } = props
  const { mode, setMode, draft, changeDraft } = useImageDrafts(props.image)
  /** Null if no image is generated in this mode. */
  const generationMode = mode === 'none' || mode === 'upload' ? null : mode
  const guidanceLoad = useSiteImageAllowance(siteId, generationMode !== null, provider)
  const { format, setFormat, generalOptions, setGeneralOptions } = useImageSettings(
    guidanceLoad.guidance?.blog_defaults,
  )
  const generator = useImageGenerator((generatedImage) =>
    changeDraft({ generatedImage, isGeneratedImageAccepted: false }),
  )
  const { originalImage, preparation } = useFeaturedImage(draft, generationMode !== null, format)
  const acceptGeneratedImage = () => {
    changeDraft({ isGeneratedImageAccepted: true })
    if (preparation.error) preparation.retry()
  }
  /** Whether an image that the user has selected in My Files is being downloaded. */
  const [isDownloading, setDownloading] = useState(false)

  useReportImage(
    { ready: mode === 'none' || preparation.file !== null, file: preparation.file },
    props.onChange,
  )
  useReportBusy(generator.busy || isDownloading || preparation.isPreparing, props.onBusyChange)

  const isDisabled = disabled || generator.busy || isDownloading
  const isPreparationSlow = useIsSlow(preparation.isPreparing)
  const progressLabel =
    generator.progress ||
    (isPreparationSlow &&
      `Preparing your image for ${provider === 'wordpress' ? 'WordPress' : 'your site'}…`)
  return (
    <section className="qv-featured-image" aria-label={`${purpose} featured image`}>
      <SelectField
        label="Featured image"
        value={mode}
        options={MODES}
        disabled={isDisabled}
        onChange={(next) => {
          generator.clearError()
          setMode(next)
        }}
      />
      {mode !== 'none' && mode !== 'generate' && (
        <ReferenceOrFinishedImageField
          key={mode}
          image={draft.suppliedImage}
          isReference={generationMode !== null}
          disabled={isDisabled}
          onChange={(supplied) => changeDraft({ suppliedImage: supplied })}
          onBusyChange={setDownloading}
        />
      )}
      {generationMode && (
        <ImageGenerationFields
          imageRequest={{
            siteId,
            provider,
            purpose,
            context,
            // Each mode has its own inspiration images.
            options: { ...generalOptions, ...draft.references },
            generationMode,
            ownImage: draft.suppliedImage,
          }}
          onOptionsChange={(options) => {
            setGeneralOptions(options)
            changeDraft({ references: getReferenceImageFields(options) })
          }}
          generator={generator}
          hasGeneratedImage={draft.generatedImage !== null}
          guidanceLoad={guidanceLoad}
          disabled={disabled || isDownloading}
          onBusyChange={setDownloading}
        />
      )}
      {mode !== 'none' && (
        <ImageFormatSelect
          value={format}
          provider={provider}
          disabled={isDisabled}
          onChange={setFormat}
        />
      )}
      {progressLabel && <ImageProgress label={progressLabel} />}
      {originalImage && (
        <FeaturedImagePreview
          image={preparation.file ?? originalImage}
          isPrepared={preparation.file !== null}
          provider={provider}
          purpose={purpose}
          disabled={disabled || generator.busy || preparation.isPreparing}
          onAccept={generationMode && acceptGeneratedImage}
        />
      )}
      <ActionError>{preparation.error}</ActionError>
    </section>
  )
}

/** Returns the image for the content, and the state of its conversion to the selected format. */
function useFeaturedImage(draft: ImageDraft, isGenerated: boolean, format: ImageFormat) {
  const originalImage = isGenerated ? draft.generatedImage : draft.suppliedImage
  // Only prepare a generated image for the website once the user has accepted it.
  const isAccepted = !isGenerated || draft.isGeneratedImageAccepted
  const preparation = useConvertedUploadImage(isAccepted ? originalImage : null, format)
  return { originalImage, preparation }
}

/** Returns whether the work takes so long, at least 0.4 seconds, that its progress is displayed. */
function useIsSlow(isRunning: boolean): boolean {
  const wasRunning = useDebouncedValue(isRunning, 400)
  return wasRunning && isRunning
}

/**
 * Returns the format and options for images. The website's defaults apply until the user changes
 * them.
 */
function useImageSettings(siteDefaults: ImageOptions | null | undefined) {
  const [chosenFormat, setFormat] = useState<ImageFormat | null>(null)
  const [chosenOptions, setGeneralOptions] = useState<ImageOptions | null>(null)
  const defaults = useFirstNonEmptyValue(siteDefaults)
  return {
    format: chosenFormat ?? defaults?.image_format ?? 'jpeg',
    setFormat,
    generalOptions: chosenOptions ?? defaults ?? defaultImageOptions(),
    setGeneralOptions,
  }
}

/**
 * Returns the first value that isn't null. Later values are ignored, so that they don't change what
 * the user is editing.
 */
function useFirstNonEmptyValue<Value>(value: Value | null | undefined): Value | null {
  const [first, setFirst] = useState<Value | null>(null)
  if (first === null && value) setFirst(value)
  return first
}

function useReportImage(
  { ready, file }: { ready: boolean; file: File | null },
  onChange: (value: FeaturedImageValue) => void,
) {
  const lastReported = useRef<FeaturedImageValue>({ ready: true })
  const report = useEffectEvent(onChange)
  useEffect(() => {
    if (lastReported.current.ready === ready && (lastReported.current.file ?? null) === file) return
    lastReported.current = file ? { ready, file } : { ready }
    report(lastReported.current)
  }, [ready, file])
}

function useReportBusy(busy: boolean, onChange: ((busy: boolean) => void) | undefined) {
  const report = useEffectEvent((now: boolean) => onChange?.(now))
  useEffect(() => {
    if (!busy) return
    report(true)
    return () => report(false)
  }, [busy])
}
