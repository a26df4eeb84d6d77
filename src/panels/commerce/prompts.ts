import type { AttentionItem } from './commerce.ts'

interface Question {
  label: string
  prompt: string
}

/**
 * Returns questions that the user can ask the assistant about an order or item that needs
 * attention. They only ask the assistant to propose changes, not to make them.
 */
export function getAttentionItemPrompts(item: AttentionItem, storeName: string): Question[] {
  const { kind, resource_id } = item
  const questions = [
    {
      label: 'Ask Quorvin',
      prompt:
        item.prompt ||
        `Review this ${storeName} Commerce Desk attention item and tell me the verified state and safe next step.`,
    },
  ]
  if (kind === 'refund_or_return')
    questions.push({
      label: 'Prepare refund review',
      prompt: `Review ${storeName} order ${resource_id} and, if appropriate, stage a refund proposal for approval. Do not execute the refund yet.`,
    })
  if (kind === 'low_stock' || kind === 'out_of_stock')
    questions.push({
      label: 'Prepare stock review',
      prompt: `Review ${storeName} inventory item ${resource_id} and, if appropriate, stage an inventory adjustment proposal for approval. Do not execute the adjustment yet.`,
    })
  return questions
}

export const getReviewAttentionItemsPrompt = (storeName: string) =>
  `Review the ${storeName} Commerce Desk attention items and tell me the verified safe next steps. Do not run refunds or inventory changes without my explicit approval.`

export const ROLLUP_QUESTION =
  'Summarize all connected Commerce stores. Compare recent orders, low-stock items, payouts, and attention items. Do not execute any writes.'

export const getSuggestedQuestions = (storeName: string) => [
  `Any ${storeName} orders overnight?`,
  `Are we low on anything in ${storeName}?`,
  `Search ${storeName} products by SKU`,
]
