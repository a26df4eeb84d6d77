/*
 * Edits the letterhead of a template: its layout, logo, company details and divider.
 * `readLetterheadSettings` turns the design into the values that most fields display, while edits
 * go into the stored `header` object through `changeHeader`, which passes on a new, complete
 * header. Two settings, the header alignment and the logo width, belong to the design itself and
 * bypass that function. The company details are rendered from one table, whose names also form the
 * names of the stored fields. Controls of a hidden logo, detail or divider aren't rendered, but
 * their stored values are kept.
 */
import {
  CheckboxField,
  FieldGrid,
  HintText,
  NumberField,
  Section,
  SelectField,
} from '../../../../kit/ui/index.ts'
import { SaveOnBlurField } from '../blocks/fields.tsx'
import { DESIGN_DEFAULTS, type HeaderLine } from '../page/design.ts'
import {
  DEFAULT_LINE_SIZES,
  HEADER_LAYOUTS,
  readLetterheadSettings,
} from '../page/letterheadSettings.ts'
import { ColorField } from './ColorField.tsx'
import type { DesignControlsProps } from './useTemplateAppearance.ts'

const ALIGNS = [
  { value: 'left', label: 'Left' },
  { value: 'center', label: 'Center' },
  { value: 'right', label: 'Right' },
] as const
/**
 * A single line can follow the header, so it has one more option than the header, logo and
 * divider.
 */
const LINE_ALIGNS = [{ value: 'inherit', label: 'Follow header layout' }, ...ALIGNS] as const

/**
 * Each name is the header field for the text that overrides the company's detail, and also the
 * stem of three others. For example, `phone` leads to `show_phone`, `phone_size` and
 * `phone_align`. Renaming an entry would therefore detach it from the stored settings. The order
 * here is the order on screen.
 */
const LINES: readonly {
  name: HeaderLine
  label: string
  maxLength: number
  placeholder: string
}[] = [
  { name: 'name', label: 'Company name', maxLength: 200, placeholder: 'Use company name' },
  { name: 'website', label: 'Website', maxLength: 300, placeholder: 'Use company website' },
  {
    name: 'address',
    label: 'Company address',
    maxLength: 1000,
    placeholder: 'Use company address',
  },
  { name: 'phone', label: 'Phone', maxLength: 100, placeholder: 'Use company phone' },
  { name: 'email', label: 'Email', maxLength: 200, placeholder: 'Use company email' },
]

