/*
 * Offers the two weights that a text object can store as its `bold` flag, and labels those that
 * the chosen font family has no face for.
 */
import { SelectField } from '../../../kit/ui/index.ts'
import type { FontCatalogEntry } from '../../document/fonts.ts'
import type { TextElement } from '../../document/records.ts'
import type { ControlProps } from './control.ts'

interface FontWeightSelectProps extends ControlProps<TextElement> {
  catalog: readonly FontCatalogEntry[]
}

const REGULAR = 400
const BOLD = 700

/**
 * Selects a regular or bold font weight. If the font family lacks the selected one, the browser
 * simulates it.
 */
export function FontWeightSelect(props: FontWeightSelectProps) {
  const { object, disabled, onChange, catalog } = props
  const current = object.bold ? BOLD : REGULAR
  const available = getFontWeights(object.font || 'Arial', catalog)
  // The current weight stays listed even if the family lacks it, so that the select can display
  // it. A bold text in a family with only a 400 face gets `Regular · 400` and `Bold · 700
  // (simulated)`.
  return (
    <SelectField
      label="Font weight"
      assistantFieldName="object_font_weight"
      value={current}
      disabled={disabled}
      onChange={(weight) => onChange({ bold: weight === BOLD })}
      options={[REGULAR, BOLD]
        .filter((weight) => weight === current || available.includes(weight))
        .map((weight) => ({
          value: weight,
          label: `${weight === BOLD ? 'Bold' : 'Regular'} · ${weight}${available.includes(weight) ? '' : ' (simulated)'}`,
        }))}
    />
  )
}

function getFontWeights(family: string, catalog: readonly FontCatalogEntry[]): number[] {
  // A family that is missing from the catalog, or has no faces there, counts as having both
  // weights, so neither is labeled as simulated.
  const faces = catalog.find((entry) => entry.family === family)?.faces ?? []
  return faces.length === 0 ? [REGULAR, BOLD] : faces.map(({ weight }) => Number(weight))
}
