import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import type { FileRecord } from '../fileRecord.ts'
import { ALL_FILES, loadFiles, NO_FILES, type FileQuery } from './fileQuery.ts'

const SEARCH_DELAY_MS = 300

export type FileList = ReturnType<typeof useFileList>

/** Loads the files that match the user's query, one page at a time. */
export function useFileList(defaultQuery: Partial<FileQuery>, isOpen: boolean) {
  const [query, setQuery] = useState<FileQuery>({ ...ALL_FILES, ...defaultQuery })
  const [searchText, setSearchText] = useState('')
  const list = useLoad(['files', query], (signal) => loadFiles(query, signal), {
    enabled: isOpen,
    reloadOn: ['files', 'company_documents'],
  })

  const [lastResponse, setLastResponse] = useState(NO_FILES)
  if (list.data && list.data !== lastResponse) setLastResponse(list.data)
  // Go to the last page if the current one no longer exists because files have been deleted.
  if (list.data && query.page > list.data.pages) setQuery({ ...query, page: list.data.pages })

  // Some of the returned functions are called after an upload or another request, when the values of
  // their render are outdated.
  const latest = useRef({ query, searchText, list })
  useLayoutEffect(() => {
    latest.current = { query, searchText, list }
  })

  /**
   * Unless `changes` contains a page, the new query starts on the first one. It no longer jumps to
   * the file that an earlier query asked for.
   */
  const getChangedQuery = (current: FileQuery, changes: Partial<FileQuery>): FileQuery => ({
    ...current,
    page: 1,
    focusFileId: defaultQuery.focusFileId ?? null,
    ...changes,
  })

  const changeQuery = (changes: Partial<FileQuery>) =>
    setQuery((current) => getChangedQuery(current, changes))

  /** Loads the first page again after files were added or deleted. */
  const reloadFromFirstPage = (changes: Partial<FileQuery> = {}) => {
    const currentQuery = latest.current.query
    const newQuery = getChangedQuery(currentQuery, changes)
    // Without a change, `setQuery` wouldn't load anything.
    if (sameJsonContent(newQuery, currentQuery)) void latest.current.list.reload()
    else setQuery(newQuery)
  }

  const isSearchPending = searchText !== query.search
  useDelayedSearch(searchText, isSearchPending, () => changeQuery({ search: searchText }))

  /**
   * Whether all files of this page have been deleted, and the reload that fills it with files from
   * the next pages is still running.
   */
  const isCleared = list.refreshing && list.data?.files.length === 0 && list.data.pages > 1

  return {
    query,
    /** The query of the list before the user has set any filters. */
    defaultQuery: { ...ALL_FILES, ...defaultQuery },
    /** The files on the current page. Null while the results of the current query are loading. */
    files: isSearchPending || !list.data || isCleared ? null : list.data.files,
    /** The last response: a page of files, and totals for all files. */
    lastResponse,
    hasLoaded: lastResponse !== NO_FILES,
    isLoading: isSearchPending || list.refreshing,
    error: list.error,

    changeQuery,
    /** The text in the search field. It is searched for after a pause in typing. */
    searchText,
    setSearchText,
    /** Searches immediately, without waiting for a pause in typing. */
    search(text: string, otherChanges: Partial<FileQuery> = {}) {
      setSearchText(text)
      changeQuery({ ...otherChanges, search: text })
    },

    reload: () => latest.current.list.reload(),
    refreshInBackground: list.refreshInBackground,
    reloadFromFirstPage,
    /**
     * Call this when an upload starts. The returned function shows the new files, unless the user
     * has changed the query since.
     */
    createShowNewFiles() {
      const getQueryAndSearchText = () => [latest.current.query, latest.current.searchText]
      const initialQuery = getQueryAndSearchText()
      return (queryForNewFiles: Partial<FileQuery>) => {
        if (!sameJsonContent(getQueryAndSearchText(), initialQuery))
          return void latest.current.list.reload()
        setSearchText('')
        reloadFromFirstPage(queryForNewFiles)
      }
    },

    /** Removes a file from the displayed list without a request. */
    dropFile: (id: number) =>
      latest.current.list.setData((page) => ({
        ...page,
        files: page.files.filter((file) => file.id !== id),
      })),
    /** Changes a file in the displayed list without a request. */
    changeFile(id: number, change: (file: FileRecord) => FileRecord) {
      latest.current.list.setData((page) => ({
        ...page,
        files: page.files.map((file) => (file.id === id ? change(file) : file)),
      }))
    },
  }
}

function useDelayedSearch(searchText: string, isPending: boolean, search: () => void) {
  const searchForLatestText = useEffectEvent(search)
  useEffect(() => {
    if (!isPending) return undefined
    const timer = setTimeout(() => searchForLatestText(), SEARCH_DELAY_MS)
    return () => clearTimeout(timer)
  }, [isPending, searchText])
}
