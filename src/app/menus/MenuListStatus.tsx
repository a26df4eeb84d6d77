import type { ListStatus } from '../../chat/index.ts'
import { useAction } from '../../kit/data/index.ts'
import { Button, Skeleton } from '../../kit/ui/index.ts'

interface ListNoteProps {
  status: ListStatus
  /** Text for a list that has loaded and is empty. */
  empty: string
  failed: string
  onRetry: () => Promise<unknown>
}

/** Shown instead of entries while a list is loading, is empty or couldn't be loaded. */
export function MenuListStatus({ status, empty, failed, onRetry }: ListNoteProps) {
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
