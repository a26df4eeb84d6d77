import type { OwnHost } from '../../../kit/panels/index.ts'
import { path } from '../../../lib/urls.ts'
import { plansRequest } from '../plans.ts'
import type { PlanItem } from '../entryRecords.ts'

interface DocumentOptions {
  /** Id of the conversation in which the assistant creates the document. */
  threadId: number | null
  /**
   * The plan's entry from which the document is created. If not set, the document contains the
   * whole plan.
   */
  item?: PlanItem
}

/**
 * Asks the assistant in the chat to create a document from a plan. The service links the next file
 * that appears in the conversation to the plan.
 */
export async function requestPlanDocumentInChat(
  host: OwnHost,
  planId: number,
  { threadId, item }: DocumentOptions,
  prompt: string,
): Promise<void> {
  const address = path`/api/plans/${planId}/resources/generation-context`
  const context = {
    plan_node_uuid: item?.node_uuid || null,
    plan_item_id: item && !item.node_uuid ? item.id : null,
    thread_id: threadId,
    link_role: 'generated',
    label: item?.title ?? null,
  }
  const errorMessage = 'Failed to start the document conversation in chat.'
  /**
   * Called after a failure. Tells the service not to link the next file in the conversation to the
   * plan.
   */
  const cancelFileLinking = () =>
    plansRequest(address, { method: 'DELETE', json: context }).catch(() => undefined)
  try {
    await plansRequest(address, { method: 'POST', json: context, unreachable: errorMessage })
    await host.sendMessage(prompt, () => void cancelFileLinking(), threadId)
  } catch (failure) {
    await cancelFileLinking()
    throw failure
  }
}

export const getPlanDocumentPrompt = ({ name }: { name: string }): string =>
  `Generate a print-friendly PDF containing the full saved plan "${name}". Produce it now with sensible layout defaults; do not ask me to choose a format or which plan contents to include unless generation is genuinely blocked. When the file is created, keep it linked to this plan as a generated document.`

export const getPlanEntryPdfPrompt = (plan: { name: string }, { title }: PlanItem): string =>
  `Generate a print-friendly PDF containing the full saved content for "${title}" on the saved plan "${plan.name}". Produce it now with sensible layout defaults; do not ask me to choose a format or which item contents to include unless generation is genuinely blocked. When the file is created, keep it linked to this exact plan item as a generated document.`
