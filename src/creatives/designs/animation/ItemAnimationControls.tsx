/*
 * Edits how one object moves within its scene: whether it follows the page, stays still or has its
 * own effects, times and endpoints. The controls hold no state. They derive a complete animation
 * from the object, page and design, and report each edit through `onChange` for the parent to
 * store. `getEditableAnimation` is the base for this and for picking on the canvas, so both start
 * from the same values. Times are in seconds from the start of the scene, and endpoint positions
 * are offsets from the object's resting place.
 */
import { Button, HintText, NumberField, Section, SelectField } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { RANGES } from '../../document/limits.ts'
import type {
  DesignElement,
  DesignMotion,
  DesignPage,
  ItemAnimation,
  MotionPose,
} from '../../document/records.ts'
import {
  getDefaultCustomAnimation,
  MOTION_EFFECTS,
  resolveItemAnimation,
  REST_POSITION,
  type CustomAnimation,
} from '../../motion/poses.ts'
import { sceneSeconds } from '../../motion/scenes.ts'
import { ItemTimingSlider } from './ItemTimingSlider.tsx'
import type { ChangeOptions } from '../session/designState.ts'
import '../controls.css'
import './item-animation.css'

/** The start or the end of an object's movement. */
export type Endpoint = 'from' | 'to'

interface ItemAnimationControlsProps {
  object: DesignElement
  page: DesignPage
  motion: DesignMotion
  disabled: boolean
  /**
   * Receives the complete new animation, not just the changed part. Null removes the object's own
   * animation, so that it follows the page style again.
   */
  onChange: (animation: ItemAnimation | null, options?: ChangeOptions) => void
  /**
   * Lets the user set the start or end position of the object's movement on the canvas, instead of
   * typing numbers.
   */
  onPick?: (endpoint: Endpoint) => void
}

const MODES = [
  { value: 'inherit', label: 'Follow page style' },
  { value: 'still', label: 'Keep still' },
  { value: 'custom', label: 'Custom animation' },
] as const

const EASINGS = [
  { value: 'linear', label: 'Steady' },
  { value: 'ease-out', label: 'Gentle stop' },
  { value: 'ease-in-out', label: 'Gentle start & stop' },
] as const

/**
 * Returns the object's animation as a custom one, so that each value can be edited. Values that the
 * object doesn't set itself come from the page style or the defaults.
 */
export function getEditableAnimation(
  object: DesignElement,
  page: DesignPage,
  motion: DesignMotion,
): CustomAnimation {
  // `indexOf` compares by identity, so `object` must be the instance from `page.elements`; a copy
  // would give -1. In the result below, `mode` comes last because the object's own animation may
  // still say "inherit" or "still", which would otherwise replace "custom".
  const currentAnimation = resolveItemAnimation(object, page.elements.indexOf(object), page, motion)
  // Later values replace earlier ones: the defaults, the page style, then the object's own values.
  return {
    ...getDefaultCustomAnimation(sceneSeconds(page, motion)),
    ...(currentAnimation?.mode === 'custom' && currentAnimation),
    ...object.animation,
    mode: 'custom',
  }
}

/** Controls for the animation of one object within its scene. */
export function ItemAnimationControls(props: ItemAnimationControlsProps) {
  const { object, page, motion, disabled, onChange } = props
  // An object without an animation, or with a mode that isn't listed, counts as following the
  // page. Choosing "custom" passes on every current value as a starting point, while the other
  // modes pass on only the mode, without times, effects or endpoints.
  const mode = MODES.find(({ value }) => value === object.animation?.mode)?.value ?? 'inherit'
  return (
    <div role="group" aria-label="Selected item animation" className="qv-item-animation">
      <h4>Selected item · {object.name}</h4>
      <SelectField
        label="Animation"
        value={mode}
        disabled={disabled}
        onChange={(next) =>
          onChange(next === 'custom' ? getEditableAnimation(object, page, motion) : { mode: next })
        }
        options={MODES}
      />
      {mode === 'custom' && <CustomAnimationControls {...props} />}
      <Button size="small" disabled={disabled} onClick={() => onChange(null)}>
        Reset to page style
      </Button>
    </div>
  )
}

/**
 * The shortest time for which an object may be visible. It keeps the start before the end, both in
 * the number fields and in the slider.
 */
const MIN_SECONDS = 0.05

