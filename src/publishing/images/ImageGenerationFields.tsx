import { ActionError, Button, Section } from '../../kit/ui/index.ts'
import type { ImageRequest } from './generateSiteImage.ts'
import type { ImageGuidanceLoad } from './guidance.ts'
import { ImageOptionsEditor } from './ImageOptionsEditor.tsx'
import type { ImageOptions } from './options.ts'
import type { useImageGenerator } from './useImageGenerator.ts'
import { ARTICLE_WORDS, EDIT_WORDS } from './words.ts'

interface ImageGenerationFieldsProps {
  /** What the button sends, with the current options. */
  imageRequest: ImageRequest
  onOptionsChange: (options: ImageOptions) => void
  generator: ReturnType<typeof useImageGenerator>
  /** Whether an image was already generated, which would be replaced by the next one. */
  hasGeneratedImage: boolean
  guidanceLoad: ImageGuidanceLoad
  disabled: boolean
  /** Called with true while an inspiration image is being downloaded. */
  onBusyChange: (busy: boolean) => void
}

/** The instructions for a generated image, and the button that generates it. */
export function ImageGenerationFields({
  imageRequest,
  onOptionsChange,
  generator,
  hasGeneratedImage,
  guidanceLoad,
  disabled,
  onBusyChange,
}: ImageGenerationFieldsProps) {
  const isEdit = imageRequest.generationMode === 'edit'
  const generateLabel = hasGeneratedImage ? 'Regenerate image' : 'Generate image for review'
  return (
    <>
      <Section
        title="Image instructions, Brand Kit & inspiration"
        // Open the section if the user wants to edit an image, because this requires instructions.
        initiallyOpen={isEdit}
        mountOnOpen
      >
        <ImageOptionsEditor
          value={imageRequest.options}
          onChange={onOptionsChange}
          guidance={guidanceLoad.guidance}
          error={guidanceLoad.error}
          refreshing={guidanceLoad.loading}
          onRefresh={guidanceLoad.refresh}
          disabled={disabled || generator.busy}
          onBusyChange={onBusyChange}
          maxReferences={imageRequest.ownImage ? 2 : 3}
          referencesEnabled={!isEdit}
          texts={isEdit ? EDIT_WORDS : ARTICLE_WORDS}
        />
      </Section>
      <Button
        tone={hasGeneratedImage ? 'secondary' : 'primary'}
        icon="sparkles"
        disabled={disabled}
        busy={generator.busy}
        onClick={() => void generator.generate(imageRequest)}
      >
        {generator.busy ? 'Preparing image…' : generateLabel}
      </Button>
      <ActionError>{generator.error}</ActionError>
    </>
  )
}
