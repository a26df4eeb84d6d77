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
import type { SectionContext } from '../sectionContext.ts'
import type { ComposerSettings } from './CampaignAssets.tsx'
import { COPY_TYPES, getAssetTypeLabel } from './assets.ts'
import { generateCampaignText } from './generateAssets.ts'

interface GenerateTextFormProps {
  sectionContext: SectionContext
  settings: ComposerSettings
  onChange: (part: Partial<ComposerSettings>) => void
  assets: Pick<Loaded<unknown>, 'reload'>
}

/** Form that generates advertising texts from the campaign's brief. */
export function GenerateCampaignTextForm(props: GenerateTextFormProps) {
  const { settings, onChange } = props
  const { copyType, copyCount } = settings
  const { form, isGenerating, submit } = useTextGeneration(props)
  return (
    <form
      className="qv-campaigns-box qv-shape-container"
      aria-label="Create campaign copy"
      onSubmit={submit}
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

/** Generates texts. This can take minutes, so it continues if the user leaves the form. */
function useTextGeneration({ sectionContext, settings, assets }: GenerateTextFormProps) {
  const { campaign, toast, keptForms, trackSave } = sectionContext
  const { copyType: type, copyCount: count } = settings
  const runWithAlertAfterLeaving = useRunWithAlertAfterLeaving()
  const keptForm = keptForms.getOrCreate('emphasis')

  /** If this fails after the user has left, an alert names the campaign, and the panel reopens. */
  const requestTexts = (emphasis: string) =>
    trackSave(
      () =>
        runWithAlertAfterLeaving(campaign.name, () =>
          generateCampaignText(campaign.id, { type, count, emphasis }),
        ),
      keptForm,
    )

  const form = useForm(
    EMPTY_FORM,
    async ({ emphasis }) => {
      // The panel asks about text in forms that aren't displayed. This text was sent, so don't ask
      // about it if the user leaves now.
      const stopMarkingAsShown = keptForm.markShown()
      try {
        const { saved } = await requestTexts(emphasis)
        toast(`Generated and verified ${saved} ${getAssetTypeLabel(type)} asset(s).`)
        await assets.reload()
        return EMPTY_FORM
      } catch (failure) {
        // If the response was lost, the service may have saved the texts anyway.
        if (isRequestOutcomeUnknown(failure)) void assets.reload()
        throw failure
      } finally {
        stopMarkingAsShown()
      }
    },
    { createsRecord: true, keptForm, canLeaveWhileSaving: true },
  )

  // Track the work by its name, because `form.saving` is false if the user has left the form and
  // returned.
  const workName = `copy ${campaign.id}`
  return {
    form,
    isGenerating: useRunningWorkNames().includes(workName),
    submit(event: FormEvent) {
      event.preventDefault()
      if (!isWorkRunning(workName)) void runAndTrackWork(workName, () => form.submit(event))
    },
  }
}
