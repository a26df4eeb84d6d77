import {
  Button,
  ImageProgress,
  Notice,
  ActionError,
  SelectField,
  ServiceDownload,
  TextAreaField,
} from '../../../kit/ui/index.ts'
import type { SectionContext } from '../sectionContext.ts'
import { useImageDraftState } from './createImageDraft.ts'
import { IMAGE_SHAPES, type PhotoLimits } from './assets.ts'
import { ReferencePhotos } from './ReferencePhotos.tsx'

interface CampaignImageGeneratorProps {
  sectionContext: SectionContext
  limits: PhotoLimits | null
  reloadAssets: () => unknown
}

/**
 * Form that generates an image for a campaign, from a description and optional reference photos.
 */
export function CampaignImageGenerator({
  sectionContext,
  limits,
  reloadAssets,
}: CampaignImageGeneratorProps) {
  const { campaign, toast, imageDraft, trackSave } = sectionContext
  const { description, shape, isGenerating, error, imageUrl, photos, photoMessage } =
    useImageDraftState(imageDraft)
  const generateImage = () =>
    imageDraft.generate({
      trackSave,
      onGenerated() {
        toast(
          `Generated and verified an image for ${campaign.name}. It is in Campaign Assets and My Files.`,
        )
        void reloadAssets()
      },
      onFailed: reloadAssets,
    })
  return (
    <section className="qv-campaigns-box qv-shape-container" aria-label="Create an image">
      <h3>Create an image</h3>
      <TextAreaField
        label="Describe your image"
        assistantFieldName="imgPrompt"
        rows={3}
        maxLength={4000}
        disabled={isGenerating}
        placeholder="For example: use the product in photo 1 on a bright kitchen counter, with space for a headline."
        value={description}
        onChange={imageDraft.setDescription}
      />
      <ReferencePhotos
        photoSelection={imageDraft.photoSelection}
        photos={photos}
        message={photoMessage}
        limits={limits}
        disabled={isGenerating}
      />
      <SelectField
        label="Image shape"
        assistantFieldName="imgSize"
        disabled={isGenerating}
        value={shape}
        onChange={imageDraft.setShape}
        options={IMAGE_SHAPES}
      />
      <ActionError>{error}</ActionError>
      {imageUrl && (
        <Notice tone="success">
          <p>Your image is ready in Campaign Assets and My Files.</p>
          <ServiceDownload href={imageUrl}>Download image</ServiceDownload>
        </Notice>
      )}
      {isGenerating && <ImageProgress label="Creating your image…" />}
      <Button
        tone="primary"
        busy={isGenerating}
        disabled={!imageDraft.canGenerate()}
        onClick={() => void generateImage()}
      >
        {isGenerating ? 'Creating your image…' : 'Create image'}
      </Button>
    </section>
  )
}
