import { Sparkle } from 'lucide-react'
import type { ReactNode } from 'react'
import { personaName } from '../../lib/session.ts'
import { plural } from '../../lib/text.ts'
import type { ActivityEntry, ChatMessage } from '../engine/records.ts'

/** What the assistant is doing for the answer that is coming. */
export function LiveWork({ steps }: { steps: readonly ActivityEntry[] }) {
  const step = steps.findLast(isVisible)
  return (
    <Line isLive>
      <span>{step ? (step.displayStatus ?? step.status) : 'is thinking…'}</span>
    </Line>
  )
}

/** How long an answer took, and in how many steps. */
export function FinishedWork({ message }: { message: ChatMessage }) {
  const { activityLog = [], thinkStartedAt = 0, workEndedAt = 0 } = message
  const steps = activityLog.filter(isVisible).length
  const seconds = Math.max(1, Math.round((workEndedAt - thinkStartedAt) / 1000))
  return (
    <Line>{steps > 0 && <span>{`worked for ${seconds}s · ${plural(steps, 'step')}`}</span>}</Line>
  )
}

function Line({ isLive = false, children }: { isLive?: boolean; children: ReactNode }) {
  return (
    <div className="qv-chat-work" data-qv-live={isLive}>
      <Sparkle size={16} aria-hidden />
      <b>{personaName()}</b>
      {children}
    </div>
  )
}

const isVisible = ({ category, state, status }: ActivityEntry) =>
  category?.toLowerCase() !== 'liveness' && Boolean(state) && status.trim() !== ''
