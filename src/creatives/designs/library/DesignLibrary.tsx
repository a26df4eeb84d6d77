import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Chip, Chips, EmptyState, Toolbar, ToolWelcome } from '../../../kit/ui/index.ts'
import { DESIGNS_WELCOME } from '../../intro.ts'
import { CreativeLibrary } from '../../kit/CreativeLibrary.tsx'
import { useReturnFocusToRememberedRow } from '../../kit/focusRememberedRow.ts'
import { useSearchableLibraryState } from '../../kit/useSearchableLibraryState.ts'
import { useTabTarget, useStudio } from '../../panel/useStudio.ts'
import { DesignCard, DesignRow } from './DesignEntry.tsx'
import { DesignLibraryMenu } from './DesignLibraryMenu.tsx'
import { loadArchivedDesigns } from './loadDesigns.ts'
import { StartButtons, useNewDesignActions } from './startActions.tsx'
import { useDesignList } from './useDesignList.ts'
import './library.css'

/** The list of saved designs, or of archived ones. */
export function DesignLibrary() {
  const { busy, showTab } = useStudio()
  useReturnFocusToRememberedRow()
  const [isArchived, setArchived] = useState(false)
  useTabTarget('Designs', ({ archived }) => setArchived(archived))
  const activeDesigns = useDesignList()
  const archivedDesigns = useLoad(['archived designs'], loadArchivedDesigns, {
    reloadOn: ['creatives'],
    enabled: isArchived,
  })
  const startActions = useNewDesignActions()
  const shownList = isArchived ? archivedDesigns : activeDesigns
  const library = useSearchableLibraryState({
    load: shownList,
    items: shownList.data,
    getName: ({ title }) => title,
    resetKey: isArchived,
  })
  const hasNoDesignsYet = !isArchived && activeDesigns.data?.length === 0
  const refreshDesignLists = async () => {
    const [isShownListReloaded] = await Promise.all([
      shownList.reload(),
      isArchived && activeDesigns.reload(),
    ])
    if (!isShownListReloaded) throw new Error('The list could not refresh. Try again.')
  }
  return (
    <>
      <Toolbar className="qv-library-bar">
        <Chips role="group" aria-label="Design library filter">
          <Chip
            label="Active designs"
            pressed={!isArchived}
            disabled={busy}
            onClick={() => setArchived(false)}
          />
          <Chip
            label="Archived"
            pressed={isArchived}
            disabled={busy}
            onClick={() => setArchived(true)}
          />
        </Chips>
        {!hasNoDesignsYet && <StartButtons />}
        <DesignLibraryMenu />
      </Toolbar>
      <CreativeLibrary
        library={library}
        label="designs"
        className="qv-design-cards"
        onRefresh={refreshDesignLists}
        emptyState={
          hasNoDesignsYet ? (
            <ToolWelcome content={DESIGNS_WELCOME} actions={startActions}>
              <p>
                Brand Kits help make your designs consistent —{' '}
                <button
                  type="button"
                  className="qv-library-link"
                  onClick={() => showTab('Brand kits')}
                >
                  start here
                </button>
                .
              </p>
            </ToolWelcome>
          ) : (
            <EmptyState
              icon="image"
              title="No archived designs"
              text="Designs you archive will appear here. You can restore them later."
            />
          )
        }
      >
        {(design, isCard) => {
          const Entry = isCard ? DesignCard : DesignRow
          const removeDesignFromList = () =>
            shownList.setData((designs) => designs.filter(({ id }) => id !== design.id))
          return (
            <Entry
              key={design.id}
              design={design}
              isArchived={isArchived}
              onArchivedOrRestored={removeDesignFromList}
            />
          )
        }}
      </CreativeLibrary>
    </>
  )
}
