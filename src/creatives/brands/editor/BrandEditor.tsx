import { useEffect, useRef, useState } from 'react'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import {
  Button,
  FieldGrid,
  HintText,
  Notice,
  downloadOrShareBlob,
  Section,
  SelectField,
  TextAreaField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { toObjectOrEmpty } from '../../../lib/read.ts'
import { readBrandKit } from '../../document/readBrandKit.ts'
import { loadWorkspaceItem } from '../../items/loadWorkspaceItem.ts'
import { useItemSaveHandler } from '../../items/useItemSaveHandler.ts'
import { focusRememberedRow } from '../../kit/focusRememberedRow.ts'
import { SaveButton } from '../../kit/SaveButton.tsx'
import { useFontCatalog } from '../../kit/useFontCatalog.ts'
import { useCompanies } from '../../companiesAndProjects.ts'
import { useOpenDesignState, useStudio, useStudioCore } from '../../panel/useStudio.ts'
import { applyBrandToOpenDesign } from '../applyBrandToOpenDesign.ts'
import { buildBrandKitArchive } from '../archive/archive.ts'
import { DesignQuestionnaire } from '../questionnaire/DesignQuestionnaire.tsx'
import { useBrandKitActions, useKitDraft, useKitEditorState } from '../brandKitEditor.ts'
import { BrandAssetSections } from './BrandAssetSections.tsx'
import { BrandPaletteSection } from './BrandPaletteSection.tsx'
import { BrandGuidelineImport } from './BrandGuidelineImport.tsx'
import { TextFields } from './TextFields.tsx'
import { TypographySection } from './TypographySection.tsx'
import { FontUploadSection } from './FontUploadSection.tsx'

/** The form of the open brand kit. */
export function BrandEditor({ shouldScrollIntoView }: { shouldScrollIntoView: boolean }) {
  const { busy } = useStudio()
  const { editor, confirmDiscard } = useBrandKitActions()
  const { savedName, isDraftStored } = useKitEditorState(({ saved, isDraftStored }) => ({
    savedName: saved?.name,
    isDraftStored,
  }))
  /** Number of clicks on "Upload a licensed font". Each opens the section for uploading fonts. */
  const [fontUploadClickCount, setFontUploadClickCount] = useState(0)
  const container = useRef<HTMLElement>(null)
  const heading = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    if (!shouldScrollIntoView) return
    // The list of kits is between the button that was clicked and the editor, so scroll down to the
    // editor.
    heading.current?.focus({ preventScroll: true })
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
            if (!confirmDiscard()) return
            editor.close()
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

function BrandNameAndCompanyFields() {
  const { editor } = useBrandKitActions()
  const loadedCompanies = useCompanies()
  const companies = loadedCompanies ?? []
  const { name, company_id } = useKitDraft((kit) => ({
    name: kit.name,
    company_id: kit.company_id,
  }))
  const isUnknown = company_id !== null && !companies.some(({ id }) => id === company_id)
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
          ...(isUnknown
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

const DISCUSS_PROMPT =
  'Review the brand kit and Aesthetic Design Questionnaire shown in the Creatives panel. Suggest a clear design direction; do not invent missing answers.'

/** The buttons to save, export and apply the brand kit. */
function BrandKitFooter() {
  const { busy, toast, prefillChat } = useStudio()
  const core = useStudioCore()
  const { editor, runExclusive } = useBrandKitActions()
  const { isSaved, dirty } = useKitEditorState((state) => ({
    isSaved: state.saved !== null,
    dirty: state.dirty,
  }))
  const catalog = useFontCatalog()
  const hasDesign = useOpenDesignState(({ document }) => document !== null)
  const save = useItemSaveHandler('Brand kits', editor, runExclusive, SAVED_MESSAGE)
  const exportBrandKit = () =>
    runExclusive(async () => {
      const { saved } = editor.store.getState()
      if (!saved) return
      const exportPromise = downloadSavedBrandKit(saved.id, saved.revision)
      toast('Collecting your brand kit files…', 'info', exportPromise)
      const omissions = await exportPromise
      if (omissions.length === 0) toast(EXPORTED_MESSAGE)
      else toast(describeOmittedAssets(omissions), 'warning', 'until-dismissed')
    })
  const applyDraftToOpenDesign = () =>
    runExclusive(async () => {
      const { draft } = editor.store.getState()
      if (!draft) return
      await applyBrandToOpenDesign(core, draft, catalog)
      core.showTab('Designs')
      toast('Applied brand colors and fonts to unlocked objects. Review and save the draft.')
    })
  return (
    <>
      <HintText>
        Applying sets the canvas color and restyles unlocked objects with this palette and fonts.
        Review the draft, then Save. Choose approved logos and artwork directly from the brand
        selector in Designs. Company Documents can apply a kit in Branding and appearance. Video and
        3D can attach approved media from their reference boards.
      </HintText>
      <Toolbar className="qv-brand-save" data-qv-foot="">
        <SaveButton busy={busy} disabled={!dirty} onClick={save}>
          Save brand kit
        </SaveButton>
        <Button
          icon="download"
          disabled={busy || dirty || !isSaved}
          title={
            dirty
              ? 'Save changes before exporting'
              : 'Download a portable ZIP with guide, colors and original assets'
          }
          onClick={() => void exportBrandKit()}
        >
          Export brand kit
        </Button>
        <Button
          disabled={busy || dirty || !hasDesign}
          onClick={() => void applyDraftToOpenDesign()}
        >
          Apply to open design
        </Button>
        <Button
          tone="quiet"
          icon="sparkles"
          disabled={busy}
          onClick={() => prefillChat(DISCUSS_PROMPT)}
        >
          Discuss direction with Quorvin
        </Button>
      </Toolbar>
    </>
  )
}

const SAVED_MESSAGE = 'Brand kit saved. Existing designs keep their own snapshots.'
const EXPORTED_MESSAGE =
  'Brand kit exported: printable guide, colors, saved kit data and available original assets.'
const describeOmittedAssets = (omissions: readonly string[]) =>
  `Brand kit exported with ${omissions.length} omitted asset(s): ${omissions.join('; ')}. Full details are in README.txt.`

/** Downloads a saved brand kit as a ZIP archive. Returns the files that couldn't be included. */
async function downloadSavedBrandKit(id: number, revision: number): Promise<readonly string[]> {
  const item = await loadWorkspaceItem(id)
  if (item?.revision !== revision)
    throw new Error('This brand kit changed. Reopen it before exporting.')
  const kit = readBrandKit(toObjectOrEmpty(item.data))
  const { blob, filename, omissions } = await buildBrandKitArchive(kit, revision)
  await downloadOrShareBlob(blob, filename)
  return omissions
}
