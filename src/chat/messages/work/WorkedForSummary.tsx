import { ChevronRight } from 'lucide-react'
import { IconForTextSymbol } from '../../../kit/icons/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import { getWorkStepsAndDuration } from './activity.ts'
import { ExpandableProgressSteps } from './ExpandableProgressSteps.tsx'

interface WorkedForSummaryProps {
  startedAt: number | undefined
  endedAt: number | undefined
  activityLog: readonly ActivityEntry[]
}

/** Shows how long an answer took. Clicking it expands all progress steps. */
export function WorkedForSummary({ startedAt, endedAt, activityLog }: WorkedForSummaryProps) {
  const work = getWorkStepsAndDuration(activityLog, startedAt, endedAt)
  if (!work) return null
  return (
    <ExpandableProgressSteps className="qv-worked-for" log={work.steps} startedAt={work.start}>
      <IconForTextSymbol sign="⋯" />
      {` Worked for ${work.seconds}s · ${formatCountWithNoun(work.steps.length, 'step')}`}
      <ChevronRight aria-hidden />
    </ExpandableProgressSteps>
  )
}