function CustomAnimationControls(props: ItemAnimationControlsProps) {
  const { object, page, motion, disabled, onChange, onPick } = props
  const seconds = sceneSeconds(page, motion)
  const animation = getEditableAnimation(object, page, motion)
  // Each time limits the other. In a 3 s scene with a start of 0.5 and an end of 2.5, the start
  // can be 0 to 2.45 and the end 0.55 to 3.
  const { start, end } = animation
  // Spreads the complete animation under the changed part. The first edit therefore also stores
  // values that came from the page style, and from then on these override the style for this
  // object. The slider names its undo step after the handle, "item start" or "item end", so the
  // two handles have separate steps.
  const changeAnimation = (part: Partial<ItemAnimation>, options?: ChangeOptions) =>
    onChange({ ...animation, ...part }, options)
  // The typewriter effect is offered only for text objects, both as entrance and as exit.
  const effects = MOTION_EFFECTS.filter(
    (effect) => effect !== 'typewriter' || object.type === 'text',
  ).map((value) => ({ value, label: titleCaseKey(value) }))
  // Clearing the endpoints stores empty objects and doesn't remove the fields. If they were
  // missing, `getEditableAnimation` would fill them again from the page style or the defaults.
  return (
    <>
      <div className="qv-control-pair">
        <SelectField
          label="Entrance"
          value={animation.enter}
          disabled={disabled}
          onChange={(enter) => changeAnimation({ enter })}
          options={effects}
        />
        <SelectField
          label="Exit"
          value={animation.exit}
          disabled={disabled}
          onChange={(exit) => changeAnimation({ exit })}
          options={effects}
        />
        <NumberField
          label="Appears at (s)"
          min={0}
          max={end - MIN_SECONDS}
          step={0.05}
          valueIfEmpty={start}
          reportsOnBlur
          value={start}
          disabled={disabled}
          onChange={(next) => changeAnimation({ start: next })}
        />
        <NumberField
          label="Disappears at (s)"
          min={start + MIN_SECONDS}
          max={seconds}
          step={0.05}
          valueIfEmpty={end}
          reportsOnBlur
          value={end}
          disabled={disabled}
          onChange={(next) => changeAnimation({ end: next })}
        />
      </div>
      <ItemTimingSlider
        start={start}
        end={end}
        seconds={seconds}
        disabled={disabled}
        minSeconds={MIN_SECONDS}
        onChange={(part) =>
          changeAnimation(part, { undoStep: `item ${Object.keys(part).join(' ')}` })
        }
      />
      <div className="qv-control-pair">
        <NumberField
          label="Entrance / exit duration (s)"
          min={0.05}
          max={3}
          step={0.05}
          valueIfEmpty={animation.duration}
          checksRangeOnBlur
          value={animation.duration}
          disabled={disabled}
          onChange={(duration) => changeAnimation({ duration }, { undoStep: 'item duration' })}
        />
        <SelectField
          label="Easing"
          value={animation.easing}
          disabled={disabled}
          onChange={(easing) => changeAnimation({ easing })}
          options={EASINGS}
        />
      </div>
      <HintText>
        Times are seconds within this scene. Entrance and exit durations fit within the selected
        window.
      </HintText>
      {(['from', 'to'] as const).map((endpoint) => (
        <AnimationEndpointControls
          key={endpoint}
          endpoint={endpoint}
          pose={animation[endpoint]}
          disabled={disabled}
          onChange={(pose, options) => changeAnimation({ [endpoint]: pose }, options)}
          onPick={onPick}
        />
      ))}
      <Button
        size="small"
        disabled={disabled}
        onClick={() => changeAnimation({ from: {}, to: {} })}
      >
        Clear movement endpoints
      </Button>
    </>
  )
}

/**
 * The words shown for the two endpoints. The canvas picker uses them too, so the button and the
 * picker's label agree.
 */
export const ENDPOINT_LABELS = { from: 'start', to: 'end' } as const

/**
 * Each `name` must be a key of both the pose and `REST_POSITION`, because the fields below use it
 * to read and write values. Each range is a pair of minimum and maximum.
 */
const POSE_FIELDS = [
  { name: 'x', label: 'x offset (px)', range: RANGES.poseOffset, step: 1 },
  { name: 'y', label: 'y offset (px)', range: RANGES.poseOffset, step: 1 },
  { name: 'scale', label: 'scale', range: [0.1, 4], step: 0.05 },
  { name: 'rotation', label: 'rotation', range: RANGES.rotation, step: 1 },
  { name: 'opacity', label: 'opacity', range: [0, 1], step: 0.05 },
] as const

interface EndpointControlsProps {
  endpoint: Endpoint
  /**
   * May be undefined or contain only some values. The fields then show the resting value for
   * whatever is missing.
   */
  pose: MotionPose | undefined
  disabled: boolean
  onChange: (pose: MotionPose, options: ChangeOptions) => void
  /**
   * If this isn't given, the button for choosing on the canvas is left out and the number fields
   * are the only way to set the position.
   */
  onPick: ItemAnimationControlsProps['onPick']
}

/**
 * Rounds values to two decimals for display, so 0.12345 appears as 0.12, while the stored value
 * stays exact until that field is edited. An edit adds only its own field to the pose, and values
 * that were never set stay unset. The undo step contains the endpoint and field, such as "from x",
 * so edits of different fields are told apart.
 */
function AnimationEndpointControls(props: EndpointControlsProps) {
  const { endpoint, pose, disabled, onChange, onPick } = props
  const word = ENDPOINT_LABELS[endpoint]
  return (
    <Section
      className="qv-section-quiet"
      title={endpoint === 'from' ? 'Start position' : 'End position'}
    >
      {onPick && (
        <Button size="small" disabled={disabled} onClick={() => onPick(endpoint)}>
          Set {word} position on canvas
        </Button>
      )}
      <div className="qv-control-pair">
        {POSE_FIELDS.map(({ name, label, range: [min, max], step }) => (
          <NumberField
            key={name}
            label={label}
            min={min}
            max={max}
            step={step}
            valueIfEmpty={REST_POSITION[name]}
            checksRangeOnBlur
            value={Math.round((pose?.[name] ?? REST_POSITION[name]) * 100) / 100}
            disabled={disabled}
            onChange={(value: number) =>
              onChange({ ...pose, [name]: value }, { undoStep: `${endpoint} ${name}` })
            }
          />
        ))}
      </div>
    </Section>
  )
}
