import {
  useRunWithAlertAfterLeaving,
  type Action,
  type Loaded,
  type Selection,
} from '../../../kit/data/index.ts'
import { confirmAction, type ShowToast } from '../../../kit/ui/index.ts'
import { runLeadAction, saveLead, type LeadAction, type LeadPage } from '../requests.ts'
import { canEditLead, leadDisplayTitle, type TrackedLead } from '../tracked.ts'
import { getPermanentDeleteConfirmationText } from './purgeQuestion.ts'

export type SelectedLeadActions = ReturnType<typeof useSelectedLeadActions>

interface SelectedLeadsOptions {
  list: Loaded<LeadPage>
  selection: Selection<number>
  selectedLeads: readonly TrackedLead[]
  action: Action
  toast: ShowToast
}

/** Returns the actions that change all selected leads. */
export function useSelectedLeadActions(options: SelectedLeadsOptions) {
  const { list, selection, selectedLeads, action, toast } = options
  const runWithAlert = useRunWithAlertAfterLeaving()

  /** Changes the leads one after the other. After a failure, the previous ones stay changed. */
  async function changeSelectedLeads(change: (lead: TrackedLead) => Promise<unknown>) {
    if (!selectedLeads.every(canEditLead))
      throw new Error('Only the assigned salesperson or an administrator can change a lead.')
    const changedIds: number[] = []
    try {
      for (const lead of selectedLeads) {
        // If the user leaves and a lead can't be changed, an alert names it.
        await runWithAlert(leadDisplayTitle(lead), () => change(lead))
        changedIds.push(lead.id)
      }
    } finally {
      // Only deselect the leads that were changed, so that the user can try again with the
      // others.
      selection.remove(changedIds)
      const areAllChanged = changedIds.length === selectedLeads.length
      toast(
        `${changedIds.length} of ${selectedLeads.length} lead(s) updated.`,
        areAllChanged ? 'success' : 'warning',
      )
      await list.reload()
    }
  }

  return {
    runAction(name: LeadAction) {
      // If the user can't change all selected leads, don't ask, because `changeSelectedLeads` only
      // shows an error.
      const shouldConfirm = name === 'purge' && selectedLeads.every(canEditLead)
      const question = getPermanentDeleteConfirmationText(selectedLeads.length)
      if (shouldConfirm && !confirmAction(question)) return
      void action.run('change', () => changeSelectedLeads((lead) => runLeadAction(lead, name)))
    },
    moveToStage: (stage: string) =>
      action.run('change', () => {
        if (stage === 'won' || stage === 'lost') throw new Error(CLOSE_ONE_BY_ONE)
        return changeSelectedLeads((lead) => saveLead(lead, { stage }))
      }),
  }
}

const CLOSE_ONE_BY_ONE =
  'Open each lead to enter its actual close date and final deal value before closing it.'
