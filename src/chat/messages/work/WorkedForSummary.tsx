import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { Sign } from '../../../kit/icons/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { plural } from '../../../lib/text.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import { personaName } from '../../../lib/session.ts'
import { workedFor } from './activity.ts'
import { ActivityLogList } from './ActivityLogList.tsx'

interface WorkedForSummaryProps {
  startedAt: number | undefined
  endedAt: number | undefined
  activityLog: readonly ActivityEntry[]
}

/** How long an answer took; a press shows its steps. */
export function WorkedForSummary({ startedAt, endedAt, activityLog }: WorkedForSummaryProps) {
  const [isOpen, setOpen] = useState(false)
  const work = workedFor(activityLog, startedAt, endedAt)
  if (!work) return null
  return (
    <>
      <button
        type="button"
        className="qv-worked-for"
        title={`Show ${personaName()} workstream`}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <Sign sign="⋯" />
        {` Worked for ${work.seconds}s · ${plural(work.steps.length, 'step')}`}
        <ChevronRight aria-hidden />
      </button>
      <AnimatedCollapse open={isOpen}>
        <ActivityLogList log={work.steps} startedAt={work.start} />
      </AnimatedCollapse>
    </>
  )
}
