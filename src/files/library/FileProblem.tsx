import { Notice } from '../../kit/ui/index.ts'
import type { FileDesk } from '../rows/useFileDesk.ts'
import type { FileList } from './useFileList.ts'

interface FileProblemProps {
  list: FileList
  desk: FileDesk
}

/** Why there is no list, or why something couldn't be done with a file of it. */
export const FileProblem = ({ list, desk }: FileProblemProps) => (
  <Notice
    tone="error"
    retryLabel="Retry"
    retrying={list.isLoading}
    onRetry={() => {
      desk.action.clearError()
      list.reload()
    }}
  >
    {desk.problem}
  </Notice>
)
