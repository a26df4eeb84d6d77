/*
 * Lets the user pick one image from My Files or from the device and hands it to the parent, which
 * owns the selection. Both ways end in `selectImage`, so the same check applies to both. An image
 * that fails the check clears the selection and leads to an error message below the buttons.
 */
import { FilesImagePicker } from '../../files/index.ts'
import { useActionRunner, useObjectUrl } from '../../kit/data/index.ts'
import {
  FieldGroup,
  SelectFilesButton,
  HelpTrigger,
  IconButton,
  ActionError,
  Toolbar,
} from '../../kit/ui/index.ts'
import { IMAGE_TYPES, isUploadableImage } from './prepareUploadImage.ts'

interface ReferenceOrFinishedImageFieldProps {
  /**
   * Null if nothing is selected, which is also the case after an unsuitable image was picked.
   */
  image: File | null
  /** True if the image is only an example for the generated one and isn't published itself. */
  isReference: boolean
  disabled: boolean
  onChange: (image: File | null) => void
  onBusyChange: (busy: boolean) => void
}

const REFERENCE = 'Supplied reference image'

/** Lets the user select their own image from My Files or from the device. */
export function ReferenceOrFinishedImageField(props: ReferenceOrFinishedImageFieldProps) {
  const { image, isReference, disabled, onChange, onBusyChange } = props
  const action = useActionRunner()
  // `FeaturedImageChooser` shows the preview of a finished image.
  const previewUrl = useObjectUrl(isReference ? image : null)
  // The parent is told first and the error is thrown afterwards. If the error came first,
  // `onChange` would be skipped and the previous image would stay selected next to a message about
  // the new one. Throwing inside the action is what fills `action.error`.
  const selectImage = (file: File) =>
    void action.run('choose', () => {
      const isValid = isUploadableImage(file)
      onChange(isValid ? file : null)
      if (!isValid) throw new Error('Use a JPEG, PNG or WebP image up to 8 MB and 16 megapixels.')
    })
  // The preview and its remove button depend on `previewUrl`, so a finished image has neither
  // here.
  return (
    <FieldGroup label={isReference ? 'Reference image' : 'Finished image'}>
      {previewUrl && (
        <div className="qv-image-supplied qv-shape-container">
          <img src={previewUrl} alt={REFERENCE} />
          <IconButton
            icon="close"
            label="Remove image"
            disabled={disabled}
            onClick={() => onChange(null)}
          />
        </div>
      )}
      <Toolbar>
        <FilesImagePicker
          disabled={disabled}
          onBusyChange={onBusyChange}
          onSelected={selectImage}
        />
        <SelectFilesButton
          size="small"
          accept={IMAGE_TYPES}
          disabled={disabled}
          onFiles={([file]) => file && selectImage(file)}
        >
          Choose from this device
        </SelectFilesButton>
        <HelpTrigger variant="assistant-help" title="Choosing an image">
          <p>JPEG, PNG or WebP, up to 8 MB and 16 megapixels.</p>
          <p>For an edit, describe what to change and preserve. Review AI results before use.</p>
        </HelpTrigger>
      </Toolbar>
      <ActionError>{action.error}</ActionError>
    </FieldGroup>
  )
}
