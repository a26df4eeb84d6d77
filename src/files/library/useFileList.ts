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
   * Every new query starts on the first page, and no longer jumps to the page with the file that an
   * earlier query asked for.
   */
  const firstPage = { page: 1, focusFileId: defaultQuery.focusFileId ?? null }
  const changeFileQuery = (change: Partial<FileQuery>) =>
    setQuery((current) => ({ ...current, ...firstPage, ...change }))

  /**
   * Changes the query after the stored files have changed. If the query stays the same, reloads the
   * list.
   */
  const changeQueryAndReload = (change: Partial<FileQuery> = {}) => {
    const currentQuery = latest.current.query
    const next = { ...currentQuery, ...firstPage, ...change }
    if (sameJsonContent(next, currentQuery)) void latest.current.list.reload()
    else setQuery(next)
  }

  /**
   * Whether all files of this page have been deleted, and the reload that fills it with files from
   * the next pages is still running.
   */
  const isCleared = list.refreshing && list.data?.files.length === 0 && list.data.pages > 1
  const isTyping = searchText !== query.search
  const applySearchText = useEffectEvent(() => changeFileQuery({ search: searchText }))
  useEffect(() => {
    if (!isTyping) return undefined
    const timer = setTimeout(() => applySearchText(), SEARCH_DELAY_MS)
    return () => clearTimeout(timer)
  }, [isTyping, searchText])

  return {
    query,
    /** The query of the list before the user has set any filters. */
    defaultQuery: { ...ALL_FILES, ...defaultQuery },
    changeQuery: changeFileQuery,
    changeQueryAndReload,
    searchText,
    setSearchText,
    /**
     * Call this when an upload starts. The returned function shows the new files, unless the user
     * has changed the query since.
     */
    createShowNewFiles() {
      const getQueryAndSearchText = () => [latest.current.query, latest.current.searchText]
      const initialQuery = getQueryAndSearchText()
      return (change: Partial<FileQuery>) => {
        if (!sameJsonContent(getQueryAndSearchText(), initialQuery))
          return void latest.current.list.reload()
        setSearchText('')
        changeQueryAndReload(change)
      }
    },
    /** Searches immediately, without waiting for a pause in typing. */
    search(text: string, change: Partial<FileQuery> = {}) {
      setSearchText(text)
      changeFileQuery({ ...change, search: text })
    },
    /** The files on the current page. Null while the results of the current query are loading. */
    files: isTyping || !list.data || isCleared ? null : list.data.files,
    /** The last response: a page of files, and totals for all files. */
    lastResponse,
    isLoading: isTyping || list.refreshing,
    error: list.error,
    reload: () => latest.current.list.reload(),
    refresh: list.refreshInBackground,
    dropFile: (id: number) =>
      latest.current.list.setData((page) => ({
        ...page,
        files: page.files.filter((file) => file.id !== id),
      })),
    changeFile(id: number, change: (file: FileRecord) => FileRecord) {
      latest.current.list.setData((page) => ({
        ...page,
        files: page.files.map((file) => (file.id === id ? change(file) : file)),
      }))
    },
  }
}
