import { useObjectUrl } from '../../kit/data/index.ts'
import { Button } from '../../kit/ui/index.ts'
import type { SiteProvider } from './sites.ts'

interface FeaturedImagePreviewProps {
  /**
   * The copy of the image that will be sent to the website, or the selected image until the copy is
   * ready.
   */
  image: File
  isPrepared: boolean
  provider: SiteProvider
  purpose: string
  disabled: boolean
  /**
   * Accepts a generated image. Null for the user's own image, which doesn't have to be accepted.
   */
  onAccept: (() => void) | null
}

export function FeaturedImagePreview(props: FeaturedImagePreviewProps) {
  const { image, isPrepared, provider, purpose, disabled, onAccept } = props
  const isWordPress = provider === 'wordpress'
  const preparedText = `Image prepared for ${isWordPress ? 'WordPress' : 'your site'}`
  const attachedText = isWordPress
    ? `This image will be attached when you save the ${purpose}.`
    : 'Select Add accepted image to draft, then save your content.'
  return (
    <div className="qv-image-review">
      <img src={useObjectUrl(image)} alt={isPrepared ? preparedText : 'Selected featured image'} />
      {onAccept && (
        <div>
          <Button
            tone={isPrepared ? 'secondary' : 'primary'}
            icon={isPrepared ? 'check' : undefined}
            disabled={disabled || isPrepared}
            onClick={onAccept}
          >
            {isPrepared ? 'Image selected' : 'Use this image'}
          </Button>
          <p>
            {isPrepared
              ? attachedText
              : 'Review the preview, then use this image or regenerate it.'}
          </p>
        </div>
      )}
    </div>
  )
}
