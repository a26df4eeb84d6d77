import { useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { HintText } from '../../kit/ui/index.ts'
import type { TabProps } from '../panel/defineTab.ts'
import { useTabTarget, useStudio } from '../panel/useStudio.ts'
import { MockupLibrary } from './MockupLibrary.tsx'
import { MockupDetails } from './MockupDetails.tsx'
import { SiteTemplateEditor } from './site/SiteTemplateEditor.tsx'
import './mockups.css'

/**
 * The tab for clickable mockups of websites and apps. It shows the list of mockups, one of them, or
 * the templates for hosted websites.
 */
export default function Mockups({ isShown }: TabProps) {
  const { core } = useStudio()
  const [openedMockup, setOpenedMockup] = useState<{ id: number; title?: string } | null>(null)
  const [areSiteTemplatesOpen, setSiteTemplatesOpen] = useState(false)
  // In the code, the "Web & App MockUps" tab is called "Prototypes".
  useTabTarget('Prototypes', ({ initialId }) => {
    setOpenedMockup(initialId === null ? null : { id: initialId })
  })
  /**
   * Whether mockups can't be changed at the moment, because designs or brand kits have unsaved
   * changes.
   */
  const isBlockedByUnsavedChanges = useStore(
    core,
    () => core.isUnsaved('Designs') || core.isUnsaved('Brand kits'),
  )
  const areSiteTemplatesShown = isShown && areSiteTemplatesOpen && !openedMockup
  const isListShown = isShown && !areSiteTemplatesOpen && !openedMockup
  return (
    <>
      {isShown && isBlockedByUnsavedChanges && (
        <HintText>Save or discard your open design draft before changing a prototype.</HintText>
      )}
      {areSiteTemplatesOpen && (
        // This view stays mounted while it is hidden, so that the user finds it unchanged when they
        // come back.
        <div hidden={!areSiteTemplatesShown}>
          <SiteTemplateEditor
            isShown={areSiteTemplatesShown}
            isBlockedByUnsavedChanges={isBlockedByUnsavedChanges}
            onBack={() => setSiteTemplatesOpen(false)}
          />
        </div>
      )}
      {isShown && openedMockup && (
        <MockupDetails
          key={openedMockup.id}
          {...openedMockup}
          isBlockedByUnsavedChanges={isBlockedByUnsavedChanges}
          onClose={() => setOpenedMockup(null)}
        />
      )}
      {isListShown && (
        <MockupLibrary
          isBlockedByUnsavedChanges={isBlockedByUnsavedChanges}
          onOpenMockup={setOpenedMockup}
          onOpenSiteTemplates={() => setSiteTemplatesOpen(true)}
        />
      )}
    </>
  )
}
