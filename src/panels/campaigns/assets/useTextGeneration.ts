import type { FormEvent } from 'react'
import {
  isWorkRunning,
  runAndTrackWork,
  useForm,
  useRunningWorkNames,
  useRunWithAlertAfterLeaving,
  type Loaded,
} from '../../../kit/data/index.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import type { SectionContext } from '../sectionContext.ts'
import type { ComposerSettings } from './CampaignAssets.tsx'
import { getAssetTypeLabel } from './assets.ts'
import { generateCampaignText } from './generateAssets.ts'

export interface TextGenerationOptions {
  sectionContext: SectionContext
  settings: ComposerSettings
  assets: Pick<Loaded<unknown>, 'reload'>
}

const EMPTY_FORM = { emphasis: '' }

/** Generates texts. This can take minutes, so it continues if the user leaves the form. */
export function useTextGeneration({ sectionContext, settings, assets }: TextGenerationOptions) {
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
