/*
 * Edits the color of a shape, text or path, or the gradient of a shape. A stored `fill_gradient`
 * decides what appears: if there is one, GradientControls takes the place of the single color
 * field. All edits end in the same `onChange`, which receives just the changed properties, but a
 * gradient is always passed whole. The plain fill color stays stored beside the gradient, so it is
 * available again once the gradient is removed.
 */
import { ColorField, RangeField, SelectField } from '../../../kit/ui/index.ts'
import type {
  FillGradient,
  GradientStop,
  PathElement,
  ShapeElement,
  TextElement,
} from '../../document/records.ts'
import type { ControlProps } from './control.ts'
import type { ChangeOptions } from '../session/designState.ts'

type Filled = ShapeElement | TextElement | PathElement

interface FillControlsProps extends ControlProps<Filled> {
  /** The second color of a new gradient. */
  accent: string
}

const STYLES = [
  { value: 'solid', label: 'Solid color' },
  { value: 'linear', label: 'Linear gradient' },
  { value: 'radial', label: 'Radial gradient' },
] as const

/** Controls for the color of an object, or for the gradient of a shape. */
export function FillControls({ object, disabled, onChange, accent }: FillControlsProps) {
  // TypeScript narrows `object` through this constant, which is why `fill_gradient` can be read in
  // the next line without a cast.
  const isShape = object.type === 'rect' || object.type === 'ellipse'
  const gradient = isShape ? object.fill_gradient : null
  // The same as `onChange`, but its type only accepts properties of shapes.
  const changeShape = (part: Partial<ShapeElement>, options?: ChangeOptions) =>
    onChange(part, options)
  // Switching between linear and radial keeps the angle and the stops. Only a change from a solid
  // color creates new ones, running from the current fill to the accent color at angle 0. Choosing
  // solid stores null and leaves `fill` as it is.
  const changeFillStyle = (style: 'solid' | FillGradient['type']) =>
    changeShape({
      fill_gradient:
        style === 'solid'
          ? null
          : {
              type: style,
              angle: gradient?.angle ?? 0,
              stops: gradient?.stops ?? [
                { offset: 0, color: object.fill, opacity: 1 },
                { offset: 1, color: accent, opacity: 1 },
              ],
            },
    })
  return (
    <div role="group" aria-label="Fill color" className="qv-control-group">
      {isShape && (
        <SelectField
          label="Fill style"
          value={gradient?.type ?? 'solid'}
          disabled={disabled}
          onChange={changeFillStyle}
          options={STYLES}
        />
      )}
      {gradient ? (
        <GradientControls gradient={gradient} disabled={disabled} onChange={changeShape} />
      ) : (
        <ColorField
          label={object.type === 'text' ? 'Base text color' : 'Color'}
          aria-label="Object color"
          assistantFieldName="object_color"
          value={object.fill}
          disabled={disabled}
          onChange={(fill) => onChange({ fill }, { undoStep: 'fill' })}
        />
      )}
    </div>
  )
}

interface GradientControlsProps extends Pick<ControlProps<ShapeElement>, 'disabled' | 'onChange'> {
  gradient: FillGradient
}

/**
 * Stops have no id, so their index is both the React key and the target of an edit. Opacity is
 * stored as a fraction but displayed in percent: 0.456 appears as 46, and moving the slider to 47
 * stores 0.47.
 */
function GradientControls({ gradient, disabled, onChange }: GradientControlsProps) {
  // Builds a new array with one replaced stop instead of changing the stored gradient in place.
  const changeGradientStop = (stopIndex: number, part: Partial<GradientStop>) => {
    const stops = gradient.stops.map((stop, index) =>
      index === stopIndex ? { ...stop, ...part } : stop,
    )
    // The first color of the gradient is also stored as the fill color, which is used if the
    // gradient is removed.
    const fill = stopIndex === 0 && part.color
    // `fill` is false or undefined unless the color of the first stop changed, and spreading
    // either of these adds nothing. A new color for the second stop thus changes only the
    // gradient, with `stop 1 color` as its undo step.
    onChange(
      { fill_gradient: { ...gradient, stops }, ...(fill && { fill }) },
      { undoStep: `stop ${stopIndex} ${Object.keys(part).join(' ')}` },
    )
  }
  return (
    <>
      {gradient.stops.map(({ color, opacity }, index) => (
        <div key={index} className="qv-control-pair">
          <ColorField
            label={`Color ${index + 1}`}
            aria-label={`Gradient color ${index + 1}`}
            value={color}
            disabled={disabled}
            onChange={(next) => changeGradientStop(index, { color: next })}
          />
          <RangeField
            label="Opacity"
            aria-label={`Gradient opacity ${index + 1}`}
            min={0}
            max={100}
            format={(percent) => `${percent}%`}
            value={Math.round(opacity * 100)}
            disabled={disabled}
            onChange={(percent) => changeGradientStop(index, { opacity: percent / 100 })}
          />
        </div>
      ))}
      {gradient.type === 'linear' && (
        <RangeField
          label="Direction"
          aria-label="Gradient direction"
          min={0}
          max={360}
          format={(angle) => `${angle}°`}
          value={Math.round(gradient.angle)}
          disabled={disabled}
          onChange={(angle) =>
            onChange({ fill_gradient: { ...gradient, angle } }, { undoStep: 'direction' })
          }
        />
      )}
    </>
  )
}
