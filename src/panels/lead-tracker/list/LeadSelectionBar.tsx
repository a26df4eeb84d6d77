import { useState } from 'react'
import type { Loaded, Selection } from '../../../kit/data/index.ts'
import { Button, Select, SelectionBar } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { ContactsExportShare } from '../../contacts/index.ts'
import { LEAD_STAGES } from '../leads.ts'
import type { LeadAction, LeadFilters, LeadPage } from '../requests.ts'
import type { TrackedLead } from '../tracked.ts'
import type { SelectedLeadActions } from './useSelectedLeadActions.ts'

interface LeadSelectionBarProps {
  list: Loaded<LeadPage>
  filters: LeadFilters
  selection: Selection<number>
  selectedLeads: readonly TrackedLead[]
  actions: SelectedLeadActions
  busy: boolean
  onAsk: (text: string) => void
}

/** Actions for the selected leads, and the export of these or of all matching leads. */
export function LeadSelectionBar(props: LeadSelectionBarProps) {
  const { list, filters, selection, selectedLeads, actions, busy, onAsk } = props
  const { scope, view, search, stage } = filters
  const { leads = [], total = 0 } = list.data ?? {}
  const isArchiveOrTrash = view === 'archive' || view === 'trash'
  const actionsInView = ACTIONS[isArchiveOrTrash ? view : 'other']
  return (
    <div className="qv-lead-selection">
      <SelectionBar
        selection={selection}
        visibleIds={leads.map(({ id }) => id)}
        allLabel="Select all on this page"
        summary={
          list.isPreviousData
            ? 'Updating leads…'
            : `${selectedLeads.length} selected · ${formatCountWithNoun(total, 'matching lead')}`
        }
      >
        {selectedLeads.length > 0 && (
          <>
            {!isArchiveOrTrash && (
              <MoveToStageMenu
                count={selectedLeads.length}
                busy={busy}
                onMove={actions.moveToStage}
              />
            )}
            {actionsInView.map(([name, label]) => (
              <Button
                key={name}
                size="small"
                disabled={busy}
                onClick={() => actions.runAction(name)}
              >
                {label}
              </Button>
            ))}
          </>
        )}
      </SelectionBar>
      <ContactsExportShare
        iconOnly
        label={
          selectedLeads.length > 0
            ? 'Export selected / CRM handoff'
            : 'Export filtered list / CRM handoff'
        }
        filters={{
          source: 'leads',
          scope,
          search,
          view,
          stage,
          ...(selectedLeads.length > 0 && {
            keys: selectedLeads.map(({ id }) => `lead:${id}`),
          }),
        }}
        onAsk={onAsk}
      />
    </div>
  )
}

const ACTIONS: Record<'archive' | 'trash' | 'other', [LeadAction, string][]> = {
  trash: [
    ['restore', 'Restore'],
    ['purge', 'Delete permanently'],
  ],
  archive: [
    ['restore', 'Restore'],
    ['trash', 'Move to trash'],
  ],
  other: [
    ['archive', 'Archive'],
    ['trash', 'Move to trash'],
  ],
}

interface MoveToStageMenuProps {
  count: number
  busy: boolean
  onMove: (stage: string) => Promise<unknown>
}

function MoveToStageMenu({ count, busy, onMove }: MoveToStageMenuProps) {
  const [stage, setStage] = useState('')
  return (
    <>
      <Select
        aria-label="Move selected to"
        disabled={busy}
        options={[{ value: '', label: 'Choose a stage' }, ...LEAD_STAGES]}
        value={stage}
        onChange={setStage}
      />
      <Button size="small" busy={busy} disabled={stage === ''} onClick={() => void onMove(stage)}>
        Move {formatCountWithNoun(count, 'lead')}
      </Button>
    </>
  )
}
