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

const EMPTY_FORM = { emphasis: '' }

/** Form that generates advertising texts from the campaign's brief. */
export function GenerateCampaignTextForm({
  campaignState,
  settings,
  onChange,
  assets,
}: CopyComposerProps) {
  const { campaign, toast, keptForms, saveInBackground } = campaignState
  const keptForm = keptForms.get('emphasis')
  const { copyType: type, copyCount: count } = settings
  const runWithAlert = useRunWithAlertAfterLeaving()
  const form = useForm(
    EMPTY_FORM,
    async ({ emphasis }) => {
      // Treat the form as visible until the request ends. Otherwise, leaving this view would ask
      // whether to discard the text, although it was already sent.
      const markHidden = keptForm.markShown()
      const generateTexts = () =>
        runWithAlert(campaign.name, () =>
          generateCampaignText(campaign.id, { type, count, emphasis }),
        )
      try {
        const { saved } = await saveInBackground(generateTexts, keptForm)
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
  const workName = `copy ${campaign.id}`
  // Generating texts continues in the background when the user leaves this view, so it may still be
  // running when they return.
  const isGenerating = useRunningWorkNames().includes(workName)
  return (
    <form
      className="qv-campaigns-box qv-shape-container"
      aria-label="Create campaign copy"
      onSubmit={(event) => {
        event.preventDefault()
        if (!isWorkRunning(workName)) void runAndTrackWork(workName, () => form.submit(event))
      }}
    >
      <h3>Create campaign copy</h3>
      <FieldGrid columns={2}>
        <SelectField
          label="What do you need?"
          assistantFieldName="textAssetType"
          value={type}
          onChange={(copyType) => onChange({ copyType })}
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
          value={count}
          onChange={(copyCount) => onChange({ copyCount })}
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
        {isGenerating ? 'Generating…' : `Generate ${count}`}
      </Button>
    </form>
  )
}
