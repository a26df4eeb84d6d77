import { useEffect, useEffectEvent, useState } from 'react'
import { ALL_FILES, type FileQuery } from './fileQuery.ts'

const SEARCH_DELAY_MS = 300

/**
 * Holds the query of a list of files, and the text in its search field. The text becomes part of the
 * query after a pause in typing.
 */
export function useFileQuery(initialFilters: Partial<FileQuery>) {
  const defaultQuery: FileQuery = { ...ALL_FILES, ...initialFilters }
  const [query, setQuery] = useState(defaultQuery)
  const [searchText, setSearchText] = useState('')

  /**
   * Unless `changes` contains a page, the new query starts on the first one. It no longer jumps to
   * the file that an earlier query asked for.
   */
  const getChangedQuery = (current: FileQuery, changes: Partial<FileQuery>): FileQuery => ({
    ...current,
    page: 1,
    focusFileId: defaultQuery.focusFileId,
    ...changes,
  })
  const changeQuery = (changes: Partial<FileQuery>) =>
    setQuery((current) => getChangedQuery(current, changes))

  const isSearchPending = searchText !== query.search
  const searchForTypedText = useEffectEvent(() => changeQuery({ search: searchText }))
  useEffect(() => {
    if (!isSearchPending) return undefined
    const timer = setTimeout(() => searchForTypedText(), SEARCH_DELAY_MS)
    return () => clearTimeout(timer)
  }, [isSearchPending, searchText])

  return {
    query,
    /** The query before the user has set any filters. */
    defaultQuery,
    setQuery,
    getChangedQuery,
    changeQuery,
    searchText,
    setSearchText,
    isSearchPending,
    /** Searches immediately, without waiting for a pause in typing. */
    search(text: string, otherChanges: Partial<FileQuery> = {}) {
      setSearchText(text)
      changeQuery({ ...otherChanges, search: text })
    },
  }
}
