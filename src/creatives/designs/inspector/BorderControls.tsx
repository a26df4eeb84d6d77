/*
 * Edits the outline of an object through one common border shape, although paths store theirs in
 * separate stroke properties. A path is converted to that shape for display and back again for
 * each change, while other objects hold a border record or none. The style list is not stored: it
 * is derived from the dash and gap, and choosing a style writes preset values for both.
 */
import { useState } from 'react'
import { CheckboxField, ColorField, NumberField, SelectField } from '../../../kit/ui/index.ts'
import { RANGES } from '../../document/limits.ts'
import type {
  DesignElement,
  ElementBorder,
  PathElement,
  TextElement,
} from '../../document/records.ts'
import { roundToTwoDecimals, type ControlProps } from './control.ts'
import type { ChangeOptions } from '../session/designState.ts'

/**
 * Text elements are excluded, so the code below can rely on either a path or an object with an
 * optional border.
 */
type Bordered = Exclude<DesignElement, TextElement>

/**
 * Starting values for an object that has no border yet.
 */
const NEW_BORDER: ElementBorder = { color: '#243d39', width: 1, dash: 0, gap: 0 }

const STYLES = {
  solid: { label: 'Solid', dash: 0, gap: 0 },
  dashed: { label: 'Dashed', dash: 8, gap: 4 },
  dotted: { label: 'Dotted', dash: 0, gap: 6 },
} as const

type Style = keyof typeof STYLES

/**
 * The gap decides first, because a line without gaps is solid whatever its dash. A dash of 8 with
 * gap 0 is solid, 0 with 6 is dotted, and 3 with 2 is dashed.
 */
const getBorderStyle = ({ dash, gap }: ElementBorder): Style => {
  if (gap <= 0) return 'solid'
  return dash > 0 ? 'dashed' : 'dotted'
}

/**
 * Above zero on purpose: a path with width 0 counts as switched off, so the size field must not
 * reach it.
 */
const MIN_WIDTH = 0.1

const NUMBER_FIELDS = [
  { name: 'width', label: 'Size (px)', range: [MIN_WIDTH, 40], valueIfEmpty: MIN_WIDTH },
  { name: 'dash', label: 'Dash', range: RANGES.dash, valueIfEmpty: 0 },
  { name: 'gap', label: 'Gap', range: RANGES.dash, valueIfEmpty: 0 },
] as const

/** Controls for the border of an object, or for the stroke of a path. */
export function BorderControls({ object, disabled, onChange }: ControlProps<Bordered>) {
  const isPath = object.type === 'path'
  // Spreading a missing border adds nothing, so the defaults remain and are what gets stored when
  // the border is switched on.
  const border = isPath ? getPathBorder(object) : { ...NEW_BORDER, ...object.border }
  // A path has no separate border record, so its width tells whether the stroke is on.
  const isOn = isPath ? border.width > 0 : Boolean(object.border)
  // Remember the width of the border, so that it is restored if the border is switched off and on
  // again.
  const [lastWidth, setLastWidth] = useState(2)
  // Setting state while rendering makes React render again at once. The comparison stops this
  // after one round, and the check for zero keeps a switched-off path from overwriting the
  // remembered width.
  if (border.width > 0 && border.width !== lastWidth) setLastWidth(border.width)

  // Merges the part into the complete border, because the whole record or path is replaced.
  // Changing only the color thus keeps the width, dash and gap.
  const changeBorder = (part: Partial<ElementBorder>, options?: ChangeOptions) => {
    const next = { ...border, ...part }
    onChange(isPath ? { path: getPathWithBorder(object, next) } : { border: next }, options)
  }
  const setBorderVisible = (isVisible: boolean) => {
    // Switching off a path sets only its width to 0 and keeps its color and dashes. A path of
    // width 5 goes to 0 and comes back as 5. Other objects drop the whole record.
    if (isPath) changeBorder({ width: isVisible ? Math.max(MIN_WIDTH, lastWidth) : 0 })
    else onChange({ border: isVisible ? border : null })
  }
  return (
    <div role="group" aria-label="Border" className="qv-control-group">
      <CheckboxField
        label={isPath && !object.path.closed ? 'Stroke' : 'Border'}
        aria-label={isPath ? 'Enable stroke' : 'Enable border'}
        value={isOn}
        disabled={disabled}
        onChange={setBorderVisible}
      />
      {isOn && (
        <>
          <div className="qv-control-pair">
            <ColorField
              label="Border color"
              value={border.color}
              disabled={disabled}
              onChange={(color) => changeBorder({ color }, { undoStep: 'border color' })}
            />
            <SelectField
              label="Border style"
              value={getBorderStyle(border)}
              disabled={disabled}
              onChange={(style: Style) => {
                // Replaces custom numbers too: choosing "Dashed" sets dash 8 and gap 4, whatever
                // was entered before.
                const { dash, gap } = STYLES[style]
                changeBorder({ dash, gap })
              }}
              options={Object.entries(STYLES).map(([value, { label }]) => ({
                value: value as Style,
                label,
              }))}
            />
          </div>
          <div className="qv-control-row">
            {NUMBER_FIELDS.map(({ name, label, range: [min, max], valueIfEmpty }) => (
              <NumberField
                key={name}
                min={min}
                max={max}
                valueIfEmpty={valueIfEmpty}
                label={label}
                aria-label={`Border ${name}`}
                step="any"
                checksRangeOnBlur
                value={roundToTwoDecimals(border[name])}
                disabled={disabled}
                onChange={(value) =>
                  changeBorder({ [name]: value }, { undoStep: `border ${name}` })
                }
              />
            ))}
          </div>
        </>
      )}
    </div>
  )
}

/**
 * Dash and gap may be absent on a path and then count as 0, which reads as a solid line.
 */
const getPathBorder = ({ path }: PathElement): ElementBorder => ({
  color: path.stroke,
  width: path.stroke_width,
  dash: path.dash ?? 0,
  gap: path.gap ?? 0,
})

/**
 * Reverse of getPathBorder. The spread comes first, so that the path keeps its other properties
 * and the border values override the old stroke.
 */
const getPathWithBorder = ({ path }: PathElement, { color, width, dash, gap }: ElementBorder) => ({
  ...path,
  stroke: color,
  stroke_width: width,
  dash,
  gap,
})
