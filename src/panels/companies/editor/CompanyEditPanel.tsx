import { useId } from 'react'
import {
  UnsavedInputContext,
  usePanelAdapter,
  useUnsavedInputTracker,
} from '../../../kit/context/index.ts'
import { useLoad, useLoadRecord } from '../../../kit/data/index.ts'
import type { CompanyRef, PanelProps } from '../../../kit/panels/index.ts'
import { PanelFrame, PanelTabs, RecordStates, ToolHint } from '../../../kit/ui/index.ts'
import { createBlankCompany, type CompanyDetail } from '../company.ts'
import { loadCompany, getNoCompanyReason } from '../companyRequests.ts'
import { ProfileFooter } from '../profile/ProfileFooter.tsx'
import { HINT } from './intro.ts'
import { getVisibleCompanyTabs, type TabId, type TabTarget } from './tabs.ts'
import { useCompanyProfileForm } from './useCompanyProfileForm.ts'
import '../companies.css'

export interface CompanyEditPanelProps extends PanelProps {
  companyId: CompanyRef | 'new'
  /** Whether a company that is created here becomes the account's own company. */
  isOwn: boolean
  tab: string
  tabTarget: TabTarget
  onTab: (tab: TabId, tabTarget: TabTarget) => void
  /** Called when all changes to the company are saved. */
  onSaved: () => void
}

const NO_TARGET: TabTarget = { documentId: null, templateAction: null }

/** Creates a company, or edits everything that the assistant knows about one. */
export default function CompanyEditPanel(props: CompanyEditPanelProps) {
  const { companyId, isOwn, tabTarget, onTab, onSaved, ...frame } = props
  const isNew = companyId === 'new'
  const record = useEditableCompany(companyId, isOwn)
  const detail = record.data ?? createBlankCompany(isOwn)
  const { company, role } = detail
  const profile = useCompanyProfileForm({ record, detail, isOwn, onSaved })
  const unsavedInput = useUnsavedInputTracker()

  const tabs = record.data ? getVisibleCompanyTabs(detail) : []
  // If this company doesn't have the requested tab, show the first one.
  const tab = tabs.find(({ id }) => id === props.tab) ?? tabs[0]
  usePanelAdapter({ view: tab?.id ?? props.tab, selected: { company_id: companyId } })

  const openTab = (id: TabId, target: Partial<TabTarget> = {}) => {
    const openSelectedTab = () => onTab(id, { ...NO_TARGET, ...target })
    if (id !== tab?.id) unsavedInput.confirmLeave(openSelectedTab)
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
      subheader={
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
      <RecordStates loadState={record}>
        {() =>
          tab && (
            <UnsavedInputContext value={unsavedInput}>
              <tab.Tab
                key={tab.id}
                detail={detail}
                profile={profile}
                onSaved={() => void record.reload()}
                changeOptimistically={record.changeOptimistically}
                tabTarget={tabTarget}
                clearTabTarget={() => onTab(tab.id, NO_TARGET)}
                openTab={openTab}
              />
            </UnsavedInputContext>
          )
        }
      </RecordStates>
    </PanelFrame>
  )
}

/** Loads the company for editing, or starts with an empty one if it's new. */
function useEditableCompany(companyId: CompanyRef | 'new', isOwn: boolean) {
  const isNew = companyId === 'new'
  // Each new company has its own cache key, because the one that was created before it may still be
  // saving.
  const newCompanyKey = useId()
  const newCompany = useLoad<CompanyDetail>(
    ['company', newCompanyKey],
    // Once the new company is saved, a reload must not replace it with an empty one.
    async (_signal, currentCompany) => currentCompany ?? createBlankCompany(isOwn),
    { enabled: isNew },
  )
  const storedCompany = useLoadRecord(
    ['company', companyId],
    (signal) => loadEditableCompany(companyId as CompanyRef, signal),
    { enabled: !isNew, reloadOn: isNew ? undefined : ['companies'] },
  )
  return isNew ? newCompany : storedCompany
}

/** Loads a company for editing. Fails if the user can't see any of its tabs. */
async function loadEditableCompany(ref: CompanyRef, signal: AbortSignal) {
  const detail = await loadCompany(ref, signal).catch((failure: unknown) => {
    throw getNoCompanyReason(failure)
      ? new Error('Your company hasn’t been set up yet. Please contact your administrator.')
      : failure
  })
  if (getVisibleCompanyTabs(detail).length === 0)
    throw new Error("You don't have permission to access this company workspace.")
  return detail
}
