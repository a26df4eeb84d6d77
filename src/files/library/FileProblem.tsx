import { Failures } from '../../kit/ui/index.ts'
import type { FileOperations } from '../rows/useFileOperations.ts'
import type { FileList } from './useFileList.ts'

interface FileProblemProps {
  list: FileList
  operations: FileOperations
}

/** Why the list couldn't be loaded, or why something couldn't be done with a file of it. */
export const FileProblem = ({ list, operations }: FileProblemProps) => (
  <Failures
    load={{ ...list, refreshing: list.isLoading }}
    action={operations.action}
    retryLabel="Retry"
  />
)
