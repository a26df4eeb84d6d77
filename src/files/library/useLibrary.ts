import { useState } from 'react'
import { usePanelAdapter, usePanelTabRequests } from '../../kit/context/index.ts'
import { useSelection } from '../../kit/data/index.ts'
import { localStore } from '../../lib/storage.ts'
import type { FileText } from '../rows/fileRequests.ts'
import { useFileOperations } from '../rows/useFileOperations.ts'
import type { FileQuery } from './fileQuery.ts'
import type { MyFilesProps } from './props.ts'
import { useFileList } from './useFileList.ts'

const VIEW_KEY = 'qv_my_files_view'
const TABS = ['all', 'uploads', 'outputs'] as const

export type FileView = 'list' | 'grid'
export type Library = ReturnType<typeof useLibrary>

interface LibraryOptions {
  start: Partial<FileQuery>
  /** The view at first; without one it is the user's own choice, which is remembered. */
  startView?: FileView
  /** Whether the assistant may turn to another tab. */
  acceptsTabRequests?: boolean
}

/** What all screens with a list of files have in common. */
export function useLibrary(
  props: MyFilesProps,
  { start, startView, acceptsTabRequests = false }: LibraryOptions,
) {
  const { isOpen } = props
  const list = useFileList(start, isOpen)
  const operations = useFileOperations(list, props)
  const selection = useSelection<number>({ limit: 100 })
  const [isSelecting, setSelecting] = useState(false)
  const [view, setView] = useState<FileView>(
    () => startView ?? (localStore.read(VIEW_KEY) === 'grid' ? 'grid' : 'list'),
  )
  const select = (on: boolean) => {
    setSelecting(on)
    selection.clear()
  }

  const [wasOpen, setWasOpen] = useState(isOpen)
  if (wasOpen !== isOpen) {
    setWasOpen(isOpen)
    if (!isOpen) {
      select(false)
      operations.reviewDeletion([])
    }
  }

  const { query, searchText } = list
  // What couldn't be saved stays with its file, also while another page is shown.
  const edits = operations.edits.open.filter((edit) =>
    list.files?.some(({ id }) => id === edit.fileId),
  )
  const isEditing = edits.length > 0
  const edited = (field: FileText) => edits.findLast((edit) => edit.field === field)?.fileId
  usePanelAdapter({
    view: query.origin,
    selected: {
      file_id: operations.previewed?.id ?? edited('title') ?? edited('description') ?? null,
    },
    filters: {
      search: searchText,
      file_type: query.type,
      page: query.page,
      sort: query.sort,
    },
    dirty: isEditing,
    draft: operations.edits.drafts,
  })
  usePanelTabRequests('files', acceptsTabRequests && isOpen && !isEditing, (wanted) => {
    const origin = TABS.find((tab) => tab === wanted)
    if (origin) list.changeQuery({ origin })
  })

  return {
    props,
    list,
    operations,
    selection,
    isSelecting,
    select,
    /** After they were deleted. */
    forget(ids: readonly number[]) {
      selection.remove(ids)
      list.reloadWith()
    },
    view,
    changeView(next: FileView) {
      setView(next)
      if (!startView) localStore.write(VIEW_KEY, next)
    },
  }
}
