import type { FormEvent } from 'react'
import {
  runAndTrackWork,
  isWorkRunning,
  useRunningWorkNames,
  useForm,
  useRunWithAlertAfterLeaving,
  type Loaded,
} from '../../../kit/data/index.ts'
import {
  Button,
  FieldGrid,
  NumberField,
  ActionError,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import type { CampaignState } from '../campaignState.ts'
import type { ComposerSettings } from './CampaignAssets.tsx'
import { COPY_TYPES, getAssetTypeLabel } from './assets.ts'
import { generateCampaignText } from './generateAssets.ts'

interface CopyComposerProps {
  campaignState: CampaignState
  settings: ComposerSettings
  onChange: (part: Partial<ComposerSettings>) => void
  assets: Pick<Loaded<unknown>, 'reload'>
}

/** Form that generates advertising texts from the campaign's brief. */
export function GenerateCampaignTextForm(props: CopyComposerProps) {
  const { settings, onChange } = props
  const { copyType, copyCount } = settings
  const { form, isGenerating, generateTexts } = useTextGeneration(props)
  return (
    <form
      className="qv-campaigns-box qv-shape-container"
      aria-label="Create campaign copy"
      onSubmit={generateTexts}
    >
      <h3>Create campaign copy</h3>
      <FieldGrid columns={2}>
        <SelectField
          label="What do you need?"
          assistantFieldName="textAssetType"
          value={copyType}
          onChange={(type) => onChange({ copyType: type })}
          options={COPY_TYPES}
        />
        <NumberField
          label="Number of options"
          assistantFieldName="textCount"
          placeholder="Count"
          min={1}
          max={20}
          required
          checksRangeOnBlur
          value={copyCount}
          onChange={(count) => onChange({ copyCount: count })}
        />
        <TextField
          className="qv-field-wide"
          label="Anything to emphasize? (optional)"
          placeholder="For example: focus on same-day service"
          {...form.field('emphasis')}
          assistantFieldName="textPrompt"
          readOnly={isGenerating}
        />
      </FieldGrid>
      <ActionError>{form.error}</ActionError>
      <Button type="submit" tone="primary" busy={isGenerating}>
        {isGenerating ? 'Generating…' : `Generate ${copyCount}`}
      </Button>
    </form>
  )
}

const EMPTY_FORM = { emphasis: '' }

/**
 * Generates texts in the background, because this can take minutes. The user can leave the form or
 * close the panel in the meantime.
 */
function useTextGeneration({ campaignState, settings, assets }: CopyComposerProps) {
  const { campaign, toast, keptForms, saveInBackground } = campaignState
  const { copyType: type, copyCount: count } = settings
  const keptForm = keptForms.getOrCreate('emphasis')
  const runWithAlertAfterLeaving = useRunWithAlertAfterLeaving()
  const form = useForm(
    EMPTY_FORM,
    async ({ emphasis }) => {
      // Treat the form as visible until the request ends. Otherwise, leaving this view would ask
      // whether to discard the text, although it was already sent.
      const markHidden = keptForm.markShown()
      // If this fails after the user has left the form, the alert names the campaign.
      const requestTexts = () =>
        runWithAlertAfterLeaving(campaign.name, () =>
          generateCampaignText(campaign.id, { type, count, emphasis }),
        )
      try {
        const { saved } = await saveInBackground(requestTexts, keptForm)
        toast(`Generated and verified ${saved} ${getAssetTypeLabel(type)} asset(s).`)
        await assets.reload()
        return EMPTY_FORM
      } catch (failure) {
        // If the response was lost, the service may have saved the texts anyway.
        if (isRequestOutcomeUnknown(failure)) void assets.reload()
        throw failure
      } finally {
        markHidden()
      }
    },
    { createsRecord: true, keptForm, canLeaveWhileSaving: true },
  )
  // `form.saving` is false after the user has left the form and returned, so look up by name whether
  // texts are still being generated.
  const workName = `copy ${campaign.id}`
  const isGenerating = useRunningWorkNames().includes(workName)
  return {
    form,
    isGenerating,
    generateTexts(event: FormEvent) {
      event.preventDefault()
      if (!isWorkRunning(workName)) void runAndTrackWork(workName, () => form.submit(event))
    },
  }
}
