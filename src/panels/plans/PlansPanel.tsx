import { use, useEffect, useState } from 'react'
import {
  emitResourceChanged,
  UnsavedInputContext,
  useConfirmLeave,
  usePanelAdapter,
  usePanelTabRequests,
} from '../../kit/context/index.ts'
import { useLoad, useRecord, useStableCallback } from '../../kit/data/index.ts'
import type { OwnHost, PanelProps } from '../../kit/panels/index.ts'
import { Notice, PanelFrame, PanelTabs, useToast } from '../../kit/ui/index.ts'
import { listen } from '../../lib/events.ts'
import { plural } from '../../lib/text.ts'
import { CalendarDestinationPicker } from '../calendar/index.ts'
import { CreatePlan } from './create/CreatePlan.tsx'
import { PlanView } from './detail/PlanView.tsx'
import { PLAN_STATUS_FILTERS } from './kinds.ts'
import { matchingPlans, PlansList, withoutPlan } from './list/PlansList.tsx'
import { loadPlan, loadPlanFolders, loadPlans } from './plans.ts'
import './plans.css'

export interface PlansPanelProps extends PanelProps {
  host: OwnHost<'plans'>
  /** The plan that is open. */
  planId: number | null
  /** The conversation beside the panel. */
  threadId: number | null
}

/** The plans of the company: a list, one that is open, or the form for a new one. */
export default function PlansPanel(props: PlansPanelProps) {
  const { host, planId, threadId, ...frame } = props
  const [status, setStatus] = useState('active')
  const [search, setSearch] = useState('')
  const [isCreating, setCreating] = useState(false)
  const [places] = useState(() => new Map<string, number>())
  const toast = useToast(5000)
  const typed = use(UnsavedInputContext)
  const confirmLeave = useConfirmLeave()
  const list = useLoad(['plans', status], (signal) => loadPlans(status, signal), {
    keepOld: true,
    reloadOn: ['plans'],
  })
  const record = useRecord(['plan', planId], (signal) => loadPlan(planId ?? 0, signal), {
    when: planId !== null,
    keepOld: true,
    reloadOn: ['plans'],
  })
  const folders = useLoad(['plan folders'], loadPlanFolders, {
    keepOld: true,
    reloadOn: ['plans'],
  })
  // The list stays until the plan is there.
  const plan = record.data?.id === planId ? record.data : undefined
  if (isCreating && plan) setCreating(false)
  const view = isCreating ? 'create' : 'list'
  // An open plan tells by itself how it is seen.
  usePanelAdapter({
    ...(!plan && { view }),
    filters: { status, search },
    loading: list.loading,
  })
  // Coming late, it would move a plan's entries down on a phone.
  useEffect(() => void CalendarDestinationPicker.load(), [])
  useEffect(
    () =>
      listen('qv:plans-refresh', () =>
        emitResourceChanged(['plans'], { type: 'local_panel_refresh' }),
      ),
    [],
  )

  const openPlan = useStableCallback((id: number | null) => host.retarget({ focusPlanId: id }))
  const showList = () => {
    // It counts what the plan consists of.
    if (plan) void list.reload()
    openPlan(null)
    setCreating(false)
  }
  const showForm = () => {
    // One that couldn't be opened is forgotten.
    openPlan(null)
    setCreating(true)
  }
  usePanelTabRequests('plans', frame.isOpen && view !== 'create', (tab) => {
    if (typed.isDirty() || !PLAN_STATUS_FILTERS.some(({ value }) => value === tab)) return
    setStatus(tab)
    showList()
  })

  if (plan)
    return (
      <PlanView
        key={plan.id}
        frame={frame}
        places={places}
        host={host}
        threadId={threadId}
        record={{ ...record, data: plan }}
        folders={folders.data ?? []}
        onBack={showList}
        onChanged={list.reload}
        onDeleted={() => {
          toast(`“${plan.name}” is deleted.`)
          list.change(withoutPlan(plan.id))
          showList()
        }}
      />
    )

  const shown = matchingPlans(list.data?.plans ?? [], search)
  return (
    <PanelFrame
      {...frame}
      family="planning"
      label="Plans"
      icon="clipboard"
      scrollPositions={places}
      subject={view}
      closeLabel="Close Plans"
      {...(isCreating
        ? { title: 'New plan', backLabel: 'Back to Plans', onBack: () => confirmLeave(showList) }
        : {
            title: 'Plans',
            note: list.outdated ? '…' : list.data && plural(shown.length, 'plan'),
            noteLabel: 'Plan information',
            add: { label: 'New Plan', onClick: showForm },
            onRefresh: () => void list.reload(),
            refreshing: list.refreshing,
            refreshLabel: 'Refresh plans',
            top: (
              <PanelTabs
                label="Plan status"
                value={status}
                onChange={setStatus}
                options={PLAN_STATUS_FILTERS}
              />
            ),
          })}
    >
      {planId !== null && record.error && (
        <Notice
          tone="error"
          onRetry={() => void record.reload()}
          retrying={record.refreshing}
          onDismiss={() => openPlan(null)}
        >
          {record.error}
        </Notice>
      )}
      {isCreating ? (
        <CreatePlan
          folders={folders.data ?? []}
          onCancel={() => {
            typed.discard()
            showList()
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
          shown={shown}
          openingId={record.error ? null : planId}
          search={search}
          onSearch={setSearch}
          onOpen={openPlan}
          onCreate={showForm}
          toast={toast}
        />
      )}
    </PanelFrame>
  )
}
