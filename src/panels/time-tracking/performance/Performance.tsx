import { Flag } from 'lucide-react'
import { useSelectedPeriod, useLoad } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Card,
  Cards,
  EmptyState,
  Failures,
  Hint,
  PeriodBar,
  Section,
  Skeleton,
} from '../../../kit/ui/index.ts'
import { periodOf, stepPeriod } from '../../../lib/period.ts'
import { plural } from '../../../lib/text.ts'
import { formatDay } from '../../../lib/time.ts'
import {
  dismissFlag,
  flagBadge,
  isOpenFlag,
  loadPerformance,
  varianceBadge,
  type TimeFlag,
  type WorkerScore,
} from '../time.ts'
import type { TimeTracking } from '../useTimeTracking.ts'

/** Scores and flags of one month. The panel's tab shows the number of open flags. */
export function usePerformance(when: boolean) {
  const [month, setMonth] = useSelectedPeriod((now) => periodOf('month', now))
  const name = month.start.slice(0, 7)
  const load = useLoad(['time performance', name], (signal) => loadPerformance(name, signal), {
    when,
    keepOld: true,
    reloadOn: [],
  })
  return { month, setMonth, load }
}

interface PerformanceProps {
  panel: TimeTracking
  performance: ReturnType<typeof usePerformance>
}

/** Compares each worker's hours with what such tasks usually take. */
export function Performance({ panel, performance }: PerformanceProps) {
  const { action } = panel
  const { month, setMonth, load } = performance
  const earliest = stepPeriod(periodOf('month'), -11).start
  // Don't show the figures of another month while this one is loading.
  const known = load.outdated ? undefined : load.data
  const open = known?.flags.filter(isOpenFlag) ?? []
  const dismiss = ({ id, worker_name }: TimeFlag) =>
    action.run(`flag ${id}`, worker_name, async () => {
      await dismissFlag(id)
      load.change((shown) => ({
        ...shown,
        flags: shown.flags.map((flag) =>
          flag.id === id ? { ...flag, status: 'dismissed' } : flag,
        ),
      }))
    })

  return (
    <>
      <PeriodBar value={month} onChange={setMonth} earliest={earliest} />
      <Failures load={load} />
      {!known && !load.error && <Skeleton shape="text" />}
      {known && (
        <>
          <Section
            title="Worker Comparison"
            family="work"
            folds="phone"
            initiallyOpen
            named={false}
          >
            {known.scores.length === 0 ? (
              <EmptyState
                icon="chart"
                title="No performance data yet."
                text="Once your team logs time entries, QV will start building baselines automatically."
              />
            ) : (
              <Cards size="wide">
                {known.scores.map((score) => (
                  <WorkerScoreCard
                    key={score.worker_name}
                    score={score}
                    flags={open.filter((flag) => flag.worker_name === score.worker_name).length}
                  />
                ))}
              </Cards>
            )}
          </Section>
          <Section
            title="Open Flags"
            count={open.length}
            family="work"
            folds="phone"
            initiallyOpen
            named={false}
          >
            {open.length === 0 ? (
              <EmptyState icon="check" title="No open flags — everything looks normal." />
            ) : (
              <Cards size="wide">
                {open.map((flag) => (
                  <TimeFlagCard
                    key={flag.id}
                    flag={flag}
                    busy={action.isBusy(`flag ${flag.id}`)}
                    onDismiss={() => void dismiss(flag)}
                  />
                ))}
              </Cards>
            )}
          </Section>
        </>
      )}
      <Section title="How QV learns" family="work" named={false} className="qv-section-quiet">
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

function WorkerScoreCard({ score, flags }: { score: WorkerScore; flags: number }) {
  const { label, tone } = varianceBadge(score.variance_pct)
  const silent = Math.trunc(score.rabbit_hole_count)
  const hours = (value: number, digits: number) => `${value.toFixed(digits)}h`
  return (
    <Card
      title={score.worker_name}
      end={<Badge tone={tone}>{label}</Badge>}
      note={[
        `${hours(score.total_hours, 1)} logged`,
        plural(score.total_entries, 'entry', 'entries'),
        `avg ${hours(score.avg_hours_per_entry, 2)} per task`,
        `team avg ${hours(score.team_avg_hours_per_entry, 2)}`,
      ].join(' · ')}
    >
      {flags > 0 && (
        <Badge tone="high" icon={<Flag />}>
          {plural(flags, 'flag')}
        </Badge>
      )}
      {silent > 0 && (
        <Badge tone="high" icon="warning">
          {plural(silent, 'task')} went silent 48h+ without completing
        </Badge>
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
  const { label, tone } = flagBadge(flag.flag_type)
  const { baseline_min: least, baseline_max: most, baseline_source: source } = flag
  return (
    <Card
      className="qv-time-flag"
      data-tone={tone}
      title={flag.worker_name}
      end={<Badge tone={tone}>{label}</Badge>}
      note={[flag.project_name && `on ${flag.project_name}`, formatDay(flag.work_date)]
        .filter(Boolean)
        .join(' · ')}
      actions={
        <Button size="small" busy={busy} leaves onClick={onDismiss}>
          Dismiss
        </Button>
      }
    >
      <p>{flag.flag_reason}</p>
      {Boolean(least && most) && (
        <Hint>
          Expected {least}–{most}h (
          {source === 'account_learned' ? 'your team history' : 'QV estimate'})
        </Hint>
      )}
    </Card>
  )
}
