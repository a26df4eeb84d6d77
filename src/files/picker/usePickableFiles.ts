import { useState } from 'react'
import { useDebouncedValue, useLoad } from '../../kit/data/index.ts'
import { loadFiles, type FileListPage, type FileQuery } from '../library/fileQuery.ts'

const SEARCH_DELAY_MS = 250
/** Image types that browsers can display and all tools accept. */
const USABLE_IMAGE = /^image\/(jpeg|png|webp)$/
const DOCUMENT = /\.(pdf|docx?)$/i

interface PickableFilesOptions {
  searchText: string
  type: string
  /** Whether only images are listed that all tools accept. */
  imagesOnly: boolean
  /** Whether only PDF and Word files are listed. */
  documentsOnly: boolean
}

/** Loads the stored files from which the user can choose, one page at a time. */
export function usePickableFiles(options: PickableFilesOptions) {
  const { searchText, type, imagesOnly, documentsOnly } = options
  const appliedSearch = useDebouncedValue(searchText.trim(), SEARCH_DELAY_MS)
  const filters = { sort: 'recent', search: appliedSearch, type } as const

  // The chosen page only applies to the filters that were set at that time. Another search or file
  // type starts on the first page.
  const filtersKey = JSON.stringify(filters)
  const [chosenPage, setChosenPage] = useState({ filtersKey: '', page: 1 })
  const page = chosenPage.filtersKey === filtersKey ? chosenPage.page : 1
  const changePage = (newPage: number) => setChosenPage({ filtersKey, page: newPage })

  const query = { ...filters, page }
  const list = useLoad(['pickable files', query, documentsOnly], (signal): Promise<FilePage> =>
    documentsOnly ? loadDocumentFiles(query, signal) : loadFiles(query, signal, ['error']),
  )
  // Keep the number of pages while the next page is loading.
  const [pageCount, setPageCount] = useState(1)
  if (list.data && list.data.pages !== pageCount) setPageCount(list.data.pages)
  // Go to the last page if the list has become shorter and the current page no longer exists.
  if (list.data && page > list.data.pages) changePage(list.data.pages)

  return {
    /** The files on the current page. Undefined while they are loading. */
    files: list.data?.files.filter(({ mime }) => !imagesOnly || USABLE_IMAGE.test(mime)),
    loadState: list,
    /** The text that the listed files match. It follows the search field with a delay. */
    appliedSearch,
    page,
    pageCount,
    changePage,
  }
}

type FilePage = Pick<FileListPage, 'files' | 'pages'>

/**
 * Loads a page of PDF and Word files. The service only lists one type at a time, so this sends a
 * request for each and combines the results.
 */
async function loadDocumentFiles(
  query: Partial<FileQuery> & { page: number },
  signal: AbortSignal,
): Promise<FilePage> {
  const lists = await Promise.all(
    ['pdf', 'document'].map((type) => loadFiles({ ...query, type }, signal, ['error'])),
  )
  return {
    files: lists
      .flatMap(({ files, pages }) => (query.page > pages ? [] : files))
      .filter(({ name }) => DOCUMENT.test(name))
      .toSorted((one, other) => other.created_at.localeCompare(one.created_at)),
    pages: Math.max(...lists.map(({ pages }) => pages)),
  }
}
