import { useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { Hint } from '../../kit/ui/index.ts'
import type { TabProps } from '../panel/defineTab.ts'
import { useTabTarget, useStudioCore } from '../panel/useStudio.ts'
import { MockupLibrary } from './MockupLibrary.tsx'
import { OpenMockup } from './OpenMockup.tsx'
import { SiteTemplates } from './site/SiteTemplates.tsx'
import './mockups.css'

/** Clickable mockups of websites and apps. */
export default function Mockups({ isShown }: TabProps) {
  const core = useStudioCore()
  const [opened, setOpened] = useState<{ id: number; title?: string } | null>(null)
  const [isAtSites, setAtSites] = useState(false)
  useTabTarget('Prototypes', ({ initialId }) => {
    setOpened(initialId === null ? null : { id: initialId })
  })
  /** Unsaved changes in these tabs have to be saved or discarded first. */
  const isBlocked = useStore(core, () => core.isUnsaved('Designs') || core.isUnsaved('Brand kits'))
  if (!isShown && !isAtSites) return null
  const isOverSites = !isShown || opened !== null
  return (
    <>
      {isShown && isBlocked && (
        <Hint>Save or discard your open design draft before changing a prototype.</Hint>
      )}
      {isAtSites && (
        // Stays mounted, so that the user finds it unchanged when they come back.
        <div hidden={isOverSites}>
          <SiteTemplates
            isShown={!isOverSites}
            isBlocked={isBlocked}
            onBack={() => setAtSites(false)}
          />
        </div>
      )}
      {isShown && opened !== null && (
        <OpenMockup
          key={opened.id}
          {...opened}
          isBlocked={isBlocked}
          onClose={() => setOpened(null)}
        />
      )}
      {isShown && opened === null && !isAtSites && (
        <MockupLibrary isBlocked={isBlocked} onOpen={setOpened} onSites={() => setAtSites(true)} />
      )}
    </>
  )
}
