/*
 * Collects what is needed to get one image for a newsletter: the kind of image, its position, a
 * prompt and style options, or a file. The chosen values aren't stored here but reported through
 * `onChange` and `onSettingsChange`. Generating is left to the parent, while uploads run here on
 * the same action runner. All ways lead to a `fileId` in `imageChange`, and changing an input of
 * the generator sets it back to null, so that an outdated image can't be applied.
 */
import { useState } from 'react'
import { FileLibraryPicker, uploadToMyFiles, type FileRecord } from '../../../files/index.ts'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import type { Action } from '../../../kit/data/index.ts'
import {
  Button,
  SelectFilesButton,
  HelpTrigger,
  Notice,
  ActionError,
  Section,
  SelectField,
  TextAreaField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { shortenText } from '../../../lib/text.ts'
import {
  EditorialProgress,
  ImageOptionsEditor,
  useNewsletterImageAllowance,
} from '../../../publishing/index.ts'
import type { ImageChange, Placement } from './review.ts'
import type { ImageSettings } from './useNewsletterReviewState.ts'

interface NewsletterImageFormProps {
  imageChange: ImageChange
  onChange: (part: Partial<ImageChange>) => void
  settings: ImageSettings
  onSettingsChange: (settings: ImageSettings) => void
  disabled: boolean
  /**
   * Shared with the parent. An upload started here therefore also blocks generating and applying,
   * and errors of `generate`, which the parent runs, can be displayed here.
   */
  action: Action
  onGenerate: () => void
}

/**
 * Used both for the file dialog and for the check before an upload, so that the two accept the
 * same types.
 */
const IMAGE_TYPES = ['image/jpeg', 'image/png', 'image/webp']
const MAX_ALT_LENGTH = 300

/**
 * Controls for generating or editing an image, selecting one from Files, or uploading one from the
 * device.
 */
export function NewsletterImageForm(props: NewsletterImageFormProps) {
  const { imageChange, onChange, settings, onSettingsChange, disabled, action, onGenerate } = props
  const [isPicking, setPicking] = useState(false)
  const allowance = useNewsletterImageAllowance()
  // True for `generate`, `inspiration` and `edit`. With `existing`, the file is used unchanged, so
  // the prompt, the style options and the generate button are hidden.
  const usesGenerator = imageChange.action !== 'existing'
  /** Call this after a change of the settings, because the generated image no longer matches them. */
  const discardGeneratedImage = () => onChange({ fileId: null })
  // For a new action or prompt. If file 7 was generated and the prompt is then edited, `fileId`
  // becomes null, the proposal disappears and the button says “Generate image” again.
  const changeAndDiscardImage = (fields: Partial<ImageChange>) =>
    onChange({ ...fields, fileId: null })

  const selectExistingImage = (file: FileRecord) => {
    setPicking(false)
    action.clearError()
    // Uses the first of these that isn't empty: the description, the title, then the file name.
    // The user can still edit the result next to the proposed image.
    const alt = shortenText(file.description, MAX_ALT_LENGTH) || file.title || file.name
    // Sets the action and the file in one call. `changeAndDiscardImage` isn't suitable here,
    // because it would set `fileId` to null again.
    onChange({ action: 'existing', fileId: file.id, alt })
  }
  const uploadAndSelectImage = (file: File) =>
    action.run('upload', file.name, async () => {
      // `accept` only filters what the file dialog offers, and users can often bypass it, so the
      // type is checked again. Errors thrown here are displayed below the toolbar.
      if (!IMAGE_TYPES.includes(file.type)) throw new Error('Choose a JPEG, PNG or WebP image.')
      const [stored] = await uploadToMyFiles([file])
      // `stored` is undefined if the upload returns an empty list. Without this check, reading its
      // id would fail with an unhelpful message.
      if (!stored) throw new Error('Upload did not finish. Check My Files.')
      // Removes only the last extension, so “garden.party.jpg” becomes “garden.party”. A name
      // without a dot stays as it is.
      const alt = file.name.replace(/\.[^.]*$/, '').slice(0, MAX_ALT_LENGTH)
      onChange({ action: 'existing', fileId: stored.id, alt })
      emitResourceChanged(['files'])
    })

  return (
    <>
      <div className="qv-newsletters-choice">
        <SelectField
          label="Image action"
          assistantFieldName="imageAction"
          value={imageChange.action}
          options={imageChange.blockId ? [...ACTIONS, EDIT] : ACTIONS}
          disabled={disabled}
          onChange={(next) => changeAndDiscardImage({ action: next })}
        />
        {!imageChange.blockId && (
          <SelectField
            label="Position"
            assistantFieldName="imagePlacement"
            value={settings.placement}
            options={PLACEMENTS}
            disabled={disabled}
            onChange={(placement: Placement) => onSettingsChange({ ...settings, placement })}
          />
        )}
      </div>
      {usesGenerator && (
        <>
          {allowance.error && <Notice tone="error">{allowance.error}</Notice>}
          <TextAreaField
            label={
              imageChange.action === 'edit' ? 'What should change?' : 'What should the image show?'
            }
            assistantFieldName="imagePrompt"
            rows={3}
            maxLength={8000}
            placeholder="Describe the subject. Style and Brand Kit are optional below."
            value={imageChange.prompt}
            disabled={disabled}
            onChange={(prompt) => changeAndDiscardImage({ prompt })}
          />
          <Section title="Brand Kit, style & inspiration" mountOnOpen>
            <ImageOptionsEditor
              value={settings.options}
              onChange={(options) => {
                // The options and the generated image are separate states, so both must be
                // updated. A new position, by contrast, keeps the image, because it only affects
                // where the image is inserted.
                onSettingsChange({ ...settings, options })
                discardGeneratedImage()
              }}
              guidance={allowance.guidance}
              refreshing={allowance.loading}
              onRefresh={allowance.refresh}
              disabled={disabled}
              maxReferences={24}
              referencesEnabled={imageChange.action !== 'edit'}
            />
          </Section>
        </>
      )}
      <Toolbar>
        {usesGenerator && (
          <Button
            tone={imageChange.fileId === null ? 'primary' : 'secondary'}
            icon="sparkles"
            busy={action.isBusy('generate')}
            disabled={disabled || imageChange.prompt.trim() === ''}
            onClick={onGenerate}
          >
            {imageChange.fileId === null ? 'Generate image' : 'Regenerate image'}
          </Button>
        )}
        <Button icon="image" disabled={disabled} onClick={() => setPicking(true)}>
          Choose from Quorvin Files
        </Button>
        <SelectFilesButton
          accept={IMAGE_TYPES.join(',')}
          busy={action.isBusy('upload')}
          disabled={disabled}
          onFiles={([file]) => file && void uploadAndSelectImage(file)}
        >
          Upload image
        </SelectFilesButton>
        <HelpTrigger variant="assistant-help" title="Image choices">
          Review a generated image here, then choose Use this image. Automatic schedules use the
          saved image settings without stopping for image approval.
        </HelpTrigger>
      </Toolbar>
      <ActionError>{action.getError('generate') ?? action.getError('upload')}</ActionError>
      <EditorialProgress
        isActive={action.busy}
        label={
          action.isBusy('generate')
            ? 'Generating your newsletter image…'
            : action.isBusy('upload')
              ? 'Uploading image…'
              : 'Saving the selected image…'
        }
      />
      <FileLibraryPicker
        isOpen={isPicking}
        title="Choose a newsletter image"
        imagesOnly
        initialView="grid"
        onSelect={selectExistingImage}
        onClose={() => setPicking(false)}
      />
    </>
  )
}

/**
 * `as const` keeps the values as literal types instead of `string`, so that a selected value fits
 * `ImageChange['action']`.
 */
const ACTIONS = [
  { value: 'generate', label: 'Generate a new image' },
  { value: 'existing', label: 'Use an existing image as-is' },
  { value: 'inspiration', label: 'Use reference images for inspiration' },
] as const
/**
 * Kept apart from `ACTIONS` because it needs an image to edit. It's only offered if `blockId` is
 * set, not while a new image is being added.
 */
const EDIT = { value: 'edit', label: 'Edit selected image' } as const

/**
 * Only offered for a new image, since a replacement takes the place of the selected one.
 */
const PLACEMENTS = [
  { value: 'top', label: 'Top of newsletter' },
  { value: 'bottom', label: 'Bottom of newsletter' },
] as const
