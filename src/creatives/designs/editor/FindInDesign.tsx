/*
 * Searches the open design and lists the hits, with the query and the number of search requests
 * held in the shared design state. As long as that number is zero, nothing is rendered. Otherwise
 * the panel filters the current document on each render, announces the number of hits and lets the
 * user jump to one, which changes the page and selection and then focuses the canvas.
 */
import { useEffect, useRef } from 'react'
import {
  Button,
  Hint,
  IconButton,
  PlainList,
  SearchField,
  Toolbar,
  useTellFound,
} from '../../../kit/ui/index.ts'
import { forSearch } from '../../../lib/text.ts'
import { pagesOf } from '../../document/pages.ts'
import type { CreativeDocument, DesignElement } from '../../document/records.ts'
import { useDesign, useStudio } from '../../panel/useStudio.ts'
import { focusCanvas } from '../canvas/focusCanvas.ts'
import { OBJECT_KINDS } from '../session/objects.ts'
import './find.css'

/** Searches the texts and layer names of all pages. */
export function FindInDesign() {
  // Zero means that search is closed. Each new value above zero opens the panel or, if it is
  // already open, only refocuses it.
  const searchPresses = useDesign((open) => open.searchPresses)
  return searchPresses === 0 ? null : <Find searchPresses={searchPresses} />
}

function Find({ searchPresses }: { searchPresses: number }) {
  const { design } = useStudio()
  const { document, query } = useDesign((open) => ({ document: open.document, query: open.query }))
  const box = useRef<HTMLElement>(null)
  // Looks the input up inside the section, as the ref points to the section and not to the field.
  // Optional chaining covers a missing element.
  useEffect(() => box.current?.querySelector('input')?.focus(), [searchPresses])
  // A query of spaces only counts as no search, giving null instead of an empty result, so the "No
  // matching text" hint stays hidden.
  const found = document && query.trim() ? findObjects(document, query) : null
  useTellFound(found?.length, query)
  // Switches to the page of the hit first, since the selected object may not be on the page now
  // shown.
  const show = ({ page, object }: Found) => {
    design.showPage(page)
    design.select([object.id])
    focusCanvas()
  }
  return (
    <section ref={box} className="qv-find" aria-label="Find in design">
      <Toolbar>
        <SearchField
          label="Find text or layer"
          value={query}
          onChange={design.setQuery}
          restMs={0}
        />
        <IconButton icon="close" label="Close search" onClick={design.closeSearch} />
      </Toolbar>
      {found?.length === 0 && <Hint>No matching text in this design.</Hint>}
      {found && found.length > 0 && (
        <PlainList>
          {found.map((entry) => (
            <li key={entry.object.id}>
              <Button tone="quiet" size="small" onClick={() => show(entry)}>
                Page {entry.page + 1} · {entry.object.name || OBJECT_KINDS[entry.object.type]}
              </Button>
            </li>
          ))}
        </PlainList>
      )}
    </section>
  )
}

interface Found {
  /**
   * Position in the page list, starting at 0. The button label adds 1.
   */
  page: number
  object: DesignElement
}

/** Returns the objects whose name or text contains the query, page by page. */
function findObjects(document: CreativeDocument, query: string): Found[] {
  // The query and the object's words go through the same normalization, so that they are
  // comparable.
  const wanted = forSearch(query)
  return pagesOf(document).flatMap(({ elements }, page) =>
    elements.flatMap((object) => {
      // Joins name and text, so one check covers both. Objects of other types contribute just
      // their name.
      const words = `${object.name} ${object.type === 'text' ? object.text : ''}`
      return forSearch(words).includes(wanted) ? [{ page, object }] : []
    }),
  )
}
