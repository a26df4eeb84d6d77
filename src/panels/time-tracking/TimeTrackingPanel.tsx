import type { ReactNode } from 'react'
import { useHasEverBeenTrue } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  ButtonLink,
  ErrorNotices,
  HelpTrigger,
  IconButton,
  PanelFrame,
  PanelTabs,
  ToolHint,
  useIsPhone,
  type TabOption,
} from '../../kit/ui/index.ts'
import { HourBudgets } from './budgets/HourBudgets.tsx'
import { HINT } from './intro.ts'
import { TimeEntryLog } from './log/TimeEntryLog.tsx'
import { ProjectAliases } from './names/ProjectAliases.tsx'
import { WorkerAliases } from './names/WorkerAliases.tsx'
import { WorkerPerformance, useWorkerPerformance } from './performance/WorkerPerformance.tsx'
import { TimeSourceList } from './sources/TimeSourceList.tsx'
import { formatTimeEntryTotals } from './display.ts'
import { isTimeFlagOpen } from './time.ts'
import { TimerBar } from './timer/Timer.tsx'
import { useTimeTracking, type TimeTracking, type TimeView } from './useTimeTracking.ts'
import './time-tracking.css'

interface TimeTrackingPanelProps extends PanelProps {
  role: string
  /** Whether the account has only one user. */
  singleUser?: boolean
}

/** The hours of the whole team, logged in this panel or imported from other tools. */
export default function TimeTrackingPanel(props: TimeTrackingPanelProps) {
  const { role, singleUser = false, ...frame } = props
  const timeTracking = useTimeTracking({ role, singleUser })
  const { view, isManager, action, entries, timer } = timeTracking
  const canCompareWorkers = isManager && !singleUser
  const workerPerformance = useWorkerPerformance(canCompareWorkers && view === 'performance')
  const openFlagCount = workerPerformance.load.data?.flags.filter(isTimeFlagOpen).length
  const isPhone = useIsPhone()
  const runningTimer = timer.data?.timer
  const isEntriesView = view === 'entries'
  const hint = !isPhone && <ToolHint content={HINT} />

  const views: TabOption<TimeView>[] = [
    { value: 'entries', label: isPhone ? 'Time entries' : 'Entries' },
    { value: 'budgets', label: isPhone ? 'Hour budgets' : 'Budgets' },
    { value: 'mappings', label: isPhone ? 'Connections & names' : 'Mappings' },
  ]
  if (canCompareWorkers)
    views.push({
      value: 'performance',
      label: isPhone ? 'Team performance' : 'Performance',
      count: openFlagCount || undefined,
    })

  return (
    <PanelFrame
      {...frame}
      icon="clock"
      title="Time Tracking"
      toolGroup="work"
      scrollKey={view}
      actions={
        <>
          <HelpTrigger title="Time Tracking help">
            <TimeTrackingHelp timeTracking={timeTracking} />
          </HelpTrigger>
          {timeTracking.isConnected && (
            <IconButton
              icon="import"
              label="Sync connected time tools"
              title="Sync all connected integrations"
              data-qv-header-action=""
              busy={action.isBusy('sync')}
              disabled={action.busy}
              onClick={() => void timeTracking.sync()}
            />
          )}
        </>
      }
      addButton={
        isEntriesView
          ? { label: 'Log hours', onClick: () => timeTracking.openNewEntryForm() }
          : undefined
      }
      {...(isEntriesView && {
        onRefresh: () => void entries.reload(),
        refreshing: entries.refreshing,
      })}
      subheader={
        (runningTimer || isManager) && (
          <>
            {runningTimer && <TimerBar timeTracking={timeTracking} runningTimer={runningTimer} />}
            {isManager && (
              <PanelTabs
                label="Time Tracking view"
                value={view}
                onChange={timeTracking.setView}
                options={views}
                endContent={hint}
              />
            )}
          </>
        )
      }
      footer={
        isEntriesView &&
        entries.data &&
        entries.data.length > 0 &&
        !entries.isPreviousData &&
        formatTimeEntryTotals(entries.data)
      }
    >
      {!isManager && hint}
      <ErrorNotices actionRunner={action} />
      <MountedOnFirstShow isShown={isEntriesView}>
        <TimeEntryLog timeTracking={timeTracking} />
      </MountedOnFirstShow>
      {isManager && (
        <>
          <MountedOnFirstShow isShown={view === 'budgets'}>
            <HourBudgets timeTracking={timeTracking} />
          </MountedOnFirstShow>
          <MountedOnFirstShow isShown={view === 'mappings'}>
            <TimeSourceList timeTracking={timeTracking} />
            <WorkerAliases timeTracking={timeTracking} />
            <ProjectAliases timeTracking={timeTracking} />
          </MountedOnFirstShow>
          {canCompareWorkers && (
            <MountedOnFirstShow isShown={view === 'performance'}>
              <WorkerPerformance
                timeTracking={timeTracking}
                workerPerformance={workerPerformance}
              />
            </MountedOnFirstShow>
          )}
        </>
      )}
    </PanelFrame>
  )
}

/**
 * Mounts a view of the panel when it is first opened. It then stays mounted, so that its unsaved
 * input is kept while another view is displayed.
 */
function MountedOnFirstShow({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  const wasShown = useHasEverBeenTrue(isShown)
  return (
    wasShown && (
      <div className="qv-work-view" hidden={!isShown}>
        {children}
      </div>
    )
  )
}

function TimeTrackingHelp({ timeTracking }: { timeTracking: TimeTracking }) {
  const harvest = timeTracking.sources.harvest.data
  switch (timeTracking.view) {
    case 'entries':
      return (
        <>
          <p>
            Your unified time log. Entries come from three places: <strong>Manual</strong> — hours
            you log by hand, <strong>Timer</strong> — live stopwatch sessions you start/stop here,
            and <strong>Harvest</strong> — hours imported automatically when you sync.
          </p>
          {harvest && harvest.status !== 'connected' && (
            <p>
              Want to import from Harvest?{' '}
              <ButtonLink
                size="small"
                icon="external"
                href="/integrations/harvest/connect"
                onClick={(event) => {
                  event.preventDefault()
                  void timeTracking.action.run('sign in', () =>
                    timeTracking.signIn('/integrations/harvest/connect'),
                  )
                }}
              >
                Connect it in Settings
              </ButtonLink>
            </p>
          )}
        </>
      )
    case 'budgets':
      return (
        <p>
          Set hour budgets to track how much time has been spent vs. allocated. Hours are tallied
          from <strong>all sources</strong> — manual entries, timer sessions, and Harvest imports —
          so the project name must match what's on those entries. Select a project from the dropdown
          to see suggestions. The bar turns yellow at 75% and red at 90%.
        </p>
      )
    case 'mappings':
      return (
        <p>
          Mappings link external worker names and project names (from services like Harvest) to your
          internal names so hours roll up correctly in reports and budgets. They're created
          automatically when you sync. You can also ask Quorvin in chat to manage them.
        </p>
      )
    case 'performance':
      return (
        <p>
          QV tracks your team's time patterns and flags tasks that fall outside normal ranges.
          Baselines start from QV's built-in knowledge and sharpen over time using your team's
          actual history. Say <em>"show flagged tasks"</em> or <em>"how is my team doing"</em> in
          chat for a conversational summary.
        </p>
      )
  }
}
