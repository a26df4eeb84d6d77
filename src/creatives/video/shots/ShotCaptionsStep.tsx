/*
 * Groups the shared caption, spoken line and voice fields into one optional section, telling them
 * to work on shotEdit and passing on the lock and whether the shot is audio-driven.
 */
import { HintText, Section } from '../../../kit/ui/index.ts'
import { CaptionField, NarrationAndCaptionStyleFields, SpokenLineField } from './CaptionFields.tsx'
import type { ShotStepProps } from './ShotEditor.tsx'
import { useShotEdit } from './useEdits.ts'

/** Lets the user change the caption, the spoken line and the voice of a shot. */
export function ShotCaptionsStep({ shotDetails, lockReason }: ShotStepProps) {
  const isRegenerated = useShotEdit(({ mode }) => mode === 'regenerate')
  const disabled = lockReason !== null
  const { isAudioDriven } = shotDetails
  // The number in the title depends on the mode: with new footage this is step 4, and with kept
  // footage it directly follows step 1. Adding or removing a step means updating these titles by
  // hand.
  return (
    <Section
      title={isRegenerated ? '4 · Captions and voice' : '2 · Edit captions and voice'}
      hint="Optional"
    >
      <CaptionField editor="shotEdit" label="On-screen caption" disabled={disabled} />
      <SpokenLineField
        editor="shotEdit"
        label="Spoken line"
        disabled={disabled}
        isAudioDriven={isAudioDriven}
      />
      <NarrationAndCaptionStyleFields
        editor="shotEdit"
        disabled={disabled}
        isAudioDriven={isAudioDriven}
      />
      <HintText>
        A blank on-screen caption adds no text. A spoken line creates audible narration; if it
        cannot be prepared or does not fit, the service stops before generating any footage. These
        layers do not rewrite text baked into footage.
      </HintText>
    </Section>
  )
}
