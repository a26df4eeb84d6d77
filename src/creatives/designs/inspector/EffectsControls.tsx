/*
 * Lets the user choose, tune and remove the single effect of the selected object. The KINDS table
 * decides both which effects an object is offered and which number fields appear for the chosen
 * one. Each edit is handed to `onChange` as a complete effect, or as null for none, so the caller
 * never has to merge parts. The button at the end passes the displayed effect to `onApplyToPage`,
 * and `canHaveEffect` is exported so that the caller can pick the receiving objects by the same
 * rule.
 */
import {
  Button,
  ColorField,
  confirmAction,
  HintText,
  NumberField,
  RangeField,
  SelectField,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { defaultEffect } from '../../document/effects.ts'
import { RANGES } from '../../document/limits.ts'
import type { DesignElement, ElementEffect } from '../../document/records.ts'
import { roundToTwoDecimals } from './control.ts'
import type { ChangeOptions } from '../session/designState.ts'

type Kind = ElementEffect['kind']
type Measure = 'blur' | 'thickness' | 'offset_x' | 'offset_y' | 'padding'

interface EffectKind {
  /**
   * The numeric properties that the effect uses, in the order in which their fields are displayed.
   */
  measures: readonly Measure[]
  /** Whether only texts can have this effect. */
  isTextOnly?: boolean
}

/**
 * The Record type demands an entry for each kind, so a kind added to `ElementEffect` doesn't
 * compile until it is listed here. The order of the keys is also the order of the options in the
 * select.
 */
const KINDS: Record<Kind, EffectKind> = {
  shadow: { measures: ['blur', 'offset_x', 'offset_y'] },
  glow: { measures: ['blur'] },
  outline: { measures: ['thickness'], isTextOnly: true },
  hollow: { measures: ['thickness'], isTextOnly: true },
  background: { measures: ['padding'], isTextOnly: true },
}

/**
 * Both offsets share one range. `satisfies` checks that each measure has a pair of numbers.
 */
const MEASURE_RANGES = {
  blur: RANGES.blur,
  thickness: RANGES.thickness,
  offset_x: RANGES.offset,
  offset_y: RANGES.offset,
  padding: RANGES.padding,
} as const satisfies Record<Measure, readonly [number, number]>

/**
 * Returns whether an object supports the effect. All objects support null, which removes their
 * effect.
 */
export const canHaveEffect = ({ type }: DesignElement, effect: ElementEffect | null): boolean =>
  type === 'text' || !effect || !KINDS[effect.kind].isTextOnly

interface EffectsControlsProps {
  object: DesignElement
  disabled: boolean
  onChange: (effect: ElementEffect | null, options?: ChangeOptions) => void
  /** Applies the effect to all objects on the page that can have it. */
  onApplyToPage: (effect: ElementEffect | null) => void
}

/** Controls for effects, such as a shadow. */
export function EffectsControls(props: EffectsControlsProps) {
  const { object, disabled, onChange, onApplyToPage } = props
  const { effects: storedEffect } = object
  // Defaults fill in what the stored effect lacks, and stored values win because they are spread
  // last. A stored blur of 5 stays 5, while a missing one comes from the default of that kind.
  const effect = storedEffect ? { ...defaultEffect(storedEffect.kind), ...storedEffect } : null
  // Testing a default effect of each kind reuses the rule of `canHaveEffect`: a rectangle is
  // offered shadow and glow, a text all five kinds.
  const availableEffectKinds = (Object.keys(KINDS) as Kind[]).filter((kind) =>
    canHaveEffect(object, defaultEffect(kind)),
  )
  // Sends the merged effect, so the first edit also stores any defaults that were missing. The
  // undo step contains the name of the changed property, such as `effect blur`, which keeps edits
  // of different properties apart.
  const changeEffect = (part: Partial<ElementEffect>) =>
    effect &&
    onChange({ ...effect, ...part }, { undoStep: `effect ${Object.keys(part).join(' ')}` })
  const applyEffectToPage = () => {
    if (confirmAction('Apply this effect to compatible unlocked objects on this page?'))
      onApplyToPage(effect)
  }
  // The select uses an empty string where the data uses null, and its handler converts back.
  // Choosing another kind starts from that kind's defaults, so the previous color and strength
  // aren't carried over.
  return (
    <div role="group" aria-label="Appearance effects" className="qv-control-group">
      <h4>Effects · selected item</h4>
      <SelectField
        label="Appearance"
        value={effect?.kind ?? ''}
        disabled={disabled}
        onChange={(kind: Kind | '') => onChange(kind ? defaultEffect(kind) : null)}
        options={[
          { value: '', label: 'No effect' },
          ...availableEffectKinds.map(createEffectKindOption),
        ]}
      />
      {effect && (
        <>
          <div className="qv-control-pair">
            <ColorField
              label="Effect color"
              value={effect.color}
              disabled={disabled}
              onChange={(color) => changeEffect({ color })}
            />
            <RangeField
              label="Strength"
              min={0}
              max={1}
              step={0.05}
              format={(strength) => `${Math.round(strength * 100)}%`}
              value={effect.strength}
              disabled={disabled}
              onChange={(strength) => changeEffect({ strength })}
            />
          </div>
          <div className="qv-control-row">
            {KINDS[effect.kind]?.measures.map((name) => (
              <NumberField
                key={name}
                label={name.replace('_', ' ')}
                min={MEASURE_RANGES[name][0]}
                max={MEASURE_RANGES[name][1]}
                step="any"
                valueIfEmpty={0}
                checksRangeOnBlur
                value={roundToTwoDecimals(effect[name])}
                disabled={disabled}
                onChange={(value) => changeEffect({ [name]: value })}
              />
            ))}
          </div>
        </>
      )}
      <Button size="small" disabled={disabled} onClick={applyEffectToPage}>
        Apply to compatible page items
      </Button>
      <HintText>
        Protected items stay unchanged. PDF preserves effects as page artwork; affected PSD layers
        become raster layers. Use SVG or QV source to retain editable effects.
      </HintText>
    </div>
  )
}

const createEffectKindOption = (value: Kind) => ({ value, label: titleCaseKey(value) })
