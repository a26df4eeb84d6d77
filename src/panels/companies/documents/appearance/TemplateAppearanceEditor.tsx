import { useState } from 'react'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import { bindFields, useLoad } from '../../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  ErrorNotices,
  Field,
  FieldGrid,
  FieldGroup,
  HintText,
  NumberField,
  RangeField,
  Section,
  SelectField,
  useIsPhone,
} from '../../../../kit/ui/index.ts'
import { emitAppEvent } from '../../../../lib/events.ts'
import { SaveOnBlurField } from '../blocks/fields.tsx'
import { DESIGN_DEFAULTS, type Design, type Scope, type TableStyle } from '../page/design.ts'
import { loadFontsAndCompanyStyle, removeArtwork } from './appearance.ts'
import { TemplateArtworkCards } from './TemplateArtworkCards.tsx'
import { BrandKitControls } from './BrandKitControls.tsx'
import { ColorField, ColorPicker } from './ColorField.tsx'
import { ContainerStyleEditor } from './ContainerStyleEditor.tsx'
import { FontControls } from './FontControls.tsx'
import { DocumentHeaderControls } from './DocumentHeaderControls.tsx'
import type { Appearance } from './useTemplateAppearance.ts'

interface AppearanceEditorProps {
  companyId: number
  templateId: number
  appearance: Appearance
  hasFontError: boolean
  onClose: () => void
}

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
const FITS = [
  { value: 'cover', label: 'Fill page' },
  { value: 'contain', label: 'Show entire image' },
] as const
const SCOPES: readonly { scope: Scope; label: string }[] = [
  { scope: 'sections', label: 'All sections' },
  { scope: 'header', label: 'Header' },
  { scope: 'footer', label: 'Footer' },
]
const TABLE_COLORS: readonly { name: keyof TableStyle; label: string }[] = [
  { name: 'header_bg', label: 'Table header background' },
  { name: 'header_text', label: 'Table header text' },
  { name: 'row_bg', label: 'Table rows' },
  { name: 'alternate_bg', label: 'Alternating rows' },
  { name: 'border_color', label: 'Table borders' },
]

/**
 * The step "Make it yours" of the document builder: fonts, colors, letterhead and images of a
 * template.
 */
export function TemplateAppearanceEditor(props: AppearanceEditorProps) {
  const { companyId, templateId, appearance, hasFontError, onClose } = props
  const { design, change, saving, dirty, action } = appearance
  const resources = useLoad(['document design', companyId], (signal) =>
    loadFontsAndCompanyStyle(companyId, signal),
  )
  const { companyStyle = null, hasCreatives = false } = resources.data ?? {}
  const [wasSaved, setWasSaved] = useState(false)
  // Hide links to the Creatives studio on phones, because it isn't available there.
  const isPhone = useIsPhone()
  usePanelAdapter({
    view: 'template_appearance',
    selected: { company_id: companyId, template_id: templateId },
    loading: saving,
  })
  const handleAppearanceSaved = () => {
    setWasSaved(true)
    // Reload the company's default style, because saving may have changed it, too.
    void resources.reload()
  }
  const saveAppearance = async (...artwork: Parameters<Appearance['save']>) => {
    setWasSaved(false)
    if (await appearance.save(...artwork)) handleAppearanceSaved()
  }
  return (
    <div className="qv-appearance">
      <div className="qv-company-bar">
        <h3>Make it yours</h3>
        <Button size="small" disabled={saving} onClick={onClose}>
          Done
        </Button>
      </div>
      <HintText>Preview your company style, then save it to this reusable template.</HintText>
      <ErrorNotices action={action} />
      {hasCreatives && <BrandKitControls companyId={companyId} appearance={appearance} />}
      <CheckboxField
        label="Use this as the company starting style for new templates"
        value={appearance.isDefault}
        disabled={saving}
        onChange={appearance.setDefault}
      />
      {companyStyle && (
        <div>
          <Button
            size="small"
            disabled={saving}
            onClick={() => change(removeArtwork(companyStyle))}
          >
            Apply company colors & fonts
          </Button>
        </div>
      )}
      <FieldGroup label="Appearance" hideLabel disabled={saving} className="qv-appearance-groups">
        <Section title="Fonts & text" initiallyOpen isTitleForAssistant={false}>
          <FontControls design={design} onChange={change} resources={resources} />
        </Section>
        <Section title="Page & background" isTitleForAssistant={false} mountOnOpen>
          <PageStyleControls design={design} onChange={change} />
        </Section>
        <Section title="Sections, tables & colors" isTitleForAssistant={false} mountOnOpen>
          <ContainerStyleControls design={design} companyStyle={companyStyle} onChange={change} />
        </Section>
        <Section title="Logo, artwork & footer" isTitleForAssistant={false} mountOnOpen>
          <TemplateArtworkCards
            companyId={companyId}
            templateId={templateId}
            appearance={appearance}
            hasCreatives={hasCreatives}
            onChange={(artwork) => void saveAppearance(artwork)}
            onSaved={(template) => {
              appearance.replaceTemplate(template)
              handleAppearanceSaved()
            }}
          />
          <DocumentHeaderControls design={design} onChange={change} />
          <PrintedHeaderFooterControls design={design} onChange={change} />
        </Section>
      </FieldGroup>
      <footer data-qv-foot="">
        <Button
          tone="primary"
          busy={saving}
          disabled={hasFontError}
          onClick={() => void saveAppearance()}
        >
          {saving ? 'Saving…' : 'Save appearance'}
        </Button>
        <span role="status">
          {wasSaved && !dirty
            ? 'Appearance saved.'
            : 'Existing documents keep their saved appearance.'}
        </span>
      </footer>
      {hasCreatives && !isPhone && (
        <div>
          <Button
            tone="quiet"
            size="small"
            disabled={saving || dirty}
            onClick={() => emitAppEvent('quorvin:open-creatives')}
          >
            More design control in Creatives
          </Button>
          <HintText>
            Open Templates → Company Templates to adapt a design copy. Return here to choose saved
            header, footer or background artwork. Your native pricing and customer fields stay in
            this document.
          </HintText>
        </div>
      )}
    </div>
  )
}

