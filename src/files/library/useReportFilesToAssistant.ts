import { usePanelAdapter, usePanelTabRequests } from '../../kit/context/index.ts'
import type { FileText } from '../rows/fileRequests.ts'
import type { FileOperations } from '../rows/useFileOperations.ts'
import type { FileList } from './useFileList.ts'

const TABS = ['all', 'uploads', 'outputs'] as const

/**
 * Tells the assistant which files are listed and edited, and lets it switch between the tabs if
 * `canSwitchTabs` is set.
 */
export function useReportFilesToAssistant(
  list: FileList,
  { edits, previewed }: FileOperations,
  { canSwitchTabs }: { canSwitchTabs: boolean },
) {
  const { query, searchText } = list
  // Edits that couldn't be saved are kept while the user views another page of the list, so only
  // count the edits of files on the current page.
  const visibleEdits = edits.openEdits.filter((edit) =>
    list.files?.some(({ id }) => id === edit.fileId),
  )
  const isEditing = visibleEdits.length > 0
  const findEditedFileId = (field: FileText) =>
    visibleEdits.findLast((edit) => edit.field === field)?.fileId
  usePanelAdapter({
    view: query.origin,
    selected: {
      file_id:
        previewed?.id ?? findEditedFileId('title') ?? findEditedFileId('description') ?? null,
    },
    filters: {
      search: searchText,
      file_type: query.type,
      page: query.page,
      sort: query.sort,
    },
    dirty: isEditing,
    draft: edits.draftsForAssistant,
  })
  usePanelTabRequests('files', canSwitchTabs && !isEditing, (requestedTab) => {
    const origin = TABS.find((tab) => tab === requestedTab)
    if (origin) list.changeQuery({ origin })
  })
}
