/*
 * Shows the latest leads in two places: as a dashboard card and as an expandable row of the
 * compact list. Both render the same `LeadSummary`, which reads the user's own leads from the
 * dashboard's data and requests the company's leads separately when they are selected. The
 * selected scope and the row's open state are in the view store, so the card and the row share one
 * scope.
 */
import { useStore } from '../../../kit/data/index.ts'
import { Notice, Select } from '../../../kit/ui/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { ModuleCard } from '../modules/ModuleCard.tsx'
import { ModuleCardButtons } from '../modules/ModuleCardButtons.tsx'
import { ModuleRow } from '../modules/ModuleRow.tsx'
import { ModuleNote } from '../modules/moduleParts.tsx'
import { selectLeadsRow, OPEN_LEADS } from '../modules/selectors/business.ts'
import { readLeadSection, type Sections } from '../records.ts'
import { useDashboardModuleData } from '../useDashboardModuleData.ts'
import { useDashboardSection, useDashboardSelector } from '../useDashboardSection.ts'
import { useViewStore } from '../createDashboardViewStore.ts'
import { DashboardLeadDetails } from './DashboardLeadDetails.tsx'
import './leads.css'

const BUTTONS = [OPEN_LEADS]

export const LeadsCard = () => (
  <ModuleCard buttons={BUTTONS}>
    <LeadSummary />
  </ModuleCard>
)

export function LeadsRow() {
  const view = useViewStore()
  const isOpen = useStore(view, ({ expandedRows }) => expandedRows.includes('leads'))
  const rowData = useDashboardSelector(selectLeadsRow)
  return (
    <ModuleRow
      {...rowData}
      expansion={{
        isOpen,
        onToggle: () => view.toggleRow('leads'),
        content: (
          <section aria-label="Dashboard leads">
            <LeadSummary />
            <ModuleCardButtons buttons={BUTTONS} />
          </section>
        ),
      }}
    />
  )
}

/**
 * Created once for the module, with the message to use by default when the request fails.
 */
const request = createHttpClient(getDefaultErrorMessageOptions('Company leads could not refresh.'))

const SCOPES = [
  { value: 'mine', label: 'My Leads' },
  { value: 'company', label: 'Company Leads' },
] as const

/** The latest leads of the user or of the whole company. */
function LeadSummary() {
  const ownLeads = useDashboardSection('lead_tracker')
  const view = useViewStore()
  const selectedScope = useStore(view, ({ leadScope }) => leadScope)
  const canSeeCompanyLeads = ownLeads.team
  // The stored scope counts only while the user can see company leads. If "company" is stored but
  // `team` is falsy, the user's own leads are shown and the stored choice stays as it is.
  const scope = canSeeCompanyLeads ? selectedScope : 'mine'
  // Hooks must run on every render, so this one is switched off with `isEnabled` instead of being
  // called conditionally.
  const companyLeads = useDashboardModuleData(
    'company-leads',
    (signal) =>
      request('/api/lead-tracker/summary', {
        read: readLeadSection,
        query: { scope: 'company' },
        cache: 'no-store',
        signal,
      }),
    { reloadOnSection: 'lead_tracker', isEnabled: scope === 'company' },
  )
  // Company data can be missing, and then either the loading note or the error notice is shown,
  // not both. If there is data as well as an error, the notice appears above the list.
  const visibleLeads = scope === 'company' ? companyLeads.data : ownLeads
  return (
    <>
      {canSeeCompanyLeads && (
        <Select
          aria-label="Dashboard lead ownership"
          assistantFieldName="leadScope"
          value={scope}
          onChange={(leadScope) => view.change({ leadScope })}
          options={SCOPES}
        />
      )}
      {scope === 'company' && companyLeads.error && (
        <Notice
          tone="error"
          retrying={companyLeads.refreshing}
          onRetry={() => void companyLeads.reload()}
        >
          {companyLeads.error}
        </Notice>
      )}
      {visibleLeads ? (
        <LeadList {...visibleLeads} />
      ) : (
        !companyLeads.error && <ModuleNote>Loading company leads…</ModuleNote>
      )}
    </>
  )
}

/**
 * `open` is the total and `recent` holds the leads to display, so the two can differ. With 12 open
 * and 5 recent leads, the last line says that 5 are shown and points to Lead Tracker for all 12.
 * With 3 open and no recent leads, the note points there too, instead of claiming that there are
 * none.
 */
const LeadList = ({ open, needs_attention, recent }: Sections['lead_tracker']) => (
  <>
    <p className="qv-module-state">
      {formatCountWithNoun(open, 'open lead')} · {needs_attention} need attention
    </p>
    {recent.map((lead) => (
      <DashboardLeadDetails key={lead.id} lead={lead} />
    ))}
    {recent.length === 0 && (
      <ModuleNote>
        {open > 0 ? 'Open Lead Tracker to view your leads.' : 'No open leads yet.'}
      </ModuleNote>
    )}
    {recent.length > 0 && open > recent.length && (
      <p className="qv-module-state">
        Showing {recent.length} most recently updated. Open Lead Tracker for all {open}.
      </p>
    )}
  </>
)
