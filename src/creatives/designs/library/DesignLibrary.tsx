import { useState } from 'react'
import { useGrowing, useLoad } from '../../../kit/data/index.ts'
import {
  Cards,
  Chip,
  Chips,
  EmptyState,
  List,
  ListEnd,
  ListStates,
  Toolbar,
  ToolWelcome,
  type ListView,
} from '../../../kit/ui/index.ts'
import { CreativeLibraryToolbar } from '../../kit/CreativeLibraryToolbar.tsx'
import { useShownOn, useStudio } from '../../panel/useStudio.ts'
import { DesignCard, DesignRow } from './DesignEntry.tsx'
import { LibraryMenu } from './LibraryMenu.tsx'
import { loadArchivedDesigns } from './loadDesigns.ts'
import { StartButtons, useStarts } from './starts.tsx'
import { useDesigns } from './useDesigns.ts'
import './library.css'

/** All saved designs, and those that are out of the way. */
export function DesignLibrary() {
  const { busy, offers, show } = useStudio()
  const [isArchived, setArchived] = useState(false)
  const [view, setView] = useState<ListView>('grid')
  const [search, setSearch] = useState('')
  useShownOn('Designs', ({ archived }) => setArchived(archived))
  const active = useDesigns()
  const archived = useLoad(['archived designs'], loadArchivedDesigns, {
    news: ['creatives'],
    when: isArchived,
  })
  const starts = useStarts()
  const load = isArchived ? archived : active
  const wanted = search.trim().toLocaleLowerCase()
  const found = load.data?.filter(({ title }) => title.toLocaleLowerCase().includes(wanted)) ?? []
  const grown = useGrowing(found, `${isArchived} ${wanted}`)
  const isSearched = wanted !== '' && Boolean(load.data?.length)
  const isNew = !isArchived && active.data?.length === 0
  const refresh = async () => {
    const outcomes = await Promise.all([active.reload(), isArchived && archived.reload()])
    if (outcomes[isArchived ? 1 : 0] === false)
      throw new Error('The list could not refresh. Try again.')
  }
  const [Entries, Entry] =
    view === 'grid' ? ([Cards, DesignCard] as const) : ([List, DesignRow] as const)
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
        {!isNew && <StartButtons />}
        <LibraryMenu />
      </Toolbar>
      {Boolean(load.data?.length) && (
        <CreativeLibraryToolbar
          label="designs"
          query={search}
          onQuery={setSearch}
          view={view}
          onView={setView}
          onRefresh={refresh}
          busy={busy}
          count={found.length}
        />
      )}
      <ListStates
        load={load}
        count={found.length}
        shape="cards"
        empty={
          isNew ? (
            <ToolWelcome tool="designs" actions={starts}>
              {offers('Brand kits') && (
                <p>
                  Brand Kits help make your designs consistent —{' '}
                  <button
                    type="button"
                    className="qv-library-link"
                    onClick={() => show('Brand kits')}
                  >
                    start here
                  </button>
                  .
                </p>
              )}
            </ToolWelcome>
          ) : (
            <EmptyState
              icon={isSearched ? 'search' : 'image'}
              {...EMPTY[isSearched ? 'found' : 'archived']}
            />
          )
        }
      >
        <Entries className="qv-design-cards" aria-label="Your designs">
          {grown.items.map((design) => (
            <Entry key={design.id} design={design} isArchived={isArchived} />
          ))}
        </Entries>
        <ListEnd list={grown} />
      </ListStates>
    </>
  )
}

const EMPTY = {
  found: { title: 'No matching designs', text: 'Try another name or clear the search.' },
  archived: {
    title: 'No archived designs',
    text: 'Designs you archive will appear here. You can restore them later.',
  },
}
