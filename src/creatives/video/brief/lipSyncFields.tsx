/*
 * Lets the user switch lip sync on and choose its quality. The checkbox writes to the draft
 * through setLipSync, and the quality field appears below it once production.lip_sync is on. For
 * an audio-driven video, LipSyncFields renders nothing.
 */
import { CheckboxField, SelectField, type SelectOption } from '../../../kit/ui/index.ts'
import { mergeProductionSettings } from '../editProject.ts'
import type { VideoProduction } from '../project.ts'
import { setLipSync } from '../projectSound.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { useIsBriefReadOnly } from './fields.tsx'
import { useIsAudioDriven } from './readinessHooks.ts'

export function LipSyncFields() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const isAudioDriven = useIsAudioDriven()
  // Missing options count as "not offered", so the checkbox stays locked until the service reports
  // lip sync as available.
  const isOffered = useVideo(({ options }) => options?.lip_sync_available === true)
  const isOn = useBrief(({ production }) => production.lip_sync)
  // The hooks above have to run before this return, because the mode can change between renders.
  if (isAudioDriven) return null
  // The checkbox is locked only if lip sync is both off and not offered. If it is on but no longer
  // offered, the user can still switch it off, after which it is locked.
  return (
    <>
      <CheckboxField
        label="Match a visible speaker’s lips to Quorvin’s voice"
        aria-label="Lip sync visible speakers"
        help={
          isOffered
            ? 'Optional. Only shots with one clearly visible speaker and a fitted spoken line are eligible. Voiceover and montage shots are left alone. The shot plan marks which scenes qualify. Stylized robot faces may not track reliably; review the output. If sync fails, the video stops and retains its source clips.'
            : 'This option becomes available when the lip-sync service is configured. Existing video creation still works.'
        }
        disabled={readOnly || (!isOn && !isOffered)}
        value={isOn}
        onChange={(next) => studio.changeDraft((project) => setLipSync(project, next))}
      />
      {isOn && (
        <LipSyncQualityField help="Prepare and approve full audio before rendering. Try a short sample first for stylized characters." />
      )}
    </>
  )
}

const TIERS: readonly SelectOption<VideoProduction['lip_sync_tier']>[] = [
  { value: 'basic', label: 'Basic' },
  { value: 'advanced', label: 'Advanced' },
]

/**
 * Doesn't check whether lip sync is on, so the caller decides when to show it.
 */
export function LipSyncQualityField({ help }: { help?: string }) {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const tier = useBrief(({ production }) => production.lip_sync_tier)
  return (
    <SelectField
      label="Lip-sync quality"
      help={help}
      disabled={readOnly}
      options={TIERS}
      value={tier}
      onChange={(lip_sync_tier) =>
        studio.changeDraft((project) => mergeProductionSettings(project, { lip_sync_tier }))
      }
    />
  )
}
