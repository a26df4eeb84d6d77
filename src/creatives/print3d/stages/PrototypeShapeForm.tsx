import { FieldGrid, HintText, NumberField, SelectField, TextField } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import {
  CAD_SHAPES,
  changePrototypeShape,
  convertPrototypeUnits,
  type ShapeKey,
  type Units,
} from '../prototype.ts'
import { usePrototypeDraft, usePrototypeActions } from '../usePrototype.ts'

export const UNITS: readonly { value: Units; label: string }[] = [
  { value: 'mm', label: 'Millimeters' },
  { value: 'in', label: 'Inches' },
]

const SHAPES = Object.entries(CAD_SHAPES).map(([value, { label }]) => ({
  value: value as ShapeKey,
  label,
}))

const SIDES = [32, 64, 128].map((value) => ({ value, label: `${value} sides` }))
const DECIMALS = 4

/** Fields for the measurements of a simple shape for 3D printing, such as a box. */
export function PrototypeShapeForm() {
  const { change } = usePrototypeActions()
  const { title, shape, units, parameters } = usePrototypeDraft((prototype) => ({
    title: prototype.title,
    shape: prototype.shape,
    units: prototype.units,
    parameters: prototype.parameters,
  }))
  const setShapeParameter = (name: string, value: number) =>
    change(
      (prototype) => ({ ...prototype, parameters: { ...prototype.parameters, [name]: value } }),
      { undoStep: `size ${name}` },
    )
  return (
    <div data-panel-section="Prototype dimensions" className="qv-print-stage">
      <FieldGrid columns={3}>
        <TextField
          label="Prototype title"
          assistantFieldName="cad_title"
          maxLength={190}
          value={title}
          onChange={(title) =>
            change((prototype) => ({ ...prototype, title }), { undoStep: 'title' })
          }
        />
        <SelectField
          label="Starting shape"
          assistantFieldName="cad_shape"
          value={shape}
          options={SHAPES}
          onChange={(next) => change((prototype) => changePrototypeShape(prototype, next))}
        />
        <SelectField
          label="Input units"
          assistantFieldName="cad_units"
          value={units}
          options={UNITS}
          onChange={(next) => change((prototype) => convertPrototypeUnits(prototype, next))}
        />
      </FieldGrid>
      <HintText>
        Changing units preserves physical size. X = width, Y = depth, Z = height. The bracket is an
        L in the X/Z plane.
      </HintText>
      <FieldGrid columns={3}>
        {Object.entries(parameters).map(([name, size]) =>
          name === 'segments' ? (
            <SelectField
              key={name}
              label="Curve detail"
              assistantFieldName="cad_segments"
              value={size}
              options={SIDES}
              onChange={(sides) => setShapeParameter(name, sides)}
            />
          ) : (
            <NumberField
              key={name}
              label={`${titleCaseKey(name)} (${units})`}
              assistantFieldName={`cad_${name}`}
              step="any"
              valueIfEmpty={0}
              value={Number(size.toFixed(DECIMALS))}
              onChange={(newSize) => setShapeParameter(name, newSize)}
            />
          ),
        )}
      </FieldGrid>
    </div>
  )
}
