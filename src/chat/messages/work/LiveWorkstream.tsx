import { useSession } from '../../../kit/data/index.ts'
import { Sign } from '../../../kit/icons/index.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import { personaName } from '../../../lib/session.ts'
import { activityText, isVisibleActivityEntry, latestSteps, pastStateMark } from './activity.ts'
import { StepsBelow } from './StepsBelow.tsx'
import { WorkingSpinner } from './WorkingSpinner.tsx'

interface LiveWorkstreamProps {
  liveEntry: ActivityEntry | null
  activityLog: readonly ActivityEntry[]
  startedAt: number | undefined
}

/** The current progress of a streaming answer. */
export function LiveWorkstream({ liveEntry, activityLog, startedAt }: LiveWorkstreamProps) {
  const persona = useSession(personaName)
  const steps = latestSteps(activityLog, liveEntry)
  const current = steps.at(-1)
  const lines = (
    <>
      {steps.slice(0, -1).map((step, index) => (
        <span key={index}>
          <b>
            <Sign sign={pastStateMark(step)} />
          </b>
          {activityText(step)}
        </span>
      ))}
      <span key="current" data-qv-current="">
        <WorkingSpinner />
        {current ? activityText(current) : `${persona} is thinking…`}
      </span>
    </>
  )
  if (activityLog.filter(isVisibleActivityEntry).length < 2)
    return <div className="qv-live-work">{lines}</div>
  return (
    <StepsBelow className="qv-live-work" log={activityLog} startedAt={startedAt}>
      {lines}
    </StepsBelow>
  )
}
