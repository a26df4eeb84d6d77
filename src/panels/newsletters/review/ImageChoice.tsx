import { ArtworkImage, FieldGroup } from '../../../kit/ui/index.ts'
import type { EmailImage } from './review.ts'

interface ImageChoiceProps {
  images: readonly EmailImage[]
  /** Id of the selected image in the newsletter. Empty while a new image is being added. */
  selectedId: string | number
  disabled: boolean
  onChoose: (image?: EmailImage) => void
}

/** Lets the user select an image of the email, or add a new one. */
export const ImageChoice = ({ images, selectedId, disabled, onChoose }: ImageChoiceProps) => (
  <FieldGroup label="Select an image to recreate or edit" className="qv-newsletters-pictures">
    {images.map((image, index) => (
      <button
        key={image.id}
        type="button"
        className="qv-shape-button"
        aria-pressed={image.id === selectedId}
        aria-disabled={disabled || undefined}
        title={image.alt}
        onClick={() => {
          if (!disabled) onChoose(image)
        }}
      >
        <ArtworkImage src={image.url} alt="" loading="lazy" />
        Image {index + 1}
      </button>
    ))}
    <button
      type="button"
      className="qv-shape-button"
      aria-pressed={selectedId === ''}
      aria-disabled={disabled || undefined}
      onClick={() => {
        if (!disabled) onChoose()
      }}
    >
      Add an image
    </button>
  </FieldGroup>
)
