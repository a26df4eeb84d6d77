import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import type { FileRecord } from '../fileRecord.ts'
import { ALL_FILES, loadFiles, NO_FILES, type FileQuery } from './fileQuery.ts'

const TYPING_MS = 300

export type FileList = ReturnType<typeof useFileList>

/** The files that the user asks for, page by page. */
export function useFileList(start: Partial<FileQuery>, isOpen: boolean) {
  const [query, setQuery] = useState<FileQuery>({ ...ALL_FILES, ...start })
  const [searchText, typeSearch] = useState('')
  const list = useLoad(['files', query], (signal) => loadFiles(query, signal), {
    when: isOpen,
    reloadOn: ['files', 'company_documents'],
  })

  const [known, setKnown] = useState(NO_FILES)
  if (list.data && list.data !== known) setKnown(list.data)
  // Its last file was deleted, or the list has become shorter.
  if (list.data && query.page > list.data.pages) setQuery({ ...query, page: list.data.pages })

  const latest = useRef({ query, searchText, list })
  useLayoutEffect(() => {
    latest.current = { query, searchText, list }
  })

  /** Every new question begins on its first page, and lets go of the file that the last one led to. */
  const anew = { page: 1, focusFileId: start.focusFileId ?? null }
  const changeQuery = (change: Partial<FileQuery>) =>
    setQuery((asked) => ({ ...asked, ...anew, ...change }))

  /** The same for a list that has changed, which may be the one on screen. */
  const reloadWith = (change: Partial<FileQuery> = {}) => {
    const asked = latest.current.query
    const next = { ...asked, ...anew, ...change }
    if (sameJsonContent(next, asked)) void latest.current.list.reload()
    else setQuery(next)
  }

  /** All files of this page have gone, and those of the next ones take their place. */
  const isCleared = list.refreshing && list.data?.files.length === 0 && list.data.pages > 1
  const isTyping = searchText !== query.search
  const searchTyped = useEffectEvent(() => changeQuery({ search: searchText }))
  useEffect(() => {
    if (!isTyping) return undefined
    const timer = setTimeout(() => searchTyped(), TYPING_MS)
    return () => clearTimeout(timer)
  }, [isTyping, searchText])

  return {
    query,
    /** The question without the user's choices. */
    start: { ...ALL_FILES, ...start },
    changeQuery,
    reloadWith,
    searchText,
    typeSearch,
    /**
     * Called when files begin to be stored; what it answers shows them, unless the user has asked for
     * something else since.
     */
    awaitNew() {
      const question = () => [latest.current.query, latest.current.searchText]
      const asked = question()
      return (change: Partial<FileQuery>) => {
        if (!sameJsonContent(question(), asked)) return void latest.current.list.reload()
        typeSearch('')
        reloadWith(change)
      }
    },
    /** Asks for this search at once. */
    search(text: string, change: Partial<FileQuery> = {}) {
      typeSearch(text)
      changeQuery({ ...change, search: text })
    },
    /** Null while another question than the one that was answered last is open. */
    files: isTyping || !list.data || isCleared ? null : list.data.files,
    /** What the last answer said of all files. */
    known,
    isLoading: isTyping || list.refreshing,
    error: list.error,
    reload: () => latest.current.list.reload(),
    refresh: list.refresh,
    dropFile: (id: number) =>
      latest.current.list.change((page) => ({
        ...page,
        files: page.files.filter((file) => file.id !== id),
      })),
    changeFile(id: number, change: (file: FileRecord) => FileRecord) {
      latest.current.list.change((page) => ({
        ...page,
        files: page.files.map((file) => (file.id === id ? change(file) : file)),
      }))
    },
  }
}
