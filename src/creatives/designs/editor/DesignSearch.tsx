/*
 * Shows a search panel whose query lives in the shared design state, and lists the matching
 * objects of all pages. The panel exists only after a search was requested, and each further
 * request moves the focus back to its input. Matches are computed again on each render from the
 * current document, so they follow edits. Choosing one shows its page, selects the object and
 * returns the focus to the canvas.
 */
import { useEffect, useRef } from 'react'
import {
  Button,
  HintText,
  IconButton,
  PlainList,
  SearchField,
  Toolbar,
  useAnnounceResultCount,
} from '../../../kit/ui/index.ts'
import { normalizeForSearch } from '../../../lib/text.ts'
import { getPages } from '../../document/pages.ts'
import type { CreativeDocument, DesignElement } from '../../document/records.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { focusCanvas } from '../canvas/focusCanvas.ts'
import { OBJECT_KINDS } from '../session/objects.ts'
import './find.css'

/** Searches the texts and layer names of all pages. */
export function DesignSearch() {
  // A counter instead of a flag, so that asking for search again while the panel is open is still
  // noticeable.
  const searchRequestCount = useOpenDesignState((state) => state.searchRequestCount)
  const isSearchOpen = searchRequestCount > 0
  return isSearchOpen ? <DesignSearchPanel searchRequestCount={searchRequestCount} /> : null
}

function DesignSearchPanel({ searchRequestCount }: { searchRequestCount: number }) {
  const { design } = useStudio()
  const { document, query } = useOpenDesignState((state) => ({
    document: state.document,
    query: state.query,
  }))
  const container = useRef<HTMLElement>(null)
  // The count is a dependency only to rerun the effect: going from 1 to 2 focuses the input again.
  useEffect(() => container.current?.querySelector('input')?.focus(), [searchRequestCount])
  // Null means that there is no search yet, while an empty array means no match. Only the latter
  // shows the hint.
  const matches = document && query.trim() ? findMatchingObjects(document, query) : null
  useAnnounceResultCount(matches?.length, query)
  // The match may be on another page, so that page is shown before its object is selected.
  const showMatch = ({ page, object }: SearchMatch) => {
    design.showPage(page)
    design.select([object.id])
    focusCanvas()
  }
  return (
    <section ref={container} className="qv-find" aria-label="Find in design">
      <Toolbar>
        <SearchField
          label="Find text or layer"
          value={query}
          onChange={design.setSearchQuery}
          debounceMs={0}
        />
        <IconButton icon="close" label="Close search" onClick={design.closeSearch} />
      </Toolbar>
      {matches?.length === 0 && <HintText>No matching text in this design.</HintText>}
      {matches && matches.length > 0 && (
        <PlainList>
          {matches.map((entry) => (
            <li key={entry.object.id}>
              <Button tone="quiet" size="small" onClick={() => showMatch(entry)}>
                Page {entry.page + 1} · {entry.object.name || OBJECT_KINDS[entry.object.type]}
              </Button>
            </li>
          ))}
        </PlainList>
      )}
    </section>
  )
}

interface SearchMatch {
  /**
   * Zero-based index, shown to the user plus one: index 0 reads "Page 1".
   */
  page: number
  object: DesignElement
}

/** Returns the objects whose name or text contains the query, page by page. */
function findMatchingObjects(document: CreativeDocument, query: string): SearchMatch[] {
  // Must not be called with a blank query, because each string includes the empty string and every
  // object would match. The caller checks this.
  const searchText = normalizeForSearch(query)
  return getPages(document).flatMap(({ elements }, page) =>
    elements.flatMap((object) => {
      // Only text objects have searchable text. Others match by name alone.
      const objectText = `${object.name} ${object.type === 'text' ? object.text : ''}`
      return normalizeForSearch(objectText).includes(searchText) ? [{ page, object }] : []
    }),
  )
}
