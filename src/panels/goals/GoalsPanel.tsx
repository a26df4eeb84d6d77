import { use, useState } from 'react'
import {
  UnsavedInputContext,
  useConfirmLeave,
  usePanelAdapter,
  usePanelTabRequests,
} from '../../kit/context/index.ts'
import { useLoad, useStableCallback } from '../../kit/data/index.ts'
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
import type { Goal } from './records.ts'
import { GOAL_RESOURCES, useGoalsAndOpenedGoal } from './useGoalsAndOpenedGoal.ts'
import { useGoalScreen, type GoalScreen } from './useGoalScreen.ts'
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
  const { list, loadedGoal, goal, status } = goals
  const isPhone = useIsPhone()
  const { screen, openScreen, closeScreen, openGoal } = useGoalScreen(goalId, host)
  const view = getGoalsView(screen, goal)
  const isList = view.name === 'list'
  const isNewGoalOpen = useStableCallback(() => view.name === 'new goal')
  const [scrollPositions] = useState(() => new Map<string, number>())
  const toast = useToast(5000)
  const confirmLeave = useConfirmLeave(DISCARD_QUESTION)
  const unsavedInput = use(UnsavedInputContext)

  // This loads here, not in `GoalProgressHistory`, because the panel's refresh button reloads it.
  const historyGoalId = view.name === 'history' ? view.goal.id : undefined
  const history = useLoad(
    ['goal progress', historyGoalId],
    (signal) => loadGoalProgressHistory(historyGoalId ?? 0, { signal }),
    { enabled: historyGoalId !== undefined, reloadOn: GOAL_RESOURCES },
  )
  const refreshPanel = () => {
    if (historyGoalId !== undefined) void history.reload()
    void goals.reload()
  }

  usePanelAdapter({
    view: VIEW_NAMES_FOR_ASSISTANT[view.name],
    selected: { goal_id: view.goal?.id ?? null },
    loading: list.loading,
    guidance: GUIDANCE,
  })

  const showGoalList = () => openGoal(null)
  usePanelTabRequests('goals', frame.isOpen, (tab) => {
    if (unsavedInput.hasUnsavedInput() || !GOAL_FILTERS.some(({ value }) => value === tab)) return
    goals.setStatus(tab)
    showGoalList()
  })
  const isEnabled = list.data?.lastResponse.isEnabled ?? true
  const listHeader = {
    title: 'Goals',
    note: 'Your goals and progress',
    addButton: isEnabled
      ? { label: 'Add goal', onClick: () => openGoal(null, { at: 'new' }) }
      : undefined,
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
          onHistory={(listedGoal) => openScreen({ at: 'history', goal: listedGoal })}
          onDelete={({ id }) => openGoal(id, { at: 'delete' })}
          onCreate={() => openGoal(null, { at: 'new' })}
        />
      )}
      {view.name === 'new goal' && (
        <NewGoalForm
          goals={goals}
          onCreated={(id) => {
            // The user may have left the form while the goal was being created.
            if (isNewGoalOpen()) openGoal(id)
          }}
          onClose={showGoalList}
        />
      )}
      {view.name === 'history' && (
        <GoalProgressHistory key={view.goal.id} goal={view.goal} history={history} />
      )}
      {(view.name === 'detail' || view.name === 'edit') && (
        <OpenedGoalView
          key={view.goal.id}
          goal={view.goal}
          goals={goals}
          host={host}
          toast={toast}
          screen={screen}
          openScreen={openScreen}
          closeScreen={closeScreen}
        />
      )}
    </PanelFrame>
  )
}

/** What the panel displays. */
type GoalsView =
  | { name: 'list' | 'new goal'; goal?: undefined }
  | { name: 'detail' | 'edit' | 'history'; goal: Goal }

function getGoalsView(screen: GoalScreen | null, openedGoal: Goal | undefined): GoalsView {
  if (screen?.at === 'history') return { name: 'history', goal: screen.goal }
  if (screen?.at === 'new') return { name: 'new goal' }
  if (!openedGoal) return { name: 'list' }
  return { name: screen?.at === 'edit' ? 'edit' : 'detail', goal: openedGoal }
}

const VIEW_NAMES_FOR_ASSISTANT: Record<GoalsView['name'], string> = {
  list: 'list',
  detail: 'detail',
  edit: 'edit',
  'new goal': 'edit',
  history: 'progress history (read only)',
}
