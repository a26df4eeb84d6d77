/*
 * Shows a generated or chosen image from Files with an editable description and a button to apply
 * it. It keeps no state: the text, the busy flag and the error come from the caller, and edits and
 * the click go back through callbacks.
 */
import {
  ArtworkImage,
  expandAncestorsAndScroll,
  Button,
  ActionError,
  TextField,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'

interface ProposedImageProps {
  fileId: number
  /**
   * Must contain more than whitespace before the image can be used: "  " keeps the button
   * disabled.
   */
  alt: string
  onAltChange: (alt: string) => void
  disabled: boolean
  busy: boolean
  /**
   * Shown between the description and the button; null if there is nothing to report.
   */
  error: string | null
  onUse: () => void
}

/** A new image for review. The newsletter doesn't change until the user applies it. */
export const ProposedImage = (props: ProposedImageProps) => (
  <section
    ref={expandAncestorsAndScroll}
    className="qv-newsletters-proposed"
    aria-label="Image ready for review"
  >
    <h4>Image ready for review</h4>
    <ArtworkImage src={path`/api/files/${props.fileId}/preview`} alt="Proposed newsletter image" />
    <TextField
      label="Image description (alt text)"
      assistantFieldName="imageAlt"
      maxLength={300}
      value={props.alt}
      disabled={props.disabled}
      onChange={props.onAltChange}
    />
    <ActionError>{props.error}</ActionError>
    <div>
      <Button
        tone="primary"
        busy={props.busy}
        disabled={props.disabled || props.alt.trim() === ''}
        onClick={props.onUse}
      >
        Use this image in newsletter
      </Button>
    </div>
  </section>
)
