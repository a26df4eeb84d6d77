import { useState, type ReactNode } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { personaName } from '../../../lib/session.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import { ActivityLogList } from './ActivityLogList.tsx'

interface ExpandableStepsProps {
  className: string
  log: readonly ActivityEntry[]
  startedAt: number | undefined
  children: ReactNode
}

/** A summary of an answer's progress. Clicking it expands all progress steps. */
export function ExpandableProgressSteps({
  className,
  log,
  startedAt,
  children,
}: ExpandableStepsProps) {
  const [isOpen, setOpen] = useState(false)
  const persona = useSession(personaName)
  return (
    <>
      <button
        type="button"
        className={className}
        title={`Show ${persona} workstream`}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        {children}
      </button>
      <AnimatedCollapse open={isOpen}>
        <ActivityLogList log={log} startedAt={startedAt} />
      </AnimatedCollapse>
    </>
  )
}