export interface DesignControlsProps {
  design: Design
  onChange: Appearance['change']
}

function PageStyleControls({ design, onChange }: DesignControlsProps) {
  const { background_opacity = DESIGN_DEFAULTS.background_opacity } = design
  const field = bindFields(design, onChange)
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
            {...field('background_opacity')}
            value={background_opacity}
            format={(value) => `${value}%`}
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

function ContainerStyleControls(props: DesignControlsProps & { companyStyle: Design | null }) {
  const { design, onChange, companyStyle } = props
  const { accent = DESIGN_DEFAULTS.accent, text_color = DESIGN_DEFAULTS.text_color } = design
  const { containers = {}, table_style = {} } = design
  return (
    <>
      <HintText>
        Set the starting appearance for this template. To change one section, use its Appearance
        controls in Add details.
      </HintText>
      {SCOPES.map(({ scope, label }) => {
        const setContainerStyle = (style: object) =>
          onChange({ containers: { ...containers, [scope]: style } })
        return (
          <Section
            key={scope}
            title={label}
            className="qv-section-quiet"
            isTitleForAssistant={false}
            mountOnOpen
          >
            <ContainerStyleEditor
              value={containers[scope] ?? {}}
              swatches={[accent, text_color, '#ffffff']}
              onChange={setContainerStyle}
              onReset={() => setContainerStyle(companyStyle?.containers?.[scope] ?? {})}
            />
          </Section>
        )
      })}
      <Section title="Tables" className="qv-section-quiet" isTitleForAssistant={false} mountOnOpen>
        {TABLE_COLORS.map(({ name, label }) => (
          <ColorField
            key={name}
            label={label}
            value={table_style[name]}
            swatches={[accent, '#ffffff', '#f3f4f6']}
            onChange={(color) => {
              const { [name]: _, ...others } = table_style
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

const NO_HOST = { onTyping: () => {} }

function PrintedHeaderFooterControls({ design, onChange }: DesignControlsProps) {
  return (
    <>
      <SaveOnBlurField
        host={NO_HOST}
        name="footer_text"
        label="Footer text"
        maxLength={300}
        value={design.footer_text ?? ''}
        onCommit={(footer_text) => onChange({ footer_text })}
      />
      <CheckboxField
        label="Repeat header graphic on printed pages"
        value={design.header_scope === 'all'}
        onChange={(all) => onChange({ header_scope: all ? 'all' : 'first' })}
      />
      <CheckboxField
        label="Repeat footer on printed pages"
        value={design.footer_scope === 'all'}
        onChange={(all) => onChange({ footer_scope: all ? 'all' : 'last' })}
      />
      <CheckboxField
        label="Print page numbers"
        value={design.page_numbers !== false}
        onChange={(page_numbers) => onChange({ page_numbers })}
      />
      <HintText>
        For repeating artwork and page numbers, use Print / Save as PDF in Chrome or Edge.
      </HintText>
    </>
  )
}
