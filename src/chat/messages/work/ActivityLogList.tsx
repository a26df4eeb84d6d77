import { IconForTextSymbol } from '../../../kit/icons/index.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import { activityStateMark, getActivityText, isVisibleActivityEntry } from './activity.ts'

interface ActivityLogListProps {
  log: readonly ActivityEntry[]
  startedAt: number | undefined
}

/** All progress steps of an answer, with the time of each. */
export function ActivityLogList({ log, startedAt }: ActivityLogListProps) {
  const steps = log.filter(isVisibleActivityEntry)
  if (steps.length === 0) return null
  return (
    <ol className="qv-activity-log">
      {steps.map((step, index) => (
        <li key={index}>
          <b>
            <IconForTextSymbol sign={activityStateMark(step)} />
          </b>
          <time>{`+${formatSecondsSince(startedAt, step.ts)}s`}</time>
          <span>{getActivityText(step)}</span>
        </li>
      ))}
    </ol>
  )
}

const formatSecondsSince = (start: number | undefined, time: number) =>
  (start ? Math.max(0, time - start) / 1000 : 0).toFixed(1)
