import { useState } from 'react'
import { useSelection } from '../../kit/data/index.ts'
import { localStore } from '../../lib/storage.ts'
import { useFileOperations } from '../rows/useFileOperations.ts'
import type { FileQuery } from './fileQuery.ts'
import type { MyFilesProps } from './props.ts'
import { useFileList } from './useFileList.ts'
import { useReportFilesToAssistant } from './useReportFilesToAssistant.ts'

const VIEW_KEY = 'qv_my_files_view'

export type FileView = 'list' | 'grid'
export type Library = ReturnType<typeof useFileLibrary>

interface LibraryOptions {
  defaultQuery: Partial<FileQuery>
  /**
   * Whether files are first displayed as a list or a grid. If undefined, uses the view that the
   * user chose last, and remembers changes.
   */
  startView?: FileView
  /** Whether the assistant can switch between the tabs Uploads and Outputs. */
  acceptsTabRequests?: boolean
}

/**
 * State of a list of files: its query, selection, view and actions. All layouts of `MyFiles` use
 * it.
 */
export function useFileLibrary(
  props: MyFilesProps,
  { defaultQuery, startView, acceptsTabRequests = false }: LibraryOptions,
) {
  const { isOpen } = props
  const list = useFileList(defaultQuery, isOpen)
  const operations = useFileOperations(list, props)
  const selection = useSelection<number>({ limit: 100 })
  const [isSelecting, setSelecting] = useState(false)
  const [view, setView] = useState<FileView>(
    () => startView ?? (localStore.read(VIEW_KEY) === 'grid' ? 'grid' : 'list'),
  )
  const setSelectionMode = (isOn: boolean) => {
    setSelecting(isOn)
    selection.clear()
  }

  const [wasOpen, setWasOpen] = useState(isOpen)
  if (wasOpen !== isOpen) {
    setWasOpen(isOpen)
    if (!isOpen) {
      setSelectionMode(false)
      operations.closeDeletionReview()
    }
  }

  useReportFilesToAssistant(list, operations, { canSwitchTabs: acceptsTabRequests && isOpen })

  return {
    myFilesProps: props,
    list,
    operations,
    selection,
    isSelecting,
    setSelectionMode,
    /** Deselects files that were deleted, and reloads the list. */
    handleDeleted(ids: readonly number[]) {
      selection.remove(ids)
      list.reloadFromFirstPage()
    },
    view,
    changeView(next: FileView) {
      setView(next)
      if (!startView) localStore.write(VIEW_KEY, next)
    },
  }
}
