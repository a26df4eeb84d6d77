import type { Action, Loaded } from '../../kit/data/index.ts'
import { useToast } from '../../kit/ui/index.ts'
import { approveFinanceProposal } from './approveFinanceProposal.ts'
import {
  refreshFinanceProviders,
  resolveFinanceGroup,
  resolveFinanceItem,
  type FinanceApproval,
  type FinanceAttention,
  type FailedRequestGroup,
  type FinanceItem,
} from './finance.ts'
import type { SettingsStatus } from './providers.ts'

interface FinanceActionsOptions {
  deskLoad: Loaded<FinanceAttention>
  integrationStatuses: Loaded<SettingsStatus>
  action: Action
  onAskQuorvin: (text: string) => Promise<void>
  onClose: () => void
}

/**
 * Returns the actions for what Finance Desk lists. Those that change something reload the lists
 * afterwards, and pass a title to `action.run`, which names the item in error messages.
 */
export function useFinanceActions(options: FinanceActionsOptions) {
  const { deskLoad, integrationStatuses, action, onAskQuorvin, onClose } = options
  const toast = useToast(Infinity)
  const reloadDeskAndStatuses = () => Promise.all([deskLoad.reload(), integrationStatuses.reload()])

  const askAndClosePanel = (text: string) =>
    void action.run('ask', async () => {
      await onAskQuorvin(text)
      onClose()
    })

  const refreshProviders = () =>
    void action.run('refresh', async () => {
      const attention = await refreshFinanceProviders()
      deskLoad.setData(() => attention)
      deskLoad.clearError()
      // `deskLoad.setData` does nothing if the list of open items couldn't be loaded before, so try to
      // load it again.
      const [isDeskLoaded] = await Promise.all([
        deskLoad.data ? true : deskLoad.reload(),
        integrationStatuses.reload(),
      ])
      if (isDeskLoaded) toast('Provider facts were reread through Finance Runtime.')
    })

  const resolveItem = ({ item_uuid: uuid, title }: FinanceItem) =>
    void action.run(uuid, title, async () => {
      await resolveFinanceItem(uuid)
      // Remove the item from the list now, so that it disappears even if reloading fails.
      const isOtherItem = ({ item_uuid }: FinanceItem) => item_uuid !== uuid
      deskLoad.setData((current) => ({ ...current, items: current.items.filter(isOtherItem) }))
      await reloadDeskAndStatuses()
    })

  const resolveGroup = (group: FailedRequestGroup) =>
    void action.run(group.group_id, group.title, async () => {
      await resolveFinanceGroup(group)
      await reloadDeskAndStatuses()
    })

  const approveProposal = (approval: FinanceApproval, subject: string) =>
    void action.run(approval.pending_uuid, subject, async () => {
      toast(<span className="qv-finance-lines">{await approveFinanceProposal(approval)}</span>)
      // Remove the approved proposal from the list, so that it can't be approved again even if
      // reloading fails.
      const isOtherApproval = ({ pending_uuid }: FinanceApproval) =>
        pending_uuid !== approval.pending_uuid
      deskLoad.setData((current) => ({
        ...current,
        approvals: current.approvals.filter(isOtherApproval),
      }))
      await reloadDeskAndStatuses()
    })

  return { askAndClosePanel, refreshProviders, resolveItem, resolveGroup, approveProposal }
}

export type FinanceActions = ReturnType<typeof useFinanceActions>
