/*
 * Edits the template-wide container styles and table colors of a design. Values are read from
 * `design`, and each edit is passed to `onChange` as a change to just one design field,
 * `containers` or `table_style`. Such a field is an object that is passed on as a whole, so every
 * edit copies the entries it doesn't touch. Resets take their values from `companyStyle`, or an
 * empty object if there are none.
 */
import { Button, HintText, Section } from '../../../../kit/ui/index.ts'
import { DESIGN_DEFAULTS } from '../page/design.ts'
import type { Design, ContainerName, TableStyle } from '../page/readDesign.ts'
import { ColorField } from './ColorField.tsx'
import { ContainerStyleEditor } from './ContainerStyleEditor.tsx'
import type { DesignControlsProps } from './useTemplateAppearance.ts'

/** Fields for the colors and borders of blocks and tables. */
export function ContainerStyleControls(
  props: DesignControlsProps & { companyStyle: Design | null },
) {
  const { design, onChange, companyStyle } = props
  // The defaults only fill the swatches here; they aren't written to the design.
  const { accent = DESIGN_DEFAULTS.accent, text_color = DESIGN_DEFAULTS.text_color } = design
  const { containers = {}, table_style = {} } = design
  return (
    <>
      <HintText>
        Set the starting appearance for this template. To change one section, use its Appearance
        controls in Add details.
      </HintText>
      {CONTAINERS.map(({ name, label }) => {
        // Replaces the complete style of one container and keeps the others. For example, a new
        // header style leaves `sections` and `footer` as they were.
        const setContainerStyle = (style: object) =>
          onChange({ containers: { ...containers, [name]: style } })
        return (
          <Section
            key={name}
            title={label}
            className="qv-section-quiet"
            hidesTitleFromAssistant
            mountOnOpen
          >
            <ContainerStyleEditor
              value={containers[name] ?? {}}
              swatches={[accent, text_color, '#ffffff']}
              onChange={setContainerStyle}
              onReset={() => setContainerStyle(companyStyle?.containers?.[name] ?? {})}
            />
          </Section>
        )
      })}
      <Section title="Tables" className="qv-section-quiet" hidesTitleFromAssistant mountOnOpen>
        {TABLE_COLORS.map(({ name, label }) => (
          <ColorField
            key={name}
            label={label}
            value={table_style[name]}
            swatches={[accent, '#ffffff', '#f3f4f6']}
            onChange={(color) => {
              // Clearing a color removes its field.
              const { [name]: _, ...others } = table_style
              // `others` carries the remaining colors along. With a header background and a row
              // color set, clearing the row color passes on an object with just the header
              // background.
              onChange({ table_style: color ? { ...others, [name]: color } : others })
            }}
          />
        ))}
        <div>
          <Button
            tone="quiet"
            size="small"
            onClick={() => onChange({ table_style: companyStyle?.table_style ?? {} })}
          >
            Reset table colors
          </Button>
        </div>
      </Section>
    </>
  )
}

/**
 * The names are keys of `design.containers`, and the order here is the order on screen.
 */
const CONTAINERS: readonly { name: ContainerName; label: string }[] = [
  { name: 'sections', label: 'All sections' },
  { name: 'header', label: 'Header' },
  { name: 'footer', label: 'Footer' },
]

/**
 * The names are keys of `design.table_style`.
 */
const TABLE_COLORS: readonly { name: keyof TableStyle; label: string }[] = [
  { name: 'header_bg', label: 'Table header background' },
  { name: 'header_text', label: 'Table header text' },
  { name: 'row_bg', label: 'Table rows' },
  { name: 'alternate_bg', label: 'Alternating rows' },
  { name: 'border_color', label: 'Table borders' },
]
