import { Flag } from 'lucide-react'
import { useSelectedPeriod, useLoad } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Card,
  Cards,
  EmptyState,
  ErrorNotices,
  HintText,
  PeriodSelector,
  Section,
  Skeleton,
} from '../../../kit/ui/index.ts'
import { getWeekOrMonthPeriod, shiftPeriod } from '../../../lib/period.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { formatDate } from '../../../lib/time.ts'
import { getTimeFlagBadge, getVarianceBadge } from '../display.ts'
import { dismissTimeFlag, loadWorkerScoresAndFlags } from '../requests.ts'
import { isTimeFlagOpen, type TimeFlag, type WorkerScore } from '../time.ts'
import type { TimeTracking } from '../useTimeTracking.ts'

/**
 * Loads the performance scores of the workers for one month, and the time entries that were flagged
 * as unusual. The panel also uses them to show the number of open flags on its tab.
 */
export function useWorkerPerformance(isEnabled: boolean) {
  const [month, setMonth] = useSelectedPeriod((now) => getWeekOrMonthPeriod('month', now))
  const monthKey = month.start.slice(0, 7)
  const load = useLoad(
    ['time performance', monthKey],
    (signal) => loadWorkerScoresAndFlags(monthKey, signal),
    {
      enabled: isEnabled,
      keepPreviousData: true,
      reloadOnPageReturn: true,
    },
  )
  return { month, setMonth, load }
}

interface PerformanceProps {
  timeTracking: TimeTracking
  workerPerformance: ReturnType<typeof useWorkerPerformance>
}

/**
 * Compares the hours that each worker has logged for tasks with the time that such tasks usually
 * take.
 */
export function WorkerPerformance({ timeTracking, workerPerformance }: PerformanceProps) {
  const { action } = timeTracking
  const { month, setMonth, load } = workerPerformance
  const earliest = shiftPeriod(getWeekOrMonthPeriod('month'), -11).start
  // Don't show the figures of another month while this one is loading.
  const loadedPerformance = load.isPreviousData ? undefined : load.data
  const openFlags = loadedPerformance?.flags.filter(isTimeFlagOpen) ?? []
  const dismissFlag = ({ id, worker_name }: TimeFlag) =>
    action.run(`flag ${id}`, worker_name, async () => {
      await dismissTimeFlag(id)
      load.setData((shown) => ({
        ...shown,
        flags: shown.flags.map((flag) =>
          flag.id === id ? { ...flag, status: 'dismissed' } : flag,
        ),
      }))
    })

  return (
    <>
      <PeriodSelector value={month} onChange={setMonth} earliest={earliest} />
      <ErrorNotices loadState={load} />
      {!loadedPerformance && !load.error && <Skeleton shape="text" />}
      {loadedPerformance && (
        <>
          <Section
            title="Worker Comparison"
            toolGroup="work"
            collapsible="phone"
            initiallyOpen
            hidesTitleFromAssistant
          >
            {loadedPerformance.scores.length === 0 ? (
              <EmptyState
                icon="chart"
                title="No performance data yet."
                text="Once your team logs time entries, QV will start building baselines automatically."
              />
            ) : (
              <Cards size="wide">
                {loadedPerformance.scores.map((score) => (
                  <WorkerScoreCard
                    key={score.worker_name}
                    score={score}
                    openFlagCount={
                      openFlags.filter((flag) => flag.worker_name === score.worker_name).length
                    }
                  />
                ))}
              </Cards>
            )}
          </Section>
          <Section
            title="Open Flags"
            count={openFlags.length}
            toolGroup="work"
            collapsible="phone"
            initiallyOpen
            hidesTitleFromAssistant
          >
            {openFlags.length === 0 ? (
              <EmptyState icon="check" title="No open flags — everything looks normal." />
            ) : (
              <Cards size="wide">
                {openFlags.map((flag) => (
                  <TimeFlagCard
                    key={flag.id}
                    flag={flag}
                    busy={action.isBusy(`flag ${flag.id}`)}
                    onDismiss={() => void dismissFlag(flag)}
                  />
                ))}
              </Cards>
            )}
          </Section>
        </>
      )}
      <Section
        title="How QV learns"
        toolGroup="work"
        hidesTitleFromAssistant
        className="qv-section-quiet"
      >
        <p>
          QV starts with built-in task estimates (agency, trades, medical, legal, education). Every
          time your team logs hours with a description, QV compares it against the expected range.
          After 5+ similar tasks, your team's actual history replaces the built-in estimate.
          Dismissing a flag tells QV the complexity was legitimate — it adjusts its threshold
          accordingly.
        </p>
      </Section>
    </>
  )
}

interface WorkerScoreCardProps {
  score: WorkerScore
  openFlagCount: number
}

function WorkerScoreCard({ score, openFlagCount }: WorkerScoreCardProps) {
  const { label, tone } = getVarianceBadge(score.variance_pct)
  const stalledTaskCount = Math.trunc(score.rabbit_hole_count)
  const formatHours = (value: number, digits: number) => `${value.toFixed(digits)}h`
  return (
    <Card
      title={score.worker_name}
      endContent={<Badge tone={tone}>{label}</Badge>}
      note={[
        `${formatHours(score.total_hours, 1)} logged`,
        formatCountWithNoun(score.total_entries, 'entry', 'entries'),
        `avg ${formatHours(score.avg_hours_per_entry, 2)} per task`,
        `team avg ${formatHours(score.team_avg_hours_per_entry, 2)}`,
      ].join(' · ')}
    >
      {openFlagCount + stalledTaskCount > 0 && (
        <p className="qv-time-warnings">
          {openFlagCount > 0 && (
            <Badge tone="high" icon={<Flag />}>
              {formatCountWithNoun(openFlagCount, 'flag')}
            </Badge>
          )}
          {stalledTaskCount > 0 && (
            <Badge tone="high" icon="warning">
              {formatCountWithNoun(stalledTaskCount, 'task')} went silent 48h+ without completing
            </Badge>
          )}
        </p>
      )}
    </Card>
  )
}

interface TimeFlagCardProps {
  flag: TimeFlag
  busy: boolean
  onDismiss: () => void
}

function TimeFlagCard({ flag, busy, onDismiss }: TimeFlagCardProps) {
  const { label, tone } = getTimeFlagBadge(flag.flag_type)
  const { baseline_min: minHours, baseline_max: maxHours, baseline_source: source } = flag
  return (
    <Card
      className="qv-time-flag"
      data-tone={tone}
      title={flag.worker_name}
      endContent={<Badge tone={tone}>{label}</Badge>}
      note={[flag.project_name && `on ${flag.project_name}`, formatDate(flag.work_date)]
        .filter(Boolean)
        .join(' · ')}
      actions={
        <Button size="small" busy={busy} hidesRow onClick={onDismiss}>
          Dismiss
        </Button>
      }
    >
      <p>{flag.flag_reason}</p>
      {Boolean(minHours && maxHours) && (
        <HintText>
          Expected {minHours}–{maxHours}h (
          {source === 'account_learned' ? 'your team history' : 'QV estimate'})
        </HintText>
      )}
    </Card>
  )
}
