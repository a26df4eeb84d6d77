import { Bug } from 'lucide-react'
import { useState } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { bindFields, useActionRunner, usePagedList } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  Badge,
  HintText,
  List,
  ListOrStatus,
  Pagination,
  PanelFrame,
  SecondarySections,
  ActionError,
  Row,
  Select,
  StatisticCard,
  StatisticCards,
  Toolbar,
  ToolHint,
  useIsPhone,
  useToast,
} from '../../kit/ui/index.ts'
import { formatCount, titleCaseKey } from '../../lib/text.ts'
import { formatDateTime, parseTimeFromService, formatTimeAgo } from '../../lib/time.ts'
import { BugReportDialog } from './BugReportDialog.tsx'
import {
  loadBugReport,
  loadBugReportPage,
  SEVERITIES,
  getBugSeverityTone,
  STATUSES,
  getBugStatusTone,
  type BugFilters,
  type BugReport,
  type BugReportPage,
} from './bugReports.ts'
import { HINT } from './intro.ts'
import { getReviewVerdictBadge } from './qa/reviews.ts'
import { BugQaReviewReport, useQaReviewReport } from './qa/BugQaReviewReport.tsx'
import './bug-reports.css'

interface BugReportsPanelProps extends PanelProps {
  /**
   * Whether the user can open the QA Inspector. This is only possible for a super admin who is
   * impersonating a user.
   */
  canInspect: boolean
  /** Closes this panel, so that the QA Inspector is visible. */
  onInspect: () => void
}

const ALL_BUGS: BugFilters = { status: 'all', severity: 'all' }

/** Lists the bug reports from users, with their status. */
export default function BugReportsPanel(props: BugReportsPanelProps) {
  const { canInspect, onInspect, ...frame } = props
  const isPhone = useIsPhone()
  const [filters, setFilters] = useState(ALL_BUGS)
  const [selectedBug, setSelectedBug] = useState<BugReport | null>(null)
  const toast = useToast(4000)
  const action = useActionRunner()
  const bugs = usePagedList(
    ['bug reports', filters],
    (page, signal) => loadBugReportPage(filters, page, signal),
    { keepPreviousData: true, reloadOnPageReturn: true },
  )
  const qaReviewReport = useQaReviewReport()
  const reloadBugsAndQaReviews = () => {
    void bugs.reload()
    void qaReviewReport.load.reload()
  }
  // The response for the displayed page also contains the totals of all reports.
  const { stats, pagination, generated_at } = bugs.data?.lastResponse ?? {}
  usePanelAdapter({
    view: selectedBug ? 'bug_detail' : 'bug_reports',
    selected: { bug_id: selectedBug?.id },
    filters: { ...filters, page: bugs.page },
    loading: bugs.loading,
  })
  const field = bindFields(filters, (part) => setFilters((current) => ({ ...current, ...part })))
  const isFiltered = filters.status !== 'all' || filters.severity !== 'all'
  return (
    <PanelFrame
      {...frame}
      toolGroup="admin"
      icon={<Bug />}
      title="Bug Reports"
      note={getPanelNote(generated_at, bugs.loading)}
      noteLabel="Bug report update information"
      closeLabel="Close"
      onRefresh={reloadBugsAndQaReviews}
      refreshing={bugs.refreshing}
      scrollKey={`${JSON.stringify(filters)} ${bugs.page}`}
    >
      <Toolbar className="qv-bug-overview">
        {/* On wide screens, the button shares a line with the totals. Once they have loaded, there is
            no room for its text. */}
        <ToolHint content={HINT} isIconOnly={!isPhone} />
        {(stats || bugs.loading) && <BugTotals stats={stats} />}
      </Toolbar>
      <SecondarySections>
        <BugQaReviewReport
          report={qaReviewReport}
          onOpenBug={(id) =>
            void action.run('open', async () => setSelectedBug(await loadBugReport(id)))
          }
        />
      </SecondarySections>
      <ActionError>{action.error}</ActionError>
      <Toolbar>
        <Select
          aria-label="Status"
          options={[{ value: 'all', label: 'All Statuses' }, ...STATUSES]}
          {...field('status')}
        />
        <Select
          aria-label="Severity"
          options={[{ value: 'all', label: 'All Severities' }, ...SEVERITIES]}
          {...field('severity')}
        />
      </Toolbar>
      <ListOrStatus
        loadState={bugs}
        count={bugs.items.length}
        empty={{ icon: 'check', title: 'No bug reports found' }}
        onClear={isFiltered && (() => setFilters(ALL_BUGS))}
      >
        <List aria-busy={bugs.isPreviousData || bugs.loadingMore}>
          {bugs.items.map((bug) => (
            <BugRow key={bug.id} bug={bug} onOpen={() => setSelectedBug(bug)} />
          ))}
        </List>
        {pagination && (
          <Pagination
            label="Bug reports"
            page={pagination.page}
            pages={pagination.total_pages}
            summary={`Page ${pagination.page} of ${pagination.total_pages} (${formatCount(pagination.total)} total)`}
            buttonTexts={['← Prev', 'Next →']}
            disabled={bugs.loadingMore || bugs.isPreviousData}
            onChange={bugs.goTo}
          />
        )}
      </ListOrStatus>
      {selectedBug && (
        <BugReportDialog
          key={selectedBug.id}
          bug={selectedBug}
          canInspect={canInspect}
          onInspect={onInspect}
          onQaReviewChanged={reloadBugsAndQaReviews}
          onClose={() => setSelectedBug(null)}
          onUpdated={(status) => {
            toast(`Bug #${selectedBug.id} updated to "${titleCaseKey(status)}"`)
            reloadBugsAndQaReviews()
          }}
        />
      )}
    </PanelFrame>
  )
}

