import { useId, useLayoutEffect, useRef } from 'react'
import {
  UnsavedInputContext,
  usePanelAdapter,
  useUnsavedInputTracker,
} from '../../../kit/context/index.ts'
import { useRecord } from '../../../kit/data/index.ts'
import type { CompanyRef, PanelProps } from '../../../kit/panels/index.ts'
import { PanelFrame, PanelTabs, RecordStates, ToolHint } from '../../../kit/ui/index.ts'
import { loadCompany, newCompany, noCompanyIn, type CompanyDetail } from '../company.ts'
import { ProfileFooter } from '../profile/ProfileFooter.tsx'
import { HINT } from './intro.ts'
import { tabsFor, type TabId, type TabOpening } from './tabs.ts'
import { useProfile } from './useProfile.ts'
import '../companies.css'

export interface CompanyEditPanelProps extends PanelProps {
  companyId: CompanyRef | 'new'
  /** A new company becomes the account's own company. */
  isOwn: boolean
  tab: string
  opening: TabOpening
  onTab: (tab: TabId, opening: TabOpening) => void
  /** Called when all input is saved. */
  onSaved: () => void
}

const NOTHING: TabOpening = { documentId: null, templateAction: null }

/** Creates a company, or edits everything that the assistant knows about one. */
export default function CompanyEditPanel(props: CompanyEditPanelProps) {
  const { companyId, isOwn, opening, onTab, onSaved, ...frame } = props
  const isNew = companyId === 'new'
  // Each new company gets its own cache key, because the previous one may still be saving.
  const newId = useId()
  const created = useRef<CompanyDetail>(undefined)
  const record = useRecord(
    ['company', isNew ? newId : companyId],
    // Reloading must not replace a company that was just created with an empty one.
    async (signal) =>
      isNew ? (created.current ?? newCompany(isOwn)) : loadEditable(companyId, signal),
    { reloadOn: isNew ? undefined : ['companies'] },
  )
  const detail = record.data ?? newCompany(isOwn)
  useLayoutEffect(() => void (created.current = record.data))
  const { company, role } = detail
  const profile = useProfile({ record, detail, isOwn, onSaved })
  const typedInTab = useUnsavedInputTracker()

  const tabs = record.data ? tabsFor(detail) : []
  // If this company doesn't have the requested tab, show the first one.
  const tab = tabs.find(({ id }) => id === props.tab) ?? tabs[0]
  usePanelAdapter({ view: tab?.id ?? props.tab, selected: { company_id: companyId } })

  const openTab = (id: TabId, on: Partial<TabOpening> = {}) => {
    const go = () => onTab(id, { ...NOTHING, ...on })
    if (id !== tab?.id) typedInTab.confirmLeave(go)
  }
  const name = company.company_name || 'Company'
  return (
    <PanelFrame
      {...frame}
      icon="edit"
      label="Company editor"
      title={
        isNew
          ? 'New Company'
          : role === 'staff'
            ? `Contracts & Documents — ${name}`
            : `Edit ${name}`
      }
      note={!isNew && company.is_internal ? 'Primary Company' : undefined}
      top={
        tab &&
        tabs.length > 1 && (
          <PanelTabs
            label="Company section"
            value={tab.id}
            onChange={(id) => openTab(id)}
            options={tabs.map(({ id, label }) => ({ value: id, label }))}
          />
        )
      }
      footer={tab?.id === 'profile' && <ProfileFooter profile={profile} />}
    >
      {companyId === 'my' && <ToolHint content={HINT} />}
      <RecordStates load={record}>
        {() =>
          tab && (
            <UnsavedInputContext value={typedInTab}>
              <tab.Tab
                key={tab.id}
                detail={detail}
                profile={profile}
                onSaved={() => void record.reload()}
                changeOptimistically={record.changeOptimistically}
                opening={opening}
                onOpened={() => onTab(tab.id, NOTHING)}
                openTab={openTab}
              />
            </UnsavedInputContext>
          )
        }
      </RecordStates>
    </PanelFrame>
  )
}

/** Fails if there is no tab that the user can see. */
async function loadEditable(ref: CompanyRef, signal: AbortSignal) {
  const detail = await loadCompany(ref, signal).catch((failure: unknown) => {
    throw noCompanyIn(failure)
      ? new Error('Your company hasn’t been set up yet. Please contact your administrator.')
      : failure
  })
  if (tabsFor(detail).length === 0)
    throw new Error("You don't have permission to access this company workspace.")
  return detail
}
