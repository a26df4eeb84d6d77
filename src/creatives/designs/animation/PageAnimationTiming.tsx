/*
 * Edits the current page's animation style and timing, along with the transition, which belongs to
 * the whole design. Most page settings go through `onChange`, where the parent merges the changed
 * part and displays errors. Removing the style and resetting objects bypass it and use
 * `changePage`, while the transition and copying to all pages replace the document through
 * `design.change`. Values come from `useAnimationScenes`, so the controls follow the page being
 * edited.
 */
import { Button, confirmAction, NumberField, SelectField, Toolbar } from '../../../kit/ui/index.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { useStudio } from '../../panel/useStudio.ts'
import { changePage } from '../session/objects.ts'
import {
  getPageAnimation,
  removeAnimationsOfUnlockedObjects,
  copyAnimationToAllPages,
} from './changes.ts'
import { PRESETS, type PageAnimationProps } from './PageStyles.tsx'
import { useAnimationScenes } from './useAnimationScenes.ts'
import '../controls.css'

/**
 * "Original animation" removes the page's own style, so that the design's default animation applies.
 * "No page animation" is a style of its own, which keeps all objects still except those with a custom
 * animation.
 */
const STYLES = [
  { value: 'original', label: 'Original animation' },
  { value: 'none', label: 'No page animation' },
  { value: 'subtle', label: PRESETS.subtle },
  { value: 'editorial', label: PRESETS.editorial },
  { value: 'energetic', label: PRESETS.energetic },
] as const

/**
 * The part of the scene in which the page style plays. A page that doesn't set it is shown as "On
 * entrance".
 */
const PHASES = [
  { value: 'in', label: 'On entrance' },
  { value: 'out', label: 'On exit' },
  { value: 'both', label: 'Entrance and exit' },
] as const

const TRANSITIONS = [
  { value: 'fade', label: 'Crossfade' },
  { value: 'slide', label: 'Slide' },
  { value: 'cut', label: 'Cut' },
] as const

/**
 * Settings for the speed of the page's animation, its duration and the transition to the next page.
 */
export function PageAnimationTiming({ onChange }: PageAnimationProps) {
  const { design } = useStudio()
  const { document, motion, page, pageIndex, pageDuration, readOnly } = useAnimationScenes()
  // Defaults for what the page leaves unset. A page with only a preset shows "On entrance", 0.6 s
  // and 0.12 s. They are only displayed: a control reports its own field, so changing the stagger
  // doesn't send the default duration along.
  const { phase = 'in', duration = 0.6, stagger = 0.12 } = getPageAnimation(page)
  // Declining the question leaves the page untouched. Locked objects keep their animation even
  // after it is confirmed.
  const confirmAndResetItemAnimations = () => {
    if (confirmAction('Reset unlocked item animations on this page to the page style?'))
      changePage(design, removeAnimationsOfUnlockedObjects)
  }
  // "Original animation" isn't a preset, so it is written as a null animation, which also drops
  // the page's phase, duration and stagger. The scene length is rounded to quarters of a second:
  // 2.6 × 4 = 10.4, rounded to 10, gives 2.5 s. A page without its own style has nothing to copy,
  // so "Apply style to all pages" is disabled for it.
  return (
    <CreativeTaskStep
      number={2}
      title="Timing & transitions"
      hint="Adjust speed, scene length, and how pages change"
    >
      <SelectField
        label="Page style"
        value={page.animation?.preset ?? 'original'}
        disabled={readOnly}
        onChange={(preset) =>
          preset === 'original'
            ? changePage(design, (now) => ({ ...now, animation: null }))
            : onChange({ preset })
        }
        options={STYLES}
      />
      <SelectField
        label="Play style"
        value={phase}
        disabled={readOnly}
        onChange={(next) => onChange({ phase: next })}
        options={PHASES}
      />
      <div className="qv-control-row">
        <NumberField
          label="Scene length (s)"
          min={1}
          max={10}
          step={0.25}
          valueIfEmpty={pageDuration}
          reportsOnBlur
          value={pageDuration}
          disabled={readOnly}
          onChange={(next) => onChange({ seconds: Math.round(next * 4) / 4 })}
        />
        <NumberField
          label="Motion duration (s)"
          min={0.1}
          max={3}
          step={0.1}
          valueIfEmpty={duration}
          checksRangeOnBlur
          value={duration}
          disabled={readOnly}
          onChange={(next) => onChange({ duration: next }, { undoStep: 'motion duration' })}
        />
        <NumberField
          label="Stagger (s)"
          min={0}
          max={1}
          step={0.05}
          valueIfEmpty={stagger}
          checksRangeOnBlur
          value={stagger}
          disabled={readOnly}
          onChange={(next) => onChange({ stagger: next }, { undoStep: 'stagger' })}
        />
      </div>
      <SelectField
        label="Scene transition"
        value={motion.transition}
        disabled={readOnly}
        onChange={(transition) => design.change({ ...document, motion: { ...motion, transition } })}
        options={TRANSITIONS}
      />
      <Toolbar>
        <Button
          size="small"
          disabled={readOnly || !page.animation}
          onClick={() => design.change(copyAnimationToAllPages(document, pageIndex))}
        >
          Apply style to all pages
        </Button>
        <Button size="small" disabled={readOnly} onClick={confirmAndResetItemAnimations}>
          Reset page item overrides
        </Button>
      </Toolbar>
    </CreativeTaskStep>
  )
}
