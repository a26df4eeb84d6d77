import type { ListStatus } from '../../chat/index.ts'
import { useAction } from '../../kit/data/index.ts'
import { Button, Skeleton } from '../../kit/ui/index.ts'

interface ListNoteProps {
  status: ListStatus
  /** What it says when there are none. */
  empty: string
  failed: string
  onRetry: () => Promise<unknown>
}

/** In the place of a list without entries: there are none, or nobody knows. */
export function ListNote({ status, empty, failed, onRetry }: ListNoteProps) {
  const { run, busy } = useAction()
  return (
    <div className="qv-menu-note">
      {status === 'unknown' && <Skeleton count={2} />}
      {status === 'loaded' && empty}
      {status === 'failed' && (
        <>
          <p>{failed}</p>
          <Button size="small" busy={busy} onClick={() => void run('retry', onRetry)}>
            Try again
          </Button>
        </>
      )}
    </div>
  )
}
