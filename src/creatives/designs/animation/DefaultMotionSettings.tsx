/*
 * Edits the `motion` record that belongs to the whole design, in contrast to the settings of a
 * single page or object. The controls show values from `useAnimationScenes` and write a new
 * document through `design.change`, so they keep no state of their own. They are disabled when the
 * design is read-only.
 */
import { HintText, NumberField, SelectField } from '../../../kit/ui/index.ts'
import type { DesignMotion } from '../../document/records.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { useStudio } from '../../panel/useStudio.ts'
import { changeDefaultSceneSeconds } from './changes.ts'
import { useAnimationScenes } from './useAnimationScenes.ts'

/**
 * `as const` keeps each value as a literal type, so the select passes on values that fit
 * `text_effect` and not just any string.
 */
const TEXTS = [
  { value: 'rise', label: 'Rise & fade' },
  { value: 'fade', label: 'Fade' },
  { value: 'none', label: 'None' },
] as const

const PHOTOS = [
  { value: 'zoom', label: 'Gentle zoom' },
  { value: 'none', label: 'Still' },
] as const

/**
 * Controls for the default animation, which applies to pages without an animation style of their
 * own.
 */
export function DefaultMotionSettings() {
  const { design } = useStudio()
  const { document, motion, readOnly } = useAnimationScenes()
  // Copies the document and its `motion` and replaces only the given fields, so the transition and
  // the other effect survive. The scene length doesn't use this function: it goes through
  // `changeDefaultSceneSeconds`, which works on the whole document.
  const changeDefaultMotion = (part: Partial<DesignMotion>) =>
    design.change({ ...document, motion: { ...motion, ...part } })
  return (
    <CreativeTaskStep
      title="Original motion defaults"
      hint="Settings for pages still using the original animation"
    >
      <SelectField
        label="Original text entrance"
        value={motion.text_effect}
        disabled={readOnly}
        onChange={(text_effect) => changeDefaultMotion({ text_effect })}
        options={TEXTS}
      />
      <SelectField
        label="Original photo motion"
        value={motion.photo_effect}
        disabled={readOnly}
        onChange={(photo_effect) => changeDefaultMotion({ photo_effect })}
        options={PHOTOS}
      />
      <NumberField
        label="Default scene length"
        min={1}
        max={10}
        valueIfEmpty={motion.scene_seconds}
        reportsOnBlur
        value={motion.scene_seconds}
        disabled={readOnly}
        onChange={(seconds) => design.change(changeDefaultSceneSeconds(document, seconds))}
      />
      <HintText>Used by pages and items that still follow the original animation.</HintText>
    </CreativeTaskStep>
  )
}
