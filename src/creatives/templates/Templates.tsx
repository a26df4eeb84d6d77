/*
 * Renders the tab from which a new design starts, and holds the state that its sections share: the
 * open library, the format category, the company and the brand kit for the next design. The
 * component passes `startDesign` and `runExclusive` down through `TemplatesContext`. `startDesign`
 * applies the chosen kit to a document before handing it to the studio, so that callers don't need
 * to know about kits. Requests from other tabs arrive through `useTabTarget` and lead to the
 * starter templates.
 */
import { useState } from 'react'
import { Button, HelpTrigger, PanelTabs, SecondarySections, Toolbar } from '../../kit/ui/index.ts'
import { NO_KIT, useSavedBrandKit } from '../brands/useSavedBrandKit.ts'
import { applyBrandKit } from '../document/applyBrandKit.ts'
import { DESIGN_FORMATS, type DesignFormatKey } from '../document/formats.ts'
import type { TabProps } from '../panel/defineTab.ts'
import { useTabTarget, useStudio } from '../panel/useStudio.ts'
import { useExclusiveTabAction } from '../panel/useExclusiveTabAction.ts'
import { AddTemplateSection } from './library/AddTemplateSection.tsx'
import { CompanyTemplates } from './library/CompanyTemplates.tsx'
import { NO_COMPANY } from './library/companyTemplates.ts'
import { MyTemplates } from './library/MyTemplates.tsx'
import {
  TEMPLATE_LIBRARY_NAMES,
  TEMPLATE_LIBRARIES,
  type TemplateLibraryName,
} from './templateLibraries.ts'
import { NextLayoutBrandSection } from './NextLayoutBrandSection.tsx'
import { StarterTemplates } from './starters/StarterTemplates.tsx'
import { TemplatesContext, type TemplateActions } from './useTemplateActions.ts'
import './templates.css'

const PLAN_PROMPT =
  'Help me choose a layout for what I want to create. Ask what I am making, who it is for and where I will use it, then suggest a suitable template format and style.'

/**
 * Narrows a plain string to a known format key by looking it up in `DESIGN_FORMATS`, so an unknown
 * category never gets into the `category` state.
 */
const isDesignFormatKey = (key: string): key is DesignFormatKey =>
  DESIGN_FORMATS.some((format) => format.key === key)

/** The "Templates" tab, where the user starts a new design from a template. */
export default function Templates(_: TabProps) {
  const { busy, prefillChat, startEditableLayout } = useStudio()
  const runTabAction = useExclusiveTabAction('Templates')
  const [library, setLibrary] = useState<TemplateLibraryName>('Starter Templates')
  // Kept here rather than in the starter list because `AddTemplateSection` uses it as its default
  // format too, and because it has to survive the remounts of that list.
  const [category, setCategory] = useState<DesignFormatKey>('social')
  /**
   * Number of times another tab has asked for the starter templates. Each request remounts their
   * list, because its search and its other filters could hide the requested category.
   */
  const [starterRequestCount, setStarterRequestCount] = useState(0)
  // Kept here because `CompanyTemplates` unmounts when another library is shown. The chosen
  // company is still set when the user comes back.
  const [companyId, setCompanyId] = useState(NO_COMPANY)
  const [selectedKitId, setSelectedKitId] = useState(NO_KIT)
  const { listEntry, kitLoad } = useSavedBrandKit(selectedKitId)
  // Without a list entry, no kit is selected, or the selected one was deleted.
  const brand = listEntry && kitLoad.data?.data
  // An unknown category leaves the current one in place, but the library still switches and the
  // list still remounts. For example, a request for `social` while `social` is already selected
  // changes no category, yet the count goes from 0 to 1 and the list starts afresh.
  useTabTarget('Templates', ({ category: requestedCategory }) => {
    setLibrary('Starter Templates')
    if (isDesignFormatKey(requestedCategory)) setCategory(requestedCategory)
    setStarterRequestCount((count) => count + 1)
  })
  // `brand` is undefined when no kit is selected and as long as the kit's data isn't there. The
  // document then goes to the studio unchanged.
  const startDesign: TemplateActions['startDesign'] = (document, templateColors) => {
    if (!brand) return startEditableLayout(document)
    // Stays undefined when the caller passes no template colors, so `applyBrandKit` gets either a
    // complete object or nothing.
    const previousColors = templateColors && { colors: templateColors }
    return startEditableLayout(applyBrandKit(document, brand, previousColors))
  }
  // The callback given to `runTabAction` returns nothing, so the result is carried out through a
  // variable of the enclosing function. It stays null if `runTabAction` resolves without `work`
  // having finished, so callers have to handle null.
  async function runExclusive<Result>(work: () => Promise<Result>): Promise<Result | null> {
    let result: Result | null = null
    await runTabAction(async () => {
      result = await work()
    })
    return result
  }

  // The context surrounds the brand section as well as the libraries. One library is mounted at a
  // time, so state that a library keeps for itself is lost on a switch.
  return (
    <TemplatesContext value={{ startDesign, runExclusive }}>
      <Toolbar className="qv-template-libraries">
        <PanelTabs
          label="Template libraries"
          value={library}
          onChange={setLibrary}
          options={TEMPLATE_LIBRARY_NAMES.map((value) => ({ value, label: value }))}
          disabled={busy}
        />
        <HelpTrigger variant="assistant-help" title={TEMPLATE_LIBRARIES[library].helpTitle}>
          {TEMPLATE_LIBRARIES[library].helpTexts.map((text) => (
            <p key={text}>{text}</p>
          ))}
        </HelpTrigger>
        <Button
          size="small"
          icon="sparkles"
          disabled={busy}
          onClick={() => prefillChat(PLAN_PROMPT)}
        >
          Help me choose a layout
        </Button>
      </Toolbar>
      <SecondarySections>
        <NextLayoutBrandSection
          brand={brand}
          onSelectKit={setSelectedKitId}
          startDesign={startDesign}
        />
        {library === 'My Templates' && <AddTemplateSection defaultFormatKey={category} />}
      </SecondarySections>
      {library === 'My Templates' && <MyTemplates />}
      {library === 'Company Templates' && (
        <CompanyTemplates companyId={companyId} onCompanyChange={setCompanyId} />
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