/** Settings for the layout of a document's letterhead, and for the company details in it. */
export function DocumentHeaderControls({ design, onChange }: DesignControlsProps) {
  // The stored header is needed next to the settings read below: it is the base for changes, and
  // it shows whether a text or color was set at all.
  const { header = {}, accent = DESIGN_DEFAULTS.accent } = design
  const { align, gap, textGap, showLogo, logoAlign, divider, getLine } =
    readLetterheadSettings(design)
  /** Changes fields of `design.header`, such as `show_name`. Undefined removes a field. */
  const changeHeader = (fields: Record<string, unknown>) => {
    // Only undefined removes a field. For example, `{ gap: 0, text_color: '#ffffff' }` changed
    // with `{ text_color: undefined }` becomes `{ gap: 0 }`. False, 0 and empty texts are kept, so
    // hiding the logo is stored as `show_logo: false`.
    const all = Object.entries({ ...header, ...fields })
    // Passes on the whole header, including the fields that didn't change, and no other part of
    // the design.
    onChange({ header: Object.fromEntries(all.filter(([, value]) => value !== undefined)) })
  }
  // Renders a number field for a setting in `design.header`; `name` is both the stored field and
  // the React key. The logo width can't use it, because it is stored in the design itself.
  const renderNumberField = (name: string, label: string, value: number, range: NumberRange) => (
    <NumberField
      key={name}
      label={label}
      reportsOnBlur
      value={value}
      {...range}
      onChange={(number) => changeHeader({ [name]: number })}
    />
  )
  return (
    <>
      <SelectField
        label="Header alignment"
        options={ALIGNS}
        value={align}
        // Stored in the design itself, not in `design.header`.
        onChange={(header_align) => onChange({ header_align })}
      />
      <Section
        title="Company header layout & details"
        className="qv-section-quiet"
        initiallyOpen
        hidesTitleFromAssistant
      >
        <SelectField
          label="Header layout"
          options={HEADER_LAYOUTS}
          // Use the stored layout, because `readLetterheadSettings` never returns "auto".
          value={(header['layout'] as (typeof HEADER_LAYOUTS)[number]['value']) ?? 'auto'}
          onChange={(layout) => changeHeader({ layout })}
        />
        <FieldGrid columns={2}>
          {renderNumberField('gap', 'Logo / details gap (px)', gap, {
            min: 0,
            max: 64,
            valueIfEmpty: 0,
          })}
          {renderNumberField('text_gap', 'Text line gap (px)', textGap, {
            min: 0,
            max: 32,
            valueIfEmpty: 0,
          })}
        </FieldGrid>
        <ColorField
          label="Header text color"
          value={header['text_color'] as string | undefined}
          swatches={['#ffffff', '#1f2937', accent]}
          onChange={(text_color) => changeHeader({ text_color })}
        />
        <HintText>Default adjusts text for a dark header background.</HintText>
        <CheckboxField
          label="Show logo"
          value={showLogo}
          onChange={(show_logo) => changeHeader({ show_logo })}
        />
        {showLogo && (
          <>
            <FieldGrid columns={2}>
              <NumberField
                label="Logo width (px)"
                reportsOnBlur
                min={32}
                max={320}
                valueIfEmpty={88}
                value={design.logo_width ?? DESIGN_DEFAULTS.logo_width}
                onChange={(logo_width) => onChange({ logo_width })}
              />
              <SelectField
                label="Logo alignment"
                options={ALIGNS}
                value={logoAlign ?? align}
                onChange={(logo_align) => changeHeader({ logo_align })}
              />
            </FieldGrid>
            <HintText>
              Align within the logo column. Choose Logo above details to align across the header.
            </HintText>
          </>
        )}
        {LINES.map(({ name, label, maxLength, placeholder }) => {
          // Size and visibility come from the settings that were read, not from the raw header. A
          // line without its own alignment shows "Follow header layout"; choosing that option
          // stores the word `inherit` and doesn't remove the field. Hiding a line changes only its
          // `show_` field, so its text, size and alignment are there again when it is shown.
          const { isShown, size, align: lineAlign } = getLine(name)
          return (
            <div key={name}>
              <CheckboxField
                label={`Show ${label.toLowerCase()}`}
                value={isShown}
                onChange={(isOn) => changeHeader({ [`show_${name}`]: isOn })}
              />
              {isShown && (
                <FieldGrid columns={2}>
                  <SaveOnBlurField
                    name={`header ${name}`}
                    className="qv-field-wide"
                    label={`${label} on this template`}
                    placeholder={placeholder}
                    maxLength={maxLength}
                    multiline={name === 'address'}
                    value={typeof header[name] === 'string' ? header[name] : ''}
                    onSave={(text) => changeHeader({ [name]: text })}
                  />
                  {renderNumberField(`${name}_size`, `${label} size (pt)`, size, {
                    min: 6,
                    max: 72,
                    step: 0.5,
                    valueIfEmpty: DEFAULT_LINE_SIZES[name],
                  })}
                  <SelectField
                    label={`${label} alignment`}
                    options={LINE_ALIGNS}
                    value={lineAlign ?? 'inherit'}
                    onChange={(chosen) => changeHeader({ [`${name}_align`]: chosen })}
                  />
                </FieldGrid>
              )}
            </div>
          )
        })}
        {/* The divider is stored as `rule`. */}
        <CheckboxField
          label="Show header divider"
          value={divider.isShown}
          onChange={(show_rule) => changeHeader({ show_rule })}
        />
        {divider.isShown && (
          <FieldGrid columns={2}>
            {renderNumberField('rule_width', 'Divider width (%)', divider.width, {
              min: 10,
              max: 100,
              valueIfEmpty: 100,
            })}
            {renderNumberField('rule_thickness', 'Divider thickness (px)', divider.thickness, {
              min: 1,
              max: 8,
              step: 0.5,
              valueIfEmpty: 2,
            })}
            <SelectField
              label="Divider alignment"
              options={ALIGNS}
              value={divider.align}
              onChange={(rule_align) => changeHeader({ rule_align })}
            />
          </FieldGrid>
        )}
        <HintText>
          Blank fields use company details. Overrides only affect this template. For padding around
          the header, open Sections, tables & colors → Header.
        </HintText>
      </Section>
    </>
  )
}

/**
 * Limits that are spread into a `NumberField`. They depend on the setting: text sizes, for
 * example, go from 6 to 72 in steps of 0.5.
 */
interface NumberRange {
  min: number
  max: number
  step?: number
  /**
   * Required here, unlike in the custom paddings of `ContainerStyleEditor`, where an empty field
   * means that the value is inherited.
   */
  valueIfEmpty: number
}
