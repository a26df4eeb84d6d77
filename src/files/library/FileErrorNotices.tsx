import { ErrorNotices } from '../../kit/ui/index.ts'
import type { FileOperations } from '../rows/useFileOperations.ts'
import type { FileList } from './useFileList.ts'

interface FileProblemProps {
  list: FileList
  operations: FileOperations
}

/** Shows errors that occurred while loading the list of files or changing a file. */
export const FileErrorNotices = ({ list, operations }: FileProblemProps) => (
  <ErrorNotices
    loadState={{ ...list, refreshing: list.isLoading }}
    actionRunner={operations.action}
    retryLabel="Retry"
  />
)
