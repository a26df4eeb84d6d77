import type { ReactElement, ReactNode } from 'react'
import {
  Cards,
  EmptyState,
  HintText,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
} from '../../kit/ui/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import { CreativeLibraryToolbar } from './CreativeLibraryToolbar.tsx'
import type { Library } from './useSearchableLibraryState.ts'

interface CreativeLibraryProps<Item> {
  library: Library<Item>
  /** What the list contains, in the plural. Example: "brand kits". */
  label: string
  /** Name of the list for screen readers. */
  accessibleName?: string
  noMatchesTitle?: string
  /** Displayed instead of the list if there are no items at all. */
  emptyState: ReactElement
  /** A short text below the list. */
  note?: string
  /**
   * Reloads the list and other data that its items need. Has to reject if that fails. By default,
   * only the list is reloaded.
   */
  onRefresh?: () => Promise<void>
  /** The minimum width of a card. */
  size?: 'medium' | 'wide'
  className?: string
  /** Renders an item as a card or as a row. */
  children: (item: Item, isCard: boolean) => ReactNode
}

/** A searchable list of saved items, as cards or as rows. */
export function CreativeLibrary<Item>(props: CreativeLibraryProps<Item>) {
  const {
    library,
    label,
    accessibleName = `Your ${label}`,
    noMatchesTitle = `No matching ${label}`,
  } = props
  const { emptyState, note, onRefresh, size = 'medium', className, children } = props
  const { load, all, matches, renderedList, search, setSearch, view, setView } = library
  const { busy } = useStudio()
  const reloadLibraryOrThrow = async () => {
    const isReloaded = await load.reload()
    if (!isReloaded) throw new Error('The list could not refresh. Try again.')
  }
  const isGrid = view === 'grid'
  const entries = renderedList.items.map((item) => children(item, isGrid))
  return (
    <>
      {all.length > 0 && (
        <CreativeLibraryToolbar
          label={label}
          query={search}
          onQuery={setSearch}
          view={view}
          onView={setView}
          onRefresh={onRefresh ?? reloadLibraryOrThrow}
          busy={busy}
          count={matches.length}
        />
      )}
      <ListOrStatus
        loadState={load}
        count={matches.length}
        shape="cards"
        empty={
          all.length > 0 ? (
            <EmptyState
              icon="search"
              title={noMatchesTitle}
              text="Try another name or clear the search."
            />
          ) : (
            emptyState
          )
        }
      >
        {isGrid ? (
          <Cards size={size} className={className} aria-label={accessibleName}>
            {entries}
          </Cards>
        ) : (
          <List className={className} aria-label={accessibleName}>
            {entries}
          </List>
        )}
        <LoadMoreAtListEnd list={renderedList} />
        {note && <HintText>{note}</HintText>}
      </ListOrStatus>
    </>
  )
}
