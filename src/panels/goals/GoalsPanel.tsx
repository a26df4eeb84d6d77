/*
 * Shows one view of the user's goals at a time and connects it to the shared panel frame.
 * `useGoalsAndOpenedGoal` supplies the list, the status filter and the goal for `goalId`, and
 * `useGoalsView` turns that id and goal into a `view`. The name of the view then picks the header,
 * the scroll key, the name reported to the assistant and the content. The views move on by calling
 * the functions of `useGoalsView` that they get as props.
 */
import { use, useState } from 'react'
import {
  UnsavedInputContext,
  useConfirmLeave,
  usePanelAdapter,
  usePanelTabRequests,
} from '../../kit/context/index.ts'
import { useLoad } from '../../kit/data/index.ts'
import type { OwnHost, PanelProps } from '../../kit/panels/index.ts'
import {
  Notice,
  PanelFrame,
  PanelTabs,
  ToolHint,
  useIsPhone,
  useToast,
} from '../../kit/ui/index.ts'
import { OpenedGoalView } from './detail/OpenedGoalView.tsx'
import { NewGoalForm } from './editor/NewGoalForm.tsx'
import { GOAL_FILTERS, loadGoalProgressHistory } from './goals.ts'
import { HINT } from './intro.ts'
import { GoalsList } from './list/GoalsList.tsx'
import { DISCARD_QUESTION } from './parts.tsx'
import { GoalProgressHistory } from './progress/GoalProgressHistory.tsx'
import { GOAL_RESOURCES, useGoalsAndOpenedGoal } from './useGoalsAndOpenedGoal.ts'
import { useGoalsView, type GoalsView } from './useGoalsView.ts'
import './goals.css'

export interface GoalsPanelProps extends PanelProps {
  host: OwnHost<'goals'>
  /** Id of the opened goal. */
  goalId: number | null
}

const GUIDANCE =
  'Goals are private. Read the selected saved goal through goal_read in a private conversation before reporting or changing it. Panel drafts are not saved records.'

/** The user's goals, which no one else can see. */
export default function GoalsPanel({ host, goalId, ...frame }: GoalsPanelProps) {
  const goals = useGoalsAndOpenedGoal(goalId)
  // `loadedGoal` is the load with its error and refresh state, and `goal` is the goal itself. They
  // are separate because a reload can fail while a goal is still there: dismissing the error then
  // just clears it. Without a goal there is nothing to go back to, so dismissing shows the list.
  const { list, loadedGoal, goal, status } = goals
  const isPhone = useIsPhone()
  const goalsView = useGoalsView({ goalId, goal, host })
  const { view, openSubview, openGoal, openNewGoalForm, showGoalList } = goalsView
  const isList = view.name === 'list'
  // The initializer runs once and there is no setter, so `PanelFrame` gets the same map on each
  // render. The list uses the key `list`, while goal 7 uses `detail 7` or `history 7`, which keeps
  // positions of different goals and views apart.
  const [scrollPositions] = useState(() => new Map<string, number>())
  const toast = useToast(5000)
  const confirmLeave = useConfirmLeave(DISCARD_QUESTION)
  const unsavedInput = use(UnsavedInputContext)

  // This loads here, not in `GoalProgressHistory`, because the panel's refresh button reloads it.
  const history = useGoalProgressHistory(view)
  // The history load is disabled outside the history view, so it is reloaded only while that view
  // is open.
  const refreshPanel = () => {
    if (view.name === 'history') void history.reload()
    void goals.reload()
  }

  usePanelAdapter({
    view: VIEW_NAMES_FOR_ASSISTANT[view.name],
    selected: { goal_id: view.goal?.id ?? null },
    loading: list.loading,
    guidance: GUIDANCE,
  })

  // A request for another tab is dropped if there is unsaved input, whereas the back button asks
  // before discarding it. Unknown tab values are dropped too, so `setStatus` gets only values from
  // `GOAL_FILTERS` here.
  usePanelTabRequests('goals', frame.isOpen, (tab) => {
    if (unsavedInput.hasUnsavedInput() || !GOAL_FILTERS.some(({ value }) => value === tab)) return
    goals.setStatus(tab)
    showGoalList()
  })
  // Counts as enabled until the list has loaded, so the add button and the tabs don't appear late.
  // Both disappear if the response says otherwise.
  const isEnabled = list.data?.lastResponse.isEnabled ?? true
  const listHeader = {
    title: 'Goals',
    note: 'Your goals and progress',
    addButton: isEnabled ? { label: 'Add goal', onClick: openNewGoalForm } : undefined,
    subheader: isEnabled && (
      <PanelTabs
        label="Goal status"
        value={status}
        onChange={goals.setStatus}
        options={GOAL_FILTERS}
        endContent={!isPhone && <ToolHint content={HINT} />}
      />
    ),
  }
  const goalHeader = {
    title: view.name === 'edit' ? 'Goals' : (view.goal?.title ?? 'Goals'),
    backLabel: 'All goals',
    onBack: () => confirmLeave(showGoalList),
  }
  return (
    <PanelFrame
      {...frame}
      private
      toolGroup="planning"
      label="Goals"
      icon="goal"
      scrollPositions={scrollPositions}
      scrollKey={isList ? 'list' : `${view.name} ${view.goal?.id}`}
      closeLabel="Close Goals"
      onRefresh={refreshPanel}
      refreshing={list.refreshing || loadedGoal.refreshing}
      refreshLabel="Refresh goals"
      {...(isList ? listHeader : goalHeader)}
    >
      {goalId !== null && loadedGoal.error && (
        <Notice
          tone="error"
          onRetry={() => void loadedGoal.reload()}
          retrying={loadedGoal.refreshing}
          onDismiss={goal ? loadedGoal.clearError : showGoalList}
        >
          {loadedGoal.error}
        </Notice>
      )}
      {view.name === 'list' && (
        <GoalsList
          goals={goals}
          onOpen={({ id }) => openGoal(id)}
          onViewProgress={(listedGoal) => openSubview({ name: 'history', goal: listedGoal })}
          onDelete={({ id }) => goalsView.openGoalAndConfirmDeletion(id)}
          onCreate={openNewGoalForm}
        />
      )}
      {view.name === 'new goal' && (
        <NewGoalForm goals={goals} onCreated={openGoal} onClose={showGoalList} />
      )}
      {view.name === 'history' && (
        <GoalProgressHistory key={view.goal.id} goal={view.goal} history={history} />
      )}
      {(view.name === 'detail' || view.name === 'edit') && (
        <OpenedGoalView
          key={view.goal.id}
          view={view}
          goals={goals}
          host={host}
          toast={toast}
          openSubview={openSubview}
          closeSubview={goalsView.closeSubview}
        />
      )}
    </PanelFrame>
  )
}

/** Loads the history of a goal's progress while it is displayed. */
function useGoalProgressHistory(view: GoalsView) {
  // Undefined in all other views, which turns the load off. The `?? 0` below just satisfies the
  // parameter type.
  const goalId = view.name === 'history' ? view.goal.id : undefined
  return useLoad(
    ['goal progress', goalId],
    (signal) => loadGoalProgressHistory(goalId ?? 0, { signal }),
    { enabled: goalId !== undefined, reloadOn: GOAL_RESOURCES },
  )
}

/**
 * A new goal is reported as `edit` too, but without a goal id. The `Record` type makes the
 * compiler demand an entry for each view that is added.
 */
const VIEW_NAMES_FOR_ASSISTANT: Record<GoalsView['name'], string> = {
  list: 'list',
  detail: 'detail',
  edit: 'edit',
  'new goal': 'edit',
  history: 'progress history (read only)',
}