function getPanelNote(generatedAt: string | undefined, isLoading: boolean): string {
  const lastUpdated = formatDateTime(generatedAt, { year: false, ifNoZone: 'local' })
  if (lastUpdated) return `Last updated: ${lastUpdated}`
  return isLoading ? 'Loading…' : 'Review and manage user-submitted issues'
}

/** Totals of all reports. Reserves their space while `stats` hasn't loaded. */
const BugTotals = ({ stats }: { stats: BugReportPage['stats'] | undefined }) => (
  <StatisticCards isCompact isLoading={!stats}>
    <StatisticCard label="Total" value={formatCount(stats?.total)} />
    <StatisticCard label="New" tone="info" value={formatCount(stats?.new)} />
    <StatisticCard label="In Progress" tone="accent" value={formatCount(stats?.in_progress)} />
    <StatisticCard label="Critical Open" tone="error" value={formatCount(stats?.critical)} />
  </StatisticCards>
)

function BugRow({ bug, onOpen }: { bug: BugReport; onOpen: () => void }) {
  const { id, severity, status, qa_review: review, category, created_at } = bug
  const created = parseTimeFromService(created_at, { ifNoZone: 'local' })
  const facts = [
    `By: ${bug.reporter_name}`,
    created ? formatTimeAgo(created) : created_at,
    bug.current_model && `Model: ${bug.current_model}`,
    bug.thread_id && `Thread: #${bug.thread_id}`,
  ]
  const reviewBadge = review && getReviewVerdictBadge(review)
  return (
    <Row
      className="qv-bug"
      title={
        <>
          <HintText as="span">#{id}</HintText> {bug.title}
        </>
      }
      note={
        <>
          <span className="qv-bug-text">{bug.description}</span>
          <span className="qv-bug-badges">
            <Badge pill tone={getBugSeverityTone(severity)}>
              {severity.toUpperCase()}
            </Badge>
            <Badge pill tone={getBugStatusTone(status)}>
              {status.replaceAll('_', ' ').toUpperCase()}
            </Badge>
            {reviewBadge && (
              <Badge pill tone={reviewBadge.tone}>
                {reviewBadge.label}
              </Badge>
            )}
            {category && <HintText as="span">{titleCaseKey(category)}</HintText>}
          </span>
          <HintText as="span">{facts.filter(Boolean).join(' · ')}</HintText>
        </>
      }
      onOpen={onOpen}
    />
  )
}
