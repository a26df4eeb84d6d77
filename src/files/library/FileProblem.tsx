import { Failures } from '../../kit/ui/index.ts'
import type { FileDesk } from '../rows/useFileDesk.ts'
import type { FileList } from './useFileList.ts'

interface FileProblemProps {
  list: FileList
  desk: FileDesk
}

/** Why the list couldn't be loaded, or why something couldn't be done with a file of it. */
export const FileProblem = ({ list, desk }: FileProblemProps) => (
  <Failures
    load={{ ...list, refreshing: list.isLoading }}
    action={desk.action}
    retryLabel="Retry"
  />
)
