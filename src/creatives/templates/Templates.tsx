import { useState } from 'react'
import {
  Button,
  HelpTrigger,
  PanelTabs,
  SecondarySections,
  Section,
  Toolbar,
} from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import { creativesApi } from '../api.ts'
import { loadBrandFonts } from '../brands/applyBrandToOpenDesign.ts'
import BrandKitPicker from '../brands/picker/BrandKitPicker.tsx'
import { NO_KIT, useSavedBrandKit } from '../brands/useSavedBrandKit.ts'
import { applyBrandKit } from '../document/applyBrandKit.ts'
import type { ResolvedBrandAsset } from '../document/brand.ts'
import { DESIGN_FORMATS, type DesignFormatKey } from '../document/formats.ts'
import { readDesign } from '../document/readDesign.ts'
import type { CreativeDocument } from '../document/records.ts'
import { useFontCatalog } from '../kit/useFontCatalog.ts'
import type { TabProps } from '../panel/defineTab.ts'
import { useRequestsFromOtherTabs, useStudio } from '../panel/useStudio.ts'
import { useExclusiveTabAction } from '../panel/useExclusiveTabAction.ts'
import { copyDocumentWithNewTitle } from './copyDocumentWithNewTitle.ts'
import { AddTemplateSection } from './library/AddTemplateSection.tsx'
import { CompanyTemplates } from './library/CompanyTemplates.tsx'
import { NO_COMPANY } from './library/companyTemplates.ts'
import { MyTemplates } from './library/MyTemplates.tsx'
import { StarterTemplates } from './starters/StarterTemplates.tsx'
import { TemplatesContext } from './useTemplates.ts'
import './templates.css'

/** The template libraries, in the order of their tabs, with their help. */
const LIBRARY_HELP = {
  'My Templates': {
    title: 'Using your templates',
    text: [
      'Save layouts you want to reuse. Each time, you’ll start a new design, and the template won’t change.',
      'Template artwork is a single image, so you can’t edit the text in it. Add editable text and shapes on top.',
    ],
  },
  'Company Templates': {
    title: 'Using company templates',
    text: [
      'Choose a company, then open a template as a separate design. Changing one doesn’t affect the other.',
      'Document sections become editable text in the company’s style, and tables are converted to text. Dynamic prices, signatures, and table styles stay in Company Documents. Saved Creatives layouts keep their artboards.',
      'Check page breaks, spacing and licensed fonts.',
    ],
  },
  'Starter Templates': {
    title: 'Using starter layouts',
    text: [
      'Layouts include sample artwork. The photos are only examples of what yours could look like.',
      'Animated ads use saved photos and text. Soundtracks and publishing ads are not included; for Yelp, export a still image for your photo placement.',
    ],
  },
} as const

export type TemplateLibrary = keyof typeof LIBRARY_HELP

const LIBRARIES = Object.keys(LIBRARY_HELP) as TemplateLibrary[]

const PLAN_PROMPT =
  'Help me choose a layout for what I want to create. Ask what I am making, who it is for and where I will use it, then suggest a suitable template format and style.'

const isDesignFormatKey = (key: string): key is DesignFormatKey =>
  DESIGN_FORMATS.some((format) => format.key === key)

/** The "Templates" tab, where the user starts a new design from a template. */
export default function Templates(_: TabProps) {
  const { busy, ask, startEditableLayout } = useStudio()
  const run = useExclusiveTabAction('Templates')
  const catalog = useFontCatalog()
  const [library, setLibrary] = useState<TemplateLibrary>('Starter Templates')
  const [category, setCategory] = useState<DesignFormatKey>('social')
  /**
   * Number of times another tab has asked for the starter templates. Each request remounts their
   * list.
   */
  const [starterRequestCount, setStarterRequestCount] = useState(0)
  const [company, setCompany] = useState(NO_COMPANY)
  const [selectedKitId, setSelectedKitId] = useState(NO_KIT)
  const { listEntry, kit } = useSavedBrandKit(selectedKitId)
  // Without a list entry, no kit is selected, or the selected one was deleted.
  const brand = listEntry && kit.data?.data
  useRequestsFromOtherTabs('Templates', ({ category: requestedCategory }) => {
    setLibrary('Starter Templates')
    if (isDesignFormatKey(requestedCategory)) setCategory(requestedCategory)
    setStarterRequestCount((count) => count + 1)
  })
  const startDesign = (document: CreativeDocument, colors?: readonly string[]) =>
    startEditableLayout(brand ? applyBrandKit(document, brand, colors && { colors }) : document)

  return (
    <TemplatesContext value={{ startDesign, run }}>
      <Toolbar className="qv-template-libraries">
        <PanelTabs
          label="Template libraries"
          value={library}
          onChange={setLibrary}
          options={LIBRARIES.map((value) => ({ value, label: value }))}
          disabled={busy}
        />
        <HelpTrigger family="assistant-help" title={LIBRARY_HELP[library].title}>
          {LIBRARY_HELP[library].text.map((text) => (
            <p key={text}>{text}</p>
          ))}
        </HelpTrigger>
        <Button size="small" icon="sparkles" disabled={busy} onClick={() => ask(PLAN_PROMPT)}>
          Help me choose a layout
        </Button>
      </Toolbar>
      <SecondarySections>
        <Section
          className="qv-section-quiet"
          title="Brand for the next layout"
          hint={brand?.name ?? 'Same as the template'}
        >
          <BrandKitPicker
            actionLabel="Use for next layout"
            currentName={brand?.name}
            disabled={busy}
            onApply={async ({ id, data }) => {
              await loadBrandFonts(data, catalog)
              setSelectedKitId(id)
            }}
            onDesign={async (asset) => {
              await startDesign(await loadBrandDesignCopy(asset))
            }}
          />
          {brand && (
            <div>
              <Button size="small" tone="quiet" onClick={() => setSelectedKitId(NO_KIT)}>
                Use the template’s style
              </Button>
            </div>
          )}
        </Section>
        {library === 'My Templates' && <AddTemplateSection format={category} />}
      </SecondarySections>
      {library === 'My Templates' && <MyTemplates />}
      {library === 'Company Templates' && (
        <CompanyTemplates company={company} onCompanyChange={setCompany} />
      )}
      {library === 'Starter Templates' && (
        <StarterTemplates
          key={starterRequestCount}
          category={category}
          onCategoryChange={setCategory}
        />
      )}
    </TemplatesContext>
  )
}

/**
 * Loads a saved design that a brand kit refers to. Throws if the design has changed since it was
 * added to the kit.
 */
async function loadBrandDesignCopy({
  design_id,
  revision,
}: ResolvedBrandAsset): Promise<CreativeDocument> {
  const design = readDesign(await creativesApi(path`designs/${design_id ?? 0}`))
  if (!design || design.revision !== revision)
    throw new Error('This saved design changed. Update its reference in Brand Kits first.')
  return copyDocumentWithNewTitle(design.document)
}
