/*
 * Loads one company, or starts a blank one, and shows its editor as a panel with tabs. The loaded
 * detail decides which tabs exist. The parent holds the selected tab and its target, so a switch
 * goes out through `onTab` and comes back as props. The profile form and the tracker for unsaved
 * input live here, above the tabs, because only the selected tab is rendered.
 */
import {
  UnsavedInputContext,
  usePanelAdapter,
  useUnsavedInputTracker,
} from '../../../kit/context/index.ts'
import type { CompanyRef, PanelProps } from '../../../kit/panels/index.ts'
import { PanelFrame, PanelTabs, RecordOrStatus, ToolHint } from '../../../kit/ui/index.ts'
import { createBlankCompany } from '../company.ts'
import { ProfileFooter } from '../profile/ProfileFooter.tsx'
import { HINT } from './intro.ts'
import { getVisibleCompanyTabs, type TabId, type TabTarget } from './tabs.ts'
import { useCompanyProfileForm } from './useCompanyProfileForm.ts'
import { useEditableCompany } from './useEditableCompany.ts'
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

/**
 * Also the base for every target that `openTab` sends, so that nothing is carried over from an
 * earlier one.
 */
const NO_TARGET: TabTarget = { documentId: null, templateAction: null }

/** Creates a company, or edits everything that the assistant knows about one. */
export default function CompanyEditPanel(props: CompanyEditPanelProps) {
  const { companyId, isOwn, tabTarget, onTab, onSaved, ...frame } = props
  const isNew = companyId === 'new'
  const companyLoad = useEditableCompany(companyId, isOwn)
  // The form hook below needs a detail on every render, even before the data has arrived.
  const detail = companyLoad.data ?? createBlankCompany(isOwn)
  const { company, role } = detail
  const profile = useCompanyProfileForm({ companyLoad, detail, isOwn, onSaved })
  const unsavedInput = useUnsavedInputTracker()

  // Empty until the data is there, because the blank company would give the wrong tabs. `tab` is
  // then undefined, which leaves out the tab bar, the footer and the content.
  const tabs = companyLoad.data ? getVisibleCompanyTabs(detail) : []
  // If this company doesn't have the requested tab, show the first one.
  const tab = tabs.find(({ id }) => id === props.tab) ?? tabs[0]
  // Until the tabs are known, the requested tab is reported as the view.
  usePanelAdapter({ view: tab?.id ?? props.tab, selected: { company_id: companyId } })

  const openTab = (id: TabId, target: Partial<TabTarget> = {}) => {
    // For example, the target `{ documentId: 7 }` becomes `{ documentId: 7, templateAction: null
    // }`.
    const openSelectedTab = () => onTab(id, { ...NO_TARGET, ...target })
    // The switch is passed on as a callback, so that it can wait for the user's answer about
    // unsaved input. Choosing the tab that is already open does nothing.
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
      <RecordOrStatus loadState={companyLoad}>
        {() =>
          tab && (
            <UnsavedInputContext value={unsavedInput}>
              <tab.Tab
                key={tab.id}
                detail={detail}
                profile={profile}
                onSaved={() => void companyLoad.reload()}
                changeOptimistically={companyLoad.changeOptimistically}
                tabTarget={tabTarget}
                clearTabTarget={() => onTab(tab.id, NO_TARGET)}
                openTab={openTab}
              />
            </UnsavedInputContext>
          )
        }
      </RecordOrStatus>
    </PanelFrame>
  )
}
