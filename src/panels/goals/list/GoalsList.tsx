/*
 * Renders the list of goals as cards, with a page button below and a welcome screen when there is
 * nothing to list. Data flows down from `goals`, which holds both the loaded pages and the
 * selected status; clicks flow back up through the callbacks, so nothing is changed or deleted
 * here. A card shows the tracked values of its goal or its steps, followed by small charts and a
 * line of facts.
 */
import { memo } from 'react'
import { useStableCallback } from '../../../kit/data/index.ts'
import {
  Button,
  Card,
  Cards,
  EmptyState,
  HintText,
  IconButton,
  ListOrStatus,
  Menu,
  ProgressBar,
  ToolHint,
  ToolWelcome,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { HINT, WELCOME } from '../intro.ts'
import {
  getGoalSummaryText,
  formatLatestAndTargetValues,
  isValueTracked,
} from '../progress/summary.ts'
import { Sparkline } from '../progress/Sparkline.tsx'
import { StepsBar } from '../progress/StepsBar.tsx'
import type { Goal } from '../records.ts'
import type { Goals } from '../useGoalsAndOpenedGoal.ts'

interface GoalsListProps {
  goals: Goals
  onOpen: (goal: Goal) => void
  onViewProgress: (goal: Goal) => void
  onDelete: (goal: Goal) => void
  onCreate: () => void
}

/** The goals with the selected status, and their progress. */
export function GoalsList({ goals, onOpen, onViewProgress, onDelete, onCreate }: GoalsListProps) {
  const { list, status } = goals
  const isPhone = useIsPhone()
  // `GoalCard` is memoized, which only helps if its props stay the same. Passing the callbacks on
  // directly would render all cards again whenever the parent creates new functions.
  const handlers = {
    onOpen: useStableCallback(onOpen),
    onViewProgress: useStableCallback(onViewProgress),
    onDelete: useStableCallback(onDelete),
  }
  // Before the first response there is no data, so goals count as enabled. Otherwise the message
  // that they're turned off would appear while loading.
  const isEnabled = list.data?.lastResponse.isEnabled ?? true
  if (!isEnabled)
    return <EmptyState icon="goal" title="Goals is currently turned off for this account." />
  // The hint about the status is for filters such as 'paused'; with 'active' or 'all', the welcome
  // content is enough. While the items still belong to the previous filter, the button for more is
  // disabled, so that pages of two filters aren't mixed.
  return (
    <>
      {isPhone && <ToolHint content={HINT} />}
      <ListOrStatus
        loadState={list}
        count={list.items.length}
        shape="cards"
        empty={
          <>
            {status !== 'active' && status !== 'all' && <HintText>No {status} goals yet.</HintText>}
            <ToolWelcome
              content={WELCOME}
              actions={[{ label: 'Create a goal', onClick: onCreate }]}
            />
          </>
        }
      >
        <Cards size="wide" aria-busy={list.isPreviousData}>
          {list.items.map((goal) => (
            <GoalCard key={goal.id} goal={goal} showsStatus={status === 'all'} {...handlers} />
          ))}
        </Cards>
        {list.hasMore && (
          <div className="qv-goal-more">
            <Button busy={list.loadingMore} disabled={list.isPreviousData} onClick={list.showMore}>
              {`Show more (${list.items.length} of ${list.data?.lastResponse.total ?? 0})`}
            </Button>
          </div>
        )}
      </ListOrStatus>
    </>
  )
}

interface GoalCardProps extends Pick<GoalsListProps, 'onOpen' | 'onViewProgress' | 'onDelete'> {
  goal: Goal
  /**
   * True if the list mixes statuses, which is the case with the filter 'all'. With other filters
   * the status would be the same on every card.
   */
  showsStatus: boolean
}

/**
 * The handlers receive the whole goal, so the same three functions can serve all cards.
 */
const GoalCard = memo(function GoalCard(props: GoalCardProps) {
  const { goal, showsStatus, onOpen, onViewProgress, onDelete } = props
  const { title } = goal
  // Opening the card and choosing “Edit” do the same. The title is repeated in the labels so that
  // screen reader users can tell the buttons of different cards apart.
  return (
    <Card
      className="qv-goal-card"
      data-qv-record={`goal ${goal.id}`}
      startContent="goal"
      title={title}
      onOpen={() => onOpen(goal)}
      endContent={
        <span className="qv-goal-card-actions">
          <IconButton
            icon="chart"
            label={`View progress for ${title}`}
            title="View progress"
            onClick={() => onViewProgress(goal)}
          />
          <Menu
            label={`Options for ${title}`}
            closesOnScroll
            items={[
              { label: `Edit ${title}`, icon: 'edit', onSelect: () => onOpen(goal) },
              {
                label: `Delete ${title}`,
                icon: 'delete',
                tone: 'danger',
                // Only reports the choice. The card stays until the parent passes a list without
                // this goal.
                onSelect: () => onDelete(goal),
              },
            ]}
          />
        </span>
      }
    >
      <GoalSnapshot goal={goal} status={showsStatus ? titleCaseKey(goal.status) : ''} />
    </Card>
  )
})

/** Summary of a goal in the list: its status, its latest value and its progress. */
function GoalSnapshot({ goal, status }: { goal: Goal; status: string }) {
  const { steps, progress } = goal
  // Empty parts are dropped before joining, so there is no stray separator. A paused goal can give
  // “Paused · 2 readings · 3 entries”, or just “Paused” if it has no records.
  const facts = [status, getGoalSummaryText(goal)].filter(Boolean).join(' · ')
  // Used only for goals without a tracked value, since the others show their latest value or a
  // placeholder for it.
  const hasNoUpdates = steps.length === 0 && progress.record_count === 0
  return (
    <>
      {isValueTracked(goal) ? (
        <TrackedValues goal={goal} />
      ) : (
        <>
          {hasNoUpdates && <HintText>No updates yet</HintText>}
          {steps.length > 0 && <StepsBar goal={goal} />}
        </>
      )}
      {progress.series
        .filter(({ points }) => points.length > 0)
        .map((series) => (
          <Sparkline key={`${series.name} ${series.unit}`} series={series} />
        ))}
      {facts && <HintText>{facts}</HintText>}
    </>
  )
}

/** The latest value and the target of a goal. If both are numbers, also shows the progress. */
function TrackedValues({ goal }: { goal: Goal }) {
  const { tracking, outcome_percent } = goal
  const { latest, target } = formatLatestAndTargetValues(goal)
  // Limits the percentage to the range of the bar: 130 becomes 100 and -20 becomes 0. Null is kept
  // apart from 0, because it means that there is no progress to show and the bar is left out.
  const percent = outcome_percent === null ? null : Math.max(0, Math.min(100, outcome_percent))
  return (
    <>
      <p className="qv-goal-figures">
        <span>
          Latest <strong>{latest}</strong>
        </span>
        <span>
          Target <strong>{target}</strong>
        </span>
      </p>
      {tracking === 'number' && percent !== null && (
        <div className="qv-goal-measured">
          <ProgressBar label="Measured goal progress" value={percent} />
          <small>{percent}%</small>
        </div>
      )}
    </>
  )
}
