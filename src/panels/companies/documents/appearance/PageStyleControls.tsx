/*
 * Shows the page settings of a design as fields and reports each edit through `onChange`, without
 * keeping any state. Where a setting such as the paper or the margin is unset, the field shows a
 * fallback, and showing it doesn't write it to the design. The option lists stand below the
 * component, which works because they are read when it renders, after the module has run.
 */
import { bindFields } from '../../../../kit/data/index.ts'
import { Field, FieldGrid, NumberField, RangeField, SelectField } from '../../../../kit/ui/index.ts'
import { DESIGN_DEFAULTS } from '../page/design.ts'
import { ColorPicker } from './ColorField.tsx'
import type { DesignControlsProps } from './useTemplateAppearance.ts'

/** Fields for the paper, the margins and the background. */
export function PageStyleControls({ design, onChange }: DesignControlsProps) {
  // Used for the two colors. The other fields pass their value by hand, because they add a
  // fallback for an unset one.
  const field = bindFields(design, onChange)
  // The opacity and fit fields exist only while there is a background image. An opacity of 0 stays
  // 0, because `??` replaces just null and undefined.
  return (
    <FieldGrid columns={2}>
      <SelectField
        label="Paper"
        options={PAPERS}
        value={design.paper ?? 'letter'}
        onChange={(paper) => onChange({ paper })}
      />
      <SelectField
        label="Orientation"
        options={ORIENTATIONS}
        value={design.orientation ?? 'portrait'}
        onChange={(orientation) => onChange({ orientation })}
      />
      <SelectField
        label="Page style"
        options={PAGE_STYLES}
        value={design.page_style ?? 'plain'}
        onChange={(page_style) => onChange({ page_style })}
      />
      <NumberField
        label="Margins (mm)"
        reportsOnBlur
        min={8}
        max={35}
        valueIfEmpty={8}
        value={design.margin_mm ?? DESIGN_DEFAULTS.margin_mm}
        onChange={(margin_mm) => onChange({ margin_mm })}
      />
      <Field label="Accent">{({ id }) => <ColorPicker id={id} {...field('accent')} />}</Field>
      <Field label="Page color">
        {({ id }) => <ColorPicker id={id} {...field('background_color')} />}
      </Field>
      {design.background_image && (
        <>
          <RangeField
            label="Background opacity"
            min={0}
            max={100}
            assistantFieldName="background_opacity"
            value={design.background_opacity ?? DESIGN_DEFAULTS.background_opacity}
            format={(value) => `${value}%`}
            onChange={(background_opacity) => onChange({ background_opacity })}
          />
          <SelectField
            label="Fit"
            options={FITS}
            value={design.background_fit ?? 'cover'}
            onChange={(background_fit) => onChange({ background_fit })}
          />
        </>
      )}
    </FieldGrid>
  )
}

/**
 * `as const` keeps the values as literal types instead of widening them to `string`. The fallback
 * in the component, 'letter', has to be one of these values.
 */
const PAPERS = [
  { value: 'letter', label: 'US Letter' },
  { value: 'a4', label: 'A4' },
] as const

const ORIENTATIONS = [
  { value: 'portrait', label: 'Portrait' },
  { value: 'landscape', label: 'Landscape' },
] as const

const PAGE_STYLES = [
  { value: 'plain', label: 'Clean white' },
  { value: 'tinted', label: 'Soft background' },
  { value: 'sidebar', label: 'Side letterhead' },
  { value: 'banner', label: 'Header band' },
] as const

/**
 * Must contain 'cover', the value shown when a background image has no fit yet.
 */
const FITS = [
  { value: 'cover', label: 'Fill page' },
  { value: 'contain', label: 'Show entire image' },
] as const
