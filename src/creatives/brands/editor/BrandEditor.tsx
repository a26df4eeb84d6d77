/*
 * Lays out the whole form of the open brand kit, from the name and assets down to the footer with
 * its save button. The sections don't receive the kit as props: they read their part of the draft
 * from the shared editor and send changes back to it. `BrandEditor` itself reads just the saved
 * name and whether the draft is stored, so the text being typed isn't its concern. It also links
 * two distant sections: a click in the typography section raises a counter that signals the font
 * upload section to open, and a counter gives a new signal even on a repeated click.
 */
import { useEffect, useRef, useState } from 'react'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import {
  Button,
  FieldGrid,
  Notice,
  Section,
  SelectField,
  TextAreaField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { focusRememberedRow } from '../../kit/focusRememberedRow.ts'
import { useCompanies } from '../../companiesAndProjects.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { DesignQuestionnaire } from '../questionnaire/DesignQuestionnaire.tsx'
import { useBrandKitActions, useKitDraft, useKitEditorState } from '../brandKitEditor.ts'
import { BrandAssetSections } from './BrandAssetSections.tsx'
import { BrandKitFooter } from './BrandKitFooter.tsx'
import { BrandPaletteSection } from './BrandPaletteSection.tsx'
import { BrandGuidelineImport } from './BrandGuidelineImport.tsx'
import { TextFields } from './TextFields.tsx'
import { TypographySection } from './TypographySection.tsx'
import { FontUploadSection } from './FontUploadSection.tsx'

/** The form of the open brand kit. */
export function BrandEditor({ shouldScrollIntoView }: { shouldScrollIntoView: boolean }) {
  const { busy } = useStudio()
  const { editor, confirmDiscard } = useBrandKitActions()
  // `savedName` is undefined for a kit that has never been saved, which selects the heading "New
  // brand kit". It is the stored name, so the heading doesn't follow the name field while the user
  // types.
  const { savedName, isDraftStored } = useKitEditorState(({ saved, isDraftStored }) => ({
    savedName: saved?.name,
    isDraftStored,
  }))
  /** Number of clicks on "Upload a licensed font". Each opens the section for uploading fonts. */
  const [fontUploadClickCount, setFontUploadClickCount] = useState(0)
  // The section is the target for scrolling and the heading the target for focus. The heading can
  // take focus from code because of its `tabIndex` of -1, which keeps it out of the Tab order.
  const container = useRef<HTMLElement>(null)
  const heading = useRef<HTMLHeadingElement>(null)
  // Runs after the elements exist, and again if `shouldScrollIntoView` changes, but not on
  // ordinary edits, which would pull the page back to the top of the form.
  useEffect(() => {
    if (!shouldScrollIntoView) return
    // The list of kits is between the button that was clicked and the editor, so scroll down to the
    // editor.
    heading.current?.focus({ preventScroll: true })
    // Focus was moved with `preventScroll`, so this is the one scroll that happens. A focus that
    // scrolled by itself would jump to the heading before this animation could start.
    container.current?.scrollIntoView({ behavior: getScrollBehavior() })
  }, [shouldScrollIntoView])
  return (
    <section ref={container} className="qv-brand-editor" data-panel-section="Brand kit editor">
      <Toolbar>
        <h3 ref={heading} tabIndex={-1} className="qv-brand-heading">
          {savedName === undefined ? 'New brand kit' : 'Edit brand kit'}
          <span className="qv-hidden-text"> {savedName}</span>
        </h3>
        <Button
          tone="quiet"
          size="small"
          disabled={busy}
          onClick={() => {
            // If the user declines, the editor stays open with the draft as it was. The question
            // must come before `close`.
            if (!confirmDiscard()) return
            editor.close()
            // Follows the closing, so that keyboard users continue from the list and not from a
            // button of the closed editor.
            focusRememberedRow()
          }}
        >
          Close editor
        </Button>
      </Toolbar>
      {!isDraftStored && (
        <Notice tone="warning">
          Your browser can’t store this draft. Save it before you leave the page.
        </Notice>
      )}
      <BrandNameAndCompanyFields />
      <BrandAssetSections />
      <BrandPaletteSection />
      <TypographySection onUploadFont={() => setFontUploadClickCount((count) => count + 1)} />
      <Section title="Brand rules · do’s & don’ts">
        <TextFields group="guidelines" />
      </Section>
      <Section title="Voice & core messaging">
        <TextFields group="messaging" />
      </Section>
      <FontUploadSection openSignal={fontUploadClickCount} />
      <BrandQuestionnaire />
      <BrandNotes />
      <BrandGuidelineImport />
      <BrandKitFooter />
    </section>
  )
}

/** Value of the "no company" option in the company field of a brand kit. */
const NO_COMPANY = 0

/**
 * The company field works with numbers, whereas the kit stores null for "no company". `NO_COMPANY`
 * stands for null in the field, and `id || null` turns the 0 back into null on a change.
 */
function BrandNameAndCompanyFields() {
  const { editor } = useBrandKitActions()
  // Kept apart from the `companies` fallback, because an empty array alone couldn't tell "still
  // loading" from "loaded, but without this company".
  const loadedCompanies = useCompanies()
  const companies = loadedCompanies ?? []
  const { name, company_id } = useKitDraft((kit) => ({
    name: kit.name,
    company_id: kit.company_id,
  }))
  // True if the kit links a company that isn't in the list. The field then gets an extra option,
  // so that its value has a matching entry: for company 7 it reads "Loading…" at first and "Linked
  // company #7" if the loaded list lacks it. A kit without a company needs no such option.
  const isCompanyUnknown = company_id !== null && !companies.some(({ id }) => id === company_id)
  return (
    <FieldGrid columns={2}>
      <TextField
        label="Brand / client name"
        assistantFieldName="creative_brand_name"
        maxLength={190}
        value={name}
        onChange={(name) => editor.change({ name })}
      />
      <SelectField
        label="Company / client"
        assistantFieldName="creative_brand_company"
        value={company_id ?? NO_COMPANY}
        onChange={(id) => editor.change({ company_id: id || null })}
        options={[
          { value: NO_COMPANY, label: 'Personal brand / unassigned' },
          ...(isCompanyUnknown
            ? [
                {
                  value: company_id,
                  label: loadedCompanies ? `Linked company #${company_id}` : 'Loading…',
                },
              ]
            : []),
          ...companies.map((company) => ({ value: company.id, label: company.company_name })),
        ]}
      />
    </FieldGrid>
  )
}

/**
 * Separate from `BrandEditor` so that the subscription to the answers belongs to this component.
 * The questionnaire hands back the complete set of answers, which replaces the old one in the
 * draft.
 */
function BrandQuestionnaire() {
  const { editor } = useBrandKitActions()
  const answers = useKitDraft(({ questionnaire }) => questionnaire)
  return (
    <DesignQuestionnaire
      value={answers}
      onChange={(questionnaire) => editor.change({ questionnaire })}
    />
  )
}

/**
 * Reads only the notes from the draft, so typing here concerns this component and not the whole
 * form.
 */
function BrandNotes() {
  const { editor } = useBrandKitActions()
  const notes = useKitDraft((kit) => kit.notes)
  return (
    <Section title="Additional brand notes">
      <TextAreaField
        label="Brand notes"
        rows={4}
        maxLength={12_000}
        value={notes}
        onChange={(notes) => editor.change({ notes })}
      />
    </Section>
  )
}
