/*
 * Lets the user replace or add an image in a newsletter draft and shows the resulting email. An
 * image selected in the preview or in the list starts a new `imageChange`, which the form then
 * fills in. Generating, choosing or uploading sets its `fileId`, and only then does the proposed
 * image appear for confirmation. Applying it sends the change, clears `imageChange` and reloads
 * the draft. One action runner is shared by these steps, so the controls are disabled while one of
 * them is running.
 */
import { useState, type Dispatch, type SetStateAction } from 'react'
import { emitResourceChanged, usePanelAdapter } from '../../../kit/context/index.ts'
import {
  useActionRunner,
  useStableCallback,
  useUnsavedWorkTracker,
} from '../../../kit/data/index.ts'
import {
  Button,
  HelpTrigger,
  HintText,
  Section,
  useIsPhone,
  useToast,
} from '../../../kit/ui/index.ts'
import { ProgramStatusBadge } from '../../../publishing/index.ts'
import { EmailPreview } from './EmailPreview.tsx'
import { ImageChoice } from './ImageChoice.tsx'
import { NewsletterImageForm } from './NewsletterImageForm.tsx'
import { ProposedImage } from './ProposedImage.tsx'
import {
  applyImageToNewsletter,
  generateNewsletterImage,
  hasImageChange,
  getEmptyImageChange,
  type Draft,
  type EmailImage,
  type ImageChange,
} from './review.ts'
import { SaveNewsletterAsTemplateForm } from './SaveNewsletterAsTemplateForm.tsx'
import type { ImageSettings } from './useNewsletterReviewState.ts'

interface DraftReviewProps {
  draft: Draft
  canWork: boolean
  /**
   * Held by the caller, unlike `imageChange`, so the placement and the generator options are kept
   * when another image is selected or a change has been applied.
   */
  imageSettings: ImageSettings
  onImageSettingsChange: Dispatch<SetStateAction<ImageSettings>>
  reload: () => Promise<boolean>
}

/** Shows a newsletter draft as an email, next to the controls for changing its images. */
export function NewsletterDraftReview({
  draft,
  canWork,
  imageSettings,
  onImageSettingsChange,
  reload,
}: DraftReviewProps) {
  const isPhone = useIsPhone()
  const [isNarrow, setNarrow] = useState(false)
  const [imageChange, setImageChange] = useState(() => getEmptyImageChange())
  /** Each increase expands the "Images & style" section. */
  const [openSignal, setOpenSignal] = useState(0)
  const action = useActionRunner()
  const toast = useToast()
  // Without a change this passes `false`, so there is nothing to lose and selecting another image
  // needs no confirmation.
  const unsaved = useUnsavedWorkTracker(hasImageChange(imageChange) && imageChange)
  usePanelAdapter({
    selected: { image_block_id: imageChange.blockId || undefined },
    loading: action.busy,
  })

  const canChangeImages = canWork && draft.status === 'review'
  // Merges into the latest state instead of the one from this render. Otherwise, a slow request
  // that finally sets `fileId` would overwrite fields that were changed in the meantime.
  const updateImageChange = (fields: Partial<ImageChange>) =>
    setImageChange((current) => ({ ...current, ...fields }))
  /** Selects the image to replace, or none to add a new one. */
  const selectImage = (image?: EmailImage, onSelected = () => {}) => {
    // The buttons in the email preview stay clickable during an action, because `canChoose`
    // doesn't depend on `busy`. Without this check, a click could replace the change that is being
    // generated or applied.
    if (action.busy) return
    const isAlreadySelected = imageChange.blockId === (image?.id ?? '')
    // Selecting the same image again keeps the prompt and the proposed image, but still expands
    // the section if the click came from the preview.
    if (isAlreadySelected) return onSelected()
    unsaved.confirmDiscard(() => {
      action.clearError()
      setImageChange(getEmptyImageChange(image))
      onSelected()
    })
  }
  // `EmailPreview` is memoized. A new callback in each render would make it render again whenever
  // a field of the form changes.
  const selectImageAndExpandSection = useStableCallback((image: EmailImage) =>
    selectImage(image, () => setOpenSignal((current) => current + 1)),
  )

  const name = draft.subject || `Draft #${draft.id}`
  const generateImage = () =>
    action.run('generate', name, async () => {
      const { fileId, message } = await generateNewsletterImage(
        draft,
        imageChange,
        imageSettings.options,
      )
      updateImageChange({ fileId })
      // Remembers the style that was sent with this request, without surrounding spaces. The other
      // settings come from `now`, because they may have changed while the image was being
      // generated.
      onImageSettingsChange((now) => ({
        ...now,
        usedStyle: imageSettings.options.image_style.trim(),
      }))
      toast(message)
      emitResourceChanged(['files'])
    })
  const applyImageToDraft = () =>
    action.run('apply', async () => {
      const { message } = await unsaved.trackSave(() =>
        applyImageToNewsletter(draft, imageChange, imageSettings.placement),
      )
      // Clearing `fileId` removes the proposed image, and clearing `blockId` deselects the image
      // that was replaced.
      setImageChange(getEmptyImageChange())
      toast(message)
      // Awaited within the action, so the controls stay disabled until the reload has finished and
      // the next change can start from the new revision.
      await reload()
      emitResourceChanged(['newsletters'])
    })

  const disabled = !canChangeImages || action.busy
  return (
    <div className="qv-newsletters-beside" data-wide="">
      <div>
        <header className="qv-newsletters-email">
          <div>
            <strong>{name}</strong>
            <HintText as="span">
              {[draft.audience, `revision ${draft.revision}`].filter(Boolean).join(' · ')}{' '}
              <ProgramStatusBadge status={draft.status} />
            </HintText>
          </div>
          {!isPhone && (
            <Button size="small" tone="quiet" onClick={() => setNarrow(!isNarrow)}>
              {isNarrow ? 'Desktop preview' : 'Mobile preview'}
            </Button>
          )}
          <HelpTrigger variant="assistant-help" title="Preview and email delivery">
            Click an image to change it. Mailchimp fills the address and unsubscribe fields when
            sending. Email apps can display layouts differently; send a test before your first
            campaign.
          </HelpTrigger>
        </header>
        <EmailPreview
          draft={draft}
          isNarrow={isNarrow}
          canChoose={canChangeImages}
          onChoose={selectImageAndExpandSection}
        />
      </div>
      <Section title="Images & style" icon="image" initiallyOpen={!isPhone} openSignal={openSignal}>
        {draft.status !== 'review' && (
          <HintText>You can only change images while a newsletter is in review.</HintText>
        )}
        <ImageChoice
          images={draft.images}
          selectedId={imageChange.blockId}
          disabled={disabled}
          onChoose={(image) => selectImage(image)}
        />
        <NewsletterImageForm
          imageChange={imageChange}
          onChange={updateImageChange}
          settings={imageSettings}
          onSettingsChange={onImageSettingsChange}
          disabled={disabled}
          action={action}
          onGenerate={() => void generateImage()}
        />
        {imageChange.fileId !== null && (
          <ProposedImage
            key={imageChange.fileId}
            fileId={imageChange.fileId}
            alt={imageChange.alt}
            onAltChange={(alt) => updateImageChange({ alt })}
            disabled={disabled}
            busy={action.isBusy('apply')}
            error={action.getError('apply')}
            onUse={() => void applyImageToDraft()}
          />
        )}
        <SaveNewsletterAsTemplateForm
          draft={draft}
          disabled={disabled || imageChange.fileId !== null}
        />
      </Section>
    </div>
  )
}
