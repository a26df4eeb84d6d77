import { useStore } from '../../../kit/data/index.ts'
import { Button } from '../../../kit/ui/index.ts'
import { useChatStore } from '../../useChatState.tsx'
import './followups.css'

interface FollowupNoticeProps {
  /** Whether the text in the composer would be sent as a follow-up to the current run. */
  isFollowupMode: boolean
  hasText: boolean
}

/** Notice above the text field that explains follow-ups, or why one was rejected. */
export function FollowupNotice({ isFollowupMode, hasText }: FollowupNoticeProps) {
  const { followups } = useChatStore()
  const isEnabled = useStore(followups, (state) => state.enabled)
  const error = useStore(followups, (state) => state.error)
  if (error)
    return (
      <div role="alert" className="qv-composer-line qv-followup-error">
        <span>{error}</span>
        <Button
          tone="quiet"
          size="small"
          aria-label="Dismiss follow-up notice"
          onClick={followups.dismissError}
        >
          Dismiss
        </Button>
      </div>
    )
  if (!isEnabled || !isFollowupMode) return null
  return (
    <output className="qv-composer-line">
      {hasText
        ? 'Add to this request · Stop stays separate'
        : 'You can add details while I’m working.'}
    </output>
  )
}
