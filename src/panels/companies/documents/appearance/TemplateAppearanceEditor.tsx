/*
 * Lays out the appearance form of one template around the `appearance` object from the parent,
 * which carries the design, its `dirty` and `saving` flags and the save function. The style fields
 * change the design through `changeDesign` and leave it unsaved. The save button and a changed
 * image both go through `saveAppearance`. Artwork from Creatives arrives already saved, so it
 * skips that request and joins in at the follow-up. The options loaded for the company decide
 * which fonts, company style and Creatives controls are offered.
 */
import { useState } from 'react'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import { useLoad } from '../../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  ErrorNotices,
  FieldGroup,
  HintText,
  Section,
  useIsPhone,
} from '../../../../kit/ui/index.ts'
import { emitAppEvent } from '../../../../lib/events.ts'
import type { OpenTemplate } from '../records.ts'
import { loadDesignOptions, type ArtworkChange } from './appearance.ts'
import { getDesignWithoutArtwork } from './designChanges.ts'
import { TemplateArtworkCards } from './TemplateArtworkCards.tsx'
import { BrandKitControls } from './BrandKitControls.tsx'
import { FontControls } from './FontControls.tsx'
import { DocumentHeaderControls } from './DocumentHeaderControls.tsx'
import type { Appearance } from './useTemplateAppearance.ts'
import { PageStyleControls } from './PageStyleControls.tsx'
import { ContainerStyleControls } from './ContainerStyleControls.tsx'
import { PrintedHeaderFooterControls } from './PrintedHeaderFooterControls.tsx'

interface AppearanceEditorProps {
  companyId: number
  templateId: number
  appearance: Appearance
  /**
   * Disables the save button while it's true.
   */
  hasFontError: boolean
  /** Called when a design from the Creatives studio was added, with the updated template. */
  onTemplateSaved: (template: OpenTemplate) => void
  onClose: () => void
}

/**
 * The step "Make it yours" of the document builder: fonts, colors, letterhead and images of a
 * template.
 */
export function TemplateAppearanceEditor(props: AppearanceEditorProps) {
  const { companyId, templateId, appearance, hasFontError, onTemplateSaved, onClose } = props
  const { design, changeDesign, saving, dirty, action } = appearance
  // One load serves the font list, the company style and the check for Creatives. Its loading
  // state and errors are shown by `FontControls`, which gets the whole load object and not just
  // the data.
  const designOptions = useLoad(['document design', companyId], (signal) =>
    loadDesignOptions(companyId, signal),
  )
  // Until the options have loaded, these defaults hide the button for the company style and the
  // controls for Creatives.
  const { companyStyle = null, hasCreatives = false } = designOptions.data ?? {}
  const [hasLastSaveSucceeded, setLastSaveSucceeded] = useState(false)
  // The next edit makes `dirty` true and so takes away the message 'Appearance saved.', without
  // anyone having to reset the flag.
  const isSavedAndUnchanged = hasLastSaveSucceeded && !dirty
  // Hide links to the Creatives studio on phones, because it isn't available there.
  const isPhone = useIsPhone()
  // A running save is reported to the panel as loading, together with the company and template
  // being edited.
  usePanelAdapter({
    view: 'template_appearance',
    selected: { company_id: companyId, template_id: templateId },
    loading: saving,
  })
  // The follow-up for both ways of saving: the form's own request, and artwork from Creatives that
  // was saved elsewhere.
  const handleAppearanceSaved = () => {
    setLastSaveSucceeded(true)
    // Reload the company's default style, because saving may have changed it, too.
    void designOptions.reload()
  }
  // The flag is cleared first, so that the message of an earlier save is gone while this one runs
  // and doesn't come back if it fails. The follow-up runs only if `save` resolves to a truthy
  // value. The save button passes no artwork; an image change passes its slot and fields.
  const saveAppearance = async (artwork?: ArtworkChange) => {
    setLastSaveSucceeded(false)
    if (await appearance.save(artwork)) handleAppearanceSaved()
  }
  // While saving, the field group is disabled as a whole, so that its fields can't change the
  // design during the request. The button that opens Creatives is also disabled while there are
  // unsaved changes, and so is choosing Creatives artwork in the cards.
  return (
    <div className="qv-appearance">
      <div className="qv-company-bar">
        <h3>Make it yours</h3>
        <Button size="small" disabled={saving} onClick={onClose}>
          Done
        </Button>
      </div>
      <HintText>Preview your company style, then save it to this reusable template.</HintText>
      <ErrorNotices actionRunner={action} />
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
            onClick={() => changeDesign(getDesignWithoutArtwork(companyStyle))}
          >
            Apply company colors & fonts
          </Button>
        </div>
      )}
      <FieldGroup label="Appearance" hideLabel disabled={saving} className="qv-appearance-groups">
        <Section title="Fonts & text" initiallyOpen hidesTitleFromAssistant>
          <FontControls design={design} onChange={changeDesign} designOptions={designOptions} />
        </Section>
        <Section title="Page & background" hidesTitleFromAssistant mountOnOpen>
          <PageStyleControls design={design} onChange={changeDesign} />
        </Section>
        <Section title="Sections, tables & colors" hidesTitleFromAssistant mountOnOpen>
          <ContainerStyleControls
            design={design}
            companyStyle={companyStyle}
            onChange={changeDesign}
          />
        </Section>
        <Section title="Logo, artwork & footer" hidesTitleFromAssistant mountOnOpen>
          <TemplateArtworkCards
            companyId={companyId}
            templateId={templateId}
            appearance={appearance}
            hasCreatives={hasCreatives}
            onArtworkChange={(artwork) => void saveAppearance(artwork)}
            onCreativesArtworkSaved={(template) => {
              // The parent gets the updated template before the success message is set and the
              // options are reloaded. Calling `saveAppearance` here would send a second, needless
              // save.
              onTemplateSaved(template)
              handleAppearanceSaved()
            }}
          />
          <DocumentHeaderControls design={design} onChange={changeDesign} />
          <PrintedHeaderFooterControls design={design} onChange={changeDesign} />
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
          {isSavedAndUnchanged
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
