/*
 * Edits one container style without keeping a copy of it: the fields show `value`, and each edit
 * reports a complete new style through `onChange`. A missing property means that the setting is
 * inherited, so choosing the default has to remove the property instead of storing a placeholder.
 * The select fields work with strings, which are converted from and to the numbers or missing
 * properties of the style. Spacing presets and custom paddings interact: choosing a preset clears
 * the four paddings.
 */
import { bindFields } from '../../../../kit/data/index.ts'
import {
  Button,
  FieldGrid,
  FieldGroup,
  HintText,
  NumberField,
  Section,
  SelectField,
} from '../../../../kit/ui/index.ts'
import type { ContainerStyle } from '../records.ts'
import { ColorField } from './ColorField.tsx'

interface ContainerStyleEditorProps {
  value: ContainerStyle
  onChange: (style: ContainerStyle) => void
  swatches?: readonly string[]
  disabled?: boolean
  resetLabel?: string
  /**
   * Replaces the default reset, which reports an empty style. `ContainerStyleControls` uses it to
   * go back to the company's style for the container.
   */
  onReset?: () => void
}

/**
 * The empty string stands for a missing property in the select fields. It is turned into undefined
 * before it reaches the style.
 */
const DEFAULT = { value: '', label: 'Company default' }
/**
 * The values are strings for the select field, but `border_width` is stored as a number. "0" is an
 * explicit choice of no border, unlike the empty default.
 */
const BORDERS = [
  DEFAULT,
  { value: '0', label: 'None' },
  { value: '1', label: 'Thin' },
  { value: '2', label: 'Strong' },
]
const CORNERS = [
  DEFAULT,
  { value: '0', label: 'Square' },
  { value: '4', label: 'Slightly rounded' },
  { value: '8', label: 'Rounded' },
  { value: '12', label: 'Soft' },
]
const SPACINGS = [
  DEFAULT,
  { value: 'compact', label: 'Compact' },
  { value: 'comfortable', label: 'Comfortable' },
  { value: 'spacious', label: 'Spacious' },
]
const PADDINGS = [
  { name: 'padding_top', label: 'Padding top' },
  { name: 'padding_bottom', label: 'Padding bottom' },
  { name: 'padding_left', label: 'Padding left' },
  { name: 'padding_right', label: 'Padding right' },
] as const
/**
 * Spread into a change, this removes all four paddings, because `changeStyle` drops undefined
 * properties.
 */
const NO_PADDINGS = {
  padding_top: undefined,
  padding_bottom: undefined,
  padding_left: undefined,
  padding_right: undefined,
}
/**
 * The spaces before and after aren't part of `NO_PADDINGS`, so they survive a change of the
 * spacing preset.
 */
const SPACING_FIELDS = [
  ...PADDINGS,
  { name: 'space_before', label: 'Space before' },
  { name: 'space_after', label: 'Space after' },
] as const

/**
 * Settings for the background, border, corners and spacing of a part of a document: a block, the
 * header or the footer.
 */
export function ContainerStyleEditor(props: ContainerStyleEditorProps) {
  const { value, onChange, swatches, disabled } = props
  const { resetLabel = 'Reset to company style', onReset = () => onChange({}) } = props
  /** Fields that are set to undefined are removed, so that they are inherited again. */
  const changeStyle = (changes: {
    [Name in keyof ContainerStyle]: ContainerStyle[Name] | undefined
  }) => {
    // Changes win over the current style. For example, `{ radius: 4, spacing: 'compact' }` changed
    // with `{ radius: undefined }` becomes `{ spacing: 'compact' }`.
    const all = Object.entries({ ...value, ...changes })
    // Compare with undefined, not with falsy values: a width, radius or padding of 0 is a real
    // setting and must stay.
    onChange(Object.fromEntries(all.filter(([, part]) => part !== undefined)) as ContainerStyle)
  }
  // `Number('')` is 0, which would store "None" or "Square" instead of inheriting the setting.
  const parseOptionalNumber = (text: string) => (text === '' ? undefined : Number(text))
  const field = bindFields(value, changeStyle)
  return (
    <FieldGroup label="Appearance" hideLabel disabled={disabled} className="qv-container-style">
      <ColorField
        label="Background color"
        {...field('background')}
        swatches={swatches ?? []}
        transparent
      />
      <ColorField label="Border color" {...field('border_color')} swatches={swatches ?? []} />
      <FieldGrid columns={3}>
        <SelectField
          label="Border"
          options={BORDERS}
          value={String(value.border_width ?? '')}
          onChange={(width) => changeStyle({ border_width: parseOptionalNumber(width) })}
        />
        <SelectField
          label="Corners"
          options={CORNERS}
          value={String(value.radius ?? '')}
          onChange={(radius) => changeStyle({ radius: parseOptionalNumber(radius) })}
        />
        <SelectField
          label="Spacing"
          options={SPACINGS}
          value={value.spacing ?? ''}
          onChange={(spacing) =>
            changeStyle({
              // Remove custom paddings, because they take precedence over the spacing.
              ...NO_PADDINGS,
              spacing: spacing || undefined,
            })
          }
        />
      </FieldGrid>
      <Section
        title="Custom padding & spacing"
        className="qv-section-quiet"
        hidesTitleFromAssistant
        mountOnOpen
      >
        <HintText>
          Padding is inside the section. Space before and after separates it from other sections.
          Values are in pixels; leave blank to inherit.
        </HintText>
        <FieldGrid columns={2}>
          {SPACING_FIELDS.map(({ name, label }) => (
            <NumberField
              key={name}
              label={label}
              reportsOnBlur
              placeholder="Default"
              min={0}
              max={80}
              value={value[name] ?? null}
              onChange={(pixels) => changeStyle({ [name]: pixels ?? undefined })}
            />
          ))}
        </FieldGrid>
      </Section>
      <div>
        <Button tone="quiet" size="small" onClick={onReset}>
          {resetLabel}
        </Button>
      </div>
    </FieldGroup>
  )
}
