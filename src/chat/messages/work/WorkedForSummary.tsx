import { ChevronRight } from 'lucide-react'
import { Sign } from '../../../kit/icons/index.ts'
import { plural } from '../../../lib/text.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import { workedFor } from './activity.ts'
import { StepsBelow } from './StepsBelow.tsx'

interface WorkedForSummaryProps {
  startedAt: number | undefined
  endedAt: number | undefined
  activityLog: readonly ActivityEntry[]
}

/** How long an answer took. A click expands all steps. */
export function WorkedForSummary({ startedAt, endedAt, activityLog }: WorkedForSummaryProps) {
  const work = workedFor(activityLog, startedAt, endedAt)
  if (!work) return null
  return (
    <StepsBelow className="qv-worked-for" log={work.steps} startedAt={work.start}>
      <Sign sign="⋯" />
      {` Worked for ${work.seconds}s · ${plural(work.steps.length, 'step')}`}
      <ChevronRight aria-hidden />
    </StepsBelow>
  )
}
