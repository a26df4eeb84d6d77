import { useEffect, useState } from 'react'
import { useActionRunner, useLoad, usePoll } from '../../../kit/data/index.ts'
import { Button } from '../../../kit/ui/index.ts'
import { keepNoticeAboveComposer } from '../../../kit/ui/layers/keepNoticeAboveComposer.ts'
import { onAppEvent } from '../../../lib/events.ts'
import { isInspectorRequested } from './inspectorRequests.ts'
import { LiveThreadInspector } from './LiveThreadInspector.tsx'
import { ReturnToSuperAdminButton } from './ReturnToSuperAdminButton.tsx'
import { countTurnsWithAccuracyState, loadConversationTurns } from './trajectory.ts'
import './inspector.css'

/**
 * For super admins who are impersonating a user: a button that ends the impersonation, and one that
 * opens the inspector for the open conversation.
 */
export default function QaReplayReviewOverlay({ threadId }: { threadId: number | null }) {
  const [isOpen, setOpen] = useState(() => isInspectorRequested())
  const action = useActionRunner()
  const trajectory = useLoad(
    ['qa trajectory', threadId],
    (signal) => loadConversationTurns(threadId ?? 0, signal),
    { enabled: isOpen && threadId !== null },
  )
  // Background refreshes don't show errors, so reload the turns after a failed one.
  usePoll(() => trajectory.refreshInBackground().catch(() => trajectory.reload()), {
    everyMs: 5000,
    enabled: isOpen && threadId !== null,
  })
  useEffect(() => onAppEvent('qv:sa-returning', () => setOpen(false)), [])

  const contradictedCount = countTurnsWithAccuracyState(trajectory.data, 'contradicted')
  return (
    <>
      <LiveThreadInspector
        threadId={threadId}
        trajectory={trajectory}
        action={action}
        isOpen={isOpen}
        onOpen={() => setOpen(true)}
        onClose={() => setOpen(false)}
      />
      <div ref={keepNoticeAboveComposer} className="qv-inspector-ways">
        <ReturnToSuperAdminButton
          inspectorAction={action}
          // Open the inspector, which shows the error. Otherwise, super admins might not notice that
          // they are still impersonating the user.
          onFailed={() => setOpen(true)}
        />
        <Button
          aria-expanded={isOpen}
          title="Super Admin QA trace inspector"
          onClick={() => setOpen(!isOpen)}
        >
          QA Trace{contradictedCount > 0 && ` • ${contradictedCount} red`}
        </Button>
      </div>
    </>
  )
}
