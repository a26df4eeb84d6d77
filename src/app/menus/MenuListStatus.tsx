import type { ListStatus } from '../../chat/index.ts'
import { useActionRunner } from '../../kit/data/index.ts'
import { Button, Skeleton } from '../../kit/ui/index.ts'

interface ListNoteProps {
  status: ListStatus
  /** Text for a list that has loaded and is empty. */
  emptyMessage: string
  errorMessage: string
  onRetry: () => Promise<unknown>
}

/** Shown instead of entries while a list is loading, is empty or couldn't be loaded. */
export function MenuListStatus({ status, emptyMessage, errorMessage, onRetry }: ListNoteProps) {
  const { run, busy } = useActionRunner()
  return (
    <div className="qv-menu-note">
      {status === 'unknown' && <Skeleton count={2} />}
      {status === 'loaded' && emptyMessage}
      {status === 'failed' && (
        <>
          <p>{errorMessage}</p>
          <Button size="small" busy={busy} onClick={() => void run('retry', onRetry)}>
            Try again
          </Button>
        </>
      )}
    </div>
  )
}
