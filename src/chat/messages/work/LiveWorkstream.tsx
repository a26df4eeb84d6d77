import { useSession } from '../../../kit/data/index.ts'
import { IconForTextSymbol } from '../../../kit/icons/index.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import { personaName } from '../../../lib/session.ts'
import {
  getActivityText,
  isVisibleActivityEntry,
  getLatestActivitySteps,
  getPastStepSymbol,
} from './activity.ts'
import { ExpandableProgressSteps } from './ExpandableProgressSteps.tsx'
import { WorkingSpinner } from './WorkingSpinner.tsx'

interface LiveWorkstreamProps {
  liveEntry: ActivityEntry | null
  activityLog: readonly ActivityEntry[]
  startedAt: number | undefined
}

/** The current progress of a streaming answer. */
export function LiveWorkstream({ liveEntry, activityLog, startedAt }: LiveWorkstreamProps) {
  const persona = useSession(personaName)
  const steps = getLatestActivitySteps(activityLog, liveEntry)
  const current = steps.at(-1)
  const workStepList = (
    <>
      {steps.slice(0, -1).map((step, index) => (
        <span key={index}>
          <b>
            <IconForTextSymbol sign={getPastStepSymbol(step)} />
          </b>
          {getActivityText(step)}
        </span>
      ))}
      <span key="current" data-qv-current="">
        <WorkingSpinner />
        {current ? getActivityText(current) : `${persona} is thinking…`}
      </span>
    </>
  )
  if (activityLog.filter(isVisibleActivityEntry).length < 2)
    return <div className="qv-live-work">{workStepList}</div>
  return (
    <ExpandableProgressSteps className="qv-live-work" log={activityLog} startedAt={startedAt}>
      {workStepList}
    </ExpandableProgressSteps>
  )
}
