import { Button, SelectionBar } from '../../kit/ui/index.ts'
import type { Library } from './useFileLibrary.ts'

export const BulkToggle = ({
  library: { isSelecting, setSelectionMode },
}: {
  library: Library
}) => (
  <Button
    tone="quiet"
    size="small"
    aria-pressed={isSelecting}
    onClick={() => setSelectionMode(!isSelecting)}
  >
    {isSelecting ? 'Done selecting' : 'Select files'}
  </Button>
)

/**
 * Toolbar for selecting up to 100 stored files, even on several pages of the list, and deleting
 * them together.
 */
export function SelectedFilesToolbar({ library }: { library: Library }) {
  const { isSelecting, selection, list, operations } = library
  if (!isSelecting) return null
  const ids = list.files?.map(({ id }) => id) ?? []
  const hasAll = ids.length > 0 && ids.every(selection.has)
  const limit = selection.isFull ? ` · limit ${selection.limit} per batch` : ''
  return (
    <SelectionBar
      className="qv-files-bulk"
      selection={selection}
      summary={`${selection.ids.length} selected across pages${limit}`}
      startContent={
        <Button
          size="small"
          disabled={list.isLoading || ids.length === 0}
          onClick={() => selection.toggleAll(ids)}
        >
          {hasAll ? 'Deselect page' : 'Select this page'}
        </Button>
      }
    >
      <Button
        tone="danger"
        size="small"
        icon="delete"
        onClick={() => operations.reviewDeletion(selection.ids)}
      >
        Review deletion
      </Button>
    </SelectionBar>
  )
}
