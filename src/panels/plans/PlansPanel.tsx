import { use, useEffect, useState } from 'react'
import {
  emitResourceChanged,
  UnsavedInputContext,
  useConfirmLeave,
  usePanelAdapter,
  usePanelTabRequests,
} from '../../kit/context/index.ts'
import { useLoad, useLoadRecord, useStableCallback } from '../../kit/data/index.ts'
import type { OwnHost, PanelProps } from '../../kit/panels/index.ts'
import { Notice, PanelFrame, PanelTabs, useToast } from '../../kit/ui/index.ts'
import { onAppEvent } from '../../lib/events.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { CalendarDestinationPicker } from '../calendar/index.ts'
import { CreatePlanForm } from './create/CreatePlanForm.tsx'
import { PlanView } from './detail/PlanView.tsx'
import { PLAN_STATUS_FILTERS } from './kinds.ts'
import { filterPlans, withoutPlan } from './list/planListing.ts'
import { PlansList } from './list/PlansList.tsx'
import { loadPlan, loadPlanFolders, loadPlans } from './plans.ts'
import './plans.css'

export interface PlansPanelProps extends PanelProps {
  host: OwnHost<'plans'>
  /** Id of the opened plan, or null for the list of plans. */
  planId: number | null
  /** Id of the conversation that is displayed next to the panel. */
  threadId: number | null
}

/** Lists the plans, and shows an opened plan or the form for a new one. */
export default function PlansPanel(props: PlansPanelProps) {
  const { host, planId, threadId, ...frame } = props
  const [status, setStatus] = useState('active')
  const [search, setSearch] = useState('')
  const [isCreating, setCreating] = useState(false)
  const [scrollPositions] = useState(() => new Map<string, number>())
  const toast = useToast(5000)
  const unsavedInput = use(UnsavedInputContext)
  const confirmLeave = useConfirmLeave()
  const list = useLoad(['plans', status], (signal) => loadPlans(status, signal), {
    keepPreviousData: true,
    reloadOn: ['plans'],
  })
  const loadedPlan = useLoadRecord(['plan', planId], (signal) => loadPlan(planId ?? 0, signal), {
    enabled: planId !== null,
    keepPreviousData: true,
    reloadOn: ['plans'],
  })
  const folders = useLoad(['plan folders'], loadPlanFolders, {
    keepPreviousData: true,
    reloadOn: ['plans'],
  })
  // Keep showing the list until the plan has loaded.
  const plan = loadedPlan.data?.id === planId ? loadedPlan.data : undefined
  // A plan can be opened from outside the panel while the form for a new one is displayed.
  if (isCreating && plan) setCreating(false)
  const viewWithoutPlan = isCreating ? 'create' : 'list'
  usePanelAdapter({
    // An opened plan tells the assistant itself which view is displayed.
    ...(!plan && { view: viewWithoutPlan }),
    filters: { status, search },
    loading: list.loading,
  })
  // Load the component for choosing a calendar before a plan is opened. If it appeared later, it
  // would move the entries of the plan down on phones.
  useEffect(() => void CalendarDestinationPicker.load(), [])
  useEffect(
    () =>
      onAppEvent('qv:plans-refresh', () =>
        emitResourceChanged(['plans'], { type: 'local_panel_refresh' }),
      ),
    [],
  )

  const openPlan = useStableCallback((id: number | null) => host.changeTarget({ focusPlanId: id }))
  const showPlanList = () => {
    // Reload the list of plans, because it shows how many entries each plan has, and this may have
    // changed.
    if (plan) void list.reload()
    openPlan(null)
    setCreating(false)
  }
  const showCreatePlanForm = () => {
    // Close the opened plan. This also dismisses the error of a plan that couldn't be opened.
    openPlan(null)
    setCreating(true)
  }
  usePanelTabRequests('plans', frame.isOpen && !isCreating, (tab) => {
    if (unsavedInput.hasUnsavedInput() || !PLAN_STATUS_FILTERS.some(({ value }) => value === tab))
      return
    setStatus(tab)
    showPlanList()
  })

  if (plan)
    return (
      <PlanView
        key={plan.id}
        frame={frame}
        scrollPositions={scrollPositions}
        host={host}
        threadId={threadId}
        loadedPlan={{ ...loadedPlan, data: plan }}
        folders={folders.data ?? []}
        onBack={showPlanList}
        onChanged={list.reload}
        onDeleted={() => {
          toast(`“${plan.name}” is deleted.`)
          list.setData(withoutPlan(plan.id))
          showPlanList()
        }}
      />
    )

  const visiblePlans = filterPlans(list.data?.plans ?? [], search)
  const listHeader = {
    title: 'Plans',
    note: list.isPreviousData ? '…' : list.data && formatCountWithNoun(visiblePlans.length, 'plan'),
    noteLabel: 'Plan information',
    addButton: { label: 'New Plan', onClick: showCreatePlanForm },
    onRefresh: () => void list.reload(),
    refreshing: list.refreshing,
    refreshLabel: 'Refresh plans',
    subheader: (
      <PanelTabs
        label="Plan status"
        value={status}
        onChange={setStatus}
        options={PLAN_STATUS_FILTERS}
      />
    ),
  }
  const createFormHeader = {
    title: 'New plan',
    backLabel: 'Back to Plans',
    onBack: () => confirmLeave(showPlanList),
  }
  return (
    <PanelFrame
      {...frame}
      toolGroup="planning"
      label="Plans"
      icon="clipboard"
      scrollPositions={scrollPositions}
      scrollKey={viewWithoutPlan}
      closeLabel="Close Plans"
      {...(isCreating ? createFormHeader : listHeader)}
    >
      {planId !== null && loadedPlan.error && (
        <Notice
          tone="error"
          onRetry={() => void loadedPlan.reload()}
          retrying={loadedPlan.refreshing}
          onDismiss={() => openPlan(null)}
        >
          {loadedPlan.error}
        </Notice>
      )}
      {isCreating ? (
        <CreatePlanForm
          folders={folders.data ?? []}
          onCancel={() => {
            unsavedInput.discardUnsaved()
            showPlanList()
          }}
          onCreated={(id) => {
            setCreating(false)
            openPlan(id)
            void list.reload()
          }}
        />
      ) : (
        <PlansList
          list={list}
          visiblePlans={visiblePlans}
          openingId={loadedPlan.error ? null : planId}
          search={search}
          onSearch={setSearch}
          onOpen={openPlan}
          onCreate={showCreatePlanForm}
          toast={toast}
        />
      )}
    </PanelFrame>
  )
}
