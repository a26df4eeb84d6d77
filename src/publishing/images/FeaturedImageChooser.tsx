import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useDebouncedValue } from '../../kit/data/index.ts'
import { ImageProgress, ActionError, SelectField } from '../../kit/ui/index.ts'
import { FeaturedImagePreview } from './FeaturedImagePreview.tsx'
import { useSiteImageAllowance } from './guidance.ts'
import { ImageFormatSelect } from './ImageFormatSelect.tsx'
import { ImageGenerationFields } from './ImageGenerationFields.tsx'
import { getReferenceImageFields } from './options.ts'
import type { SiteProvider } from './sites.ts'
import { ReferenceOrFinishedImageField } from './ReferenceOrFinishedImageField.tsx'
import { useFeaturedImage } from './useFeaturedImage.ts'
import { useImageDrafts, type ImageMode } from './useImageDrafts.ts'
import { useImageGenerator } from './useImageGenerator.ts'
import { useImageSettings } from './useImageSettings.ts'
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
  const drafts = useImageDrafts(props.image)
  const { mode, generationMode, draft, changeDraft } = drafts
  const guidanceLoad = useSiteImageAllowance(siteId, generationMode !== null, provider)
  const { format, setFormat, generalOptions, setGeneralOptions } = useImageSettings(
    guidanceLoad.guidance?.blog_defaults,
  )
  const generator = useImageGenerator((generatedImage) =>
    changeDraft({ generatedImage, isGeneratedImageAccepted: false }),
  )
  const featuredImage = useFeaturedImage(drafts, format)
  /** Whether an image that the user has selected in My Files is being downloaded. */
  const [isDownloading, setDownloading] = useState(false)

  const { file, isPreparing } = featuredImage
  useReportImage({ ready: mode === 'none' || file !== null, file }, props.onChange)
  useReportBusy(generator.busy || isDownloading || isPreparing, props.onBusyChange)

  const isDisabled = disabled || generator.busy || isDownloading
  return (
    <section className="qv-featured-image" aria-label={`${purpose} featured image`}>
      <SelectField
        label="Featured image"
        value={mode}
        options={MODES}
        disabled={isDisabled}
        onChange={(next) => {
          generator.clearError()
          drafts.setMode(next)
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
      <FeaturedImageProgress
        generationStep={generator.progress}
        isPreparing={isPreparing}
        provider={provider}
      />
      {featuredImage.preview && (
        <FeaturedImagePreview
          image={featuredImage.preview}
          isPrepared={file !== null}
          provider={provider}
          purpose={purpose}
          disabled={disabled || generator.busy || isPreparing}
          onAccept={generationMode && featuredImage.accept}
        />
      )}
      <ActionError>{featuredImage.error}</ActionError>
    </section>
  )
}

interface FeaturedImageProgressProps {
  /** The current step while an image is being generated. Otherwise empty. */
  generationStep: string
  isPreparing: boolean
  provider: SiteProvider
}

function FeaturedImageProgress(props: FeaturedImageProgressProps) {
  const { generationStep, isPreparing, provider } = props
  // Most images are prepared so quickly that a message would only flash.
  const wasPreparing = useDebouncedValue(isPreparing, 400)
  if (generationStep) return <ImageProgress label={generationStep} />
  if (!isPreparing || !wasPreparing) return null
  const siteName = provider === 'wordpress' ? 'WordPress' : 'your site'
  return <ImageProgress label={`Preparing your image for ${siteName}…`} />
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
