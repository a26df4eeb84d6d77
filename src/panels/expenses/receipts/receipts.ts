import type { Period } from '../../../lib/period.ts'
import { createOnce, createRetryIds } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { daysOf, request, type ExpenseEntry, type MadeFile } from '../expenses.ts'

export interface ReceiptFile {
  id: number | string
  name: string
  mime: string
  thumbnail_url: string
  preview_url: string
  download_url: string
}

/** A purchase on paper. It has a file for each page. */
export interface ExpenseReceipt {
  id: number
  name: string
  /** "draft" until it belongs to an expense. */
  status: string
  files?: ReceiptFile[]
  /** What the service has read from it. */
  extraction?: Partial<Reading> | null
  entry?: Pick<ExpenseEntry, 'vendor' | 'transaction_date' | 'amount'> | null
  notice?: string | null
  /** Earlier receipts with the same file. */
  duplicates?: { id: number }[] | null
}

interface Reading {
  vendor: string | null
  amount: number | string | null
  transaction_date: string | null
  category: string | null
  description: string | null
  currency: string | null
  warnings: unknown
}

const PAGE_SIZE = 24

const fallback = 'The receipt request could not be completed.'
const once = createOnce(request)
/** Of all that wait to be sent, each has its own. */
const ids = createRetryIds()

export const isDraft = ({ status }: ExpenseReceipt) => status === 'draft'

export async function loadReceipts(
  period: Period,
  page: number,
  search: string,
  signal: AbortSignal,
) {
  const query = { ...daysOf(period), page, search }
  const answer = await request<{ receipts?: ExpenseReceipt[]; total?: number }>('/receipts', {
    query,
    signal,
    fallback,
  })
  const { receipts: items = [], total = items.length } = answer
  return { items, total, pages: Math.ceil(total / PAGE_SIZE), hasMore: page * PAGE_SIZE < total }
}

export const loadReceipt = (id: number, signal?: AbortSignal) =>
  request<ExpenseReceipt & Record<string, unknown>>(path`/receipts/${id}`, { signal, fallback })

/** `slot` names these files: after a lost answer they are sent as the same request. */
export const sendReceipt = (slot: string, files: readonly File[]): Promise<ExpenseReceipt> =>
  ids.send(slot, null, (id) => {
    const form = new FormData()
    for (const file of files) form.append('files[]', file)
    form.append('request_key', id)
    return request<ExpenseReceipt & Record<string, unknown>>('/receipts', {
      method: 'POST',
      form,
      accept: (answer) => answer['id'],
      fallback,
    })
  })

export const deleteReceipt = (id: number) =>
  request(path`/receipts/${id}`, { method: 'DELETE', fallback })

/** A receipt as its form holds it. */
export interface ReceiptDraft {
  /** The expense that it belongs to; empty for a new one. */
  entry_id: string
  vendor: string
  amount: number | null
  transaction_date: string
  category: string
  description: string
  currency: string
  confirm_duplicate: boolean
}

export function draftOf({ extraction }: ExpenseReceipt): ReceiptDraft {
  const { vendor, amount, transaction_date, category, description, currency } = extraction ?? {}
  return {
    entry_id: '',
    vendor: vendor ?? '',
    amount: amount === null || amount === undefined || amount === '' ? null : Number(amount),
    transaction_date: transaction_date ?? '',
    category: category || 'Other',
    description: description ?? '',
    currency: currency || 'USD',
    confirm_duplicate: false,
  }
}

export const warningsOf = ({ extraction }: ExpenseReceipt): string[] =>
  Array.isArray(extraction?.warnings) ? extraction.warnings.map(String) : []

/** Nothing here converts currencies, so a new expense has to be in dollars. */
export const canSave = ({ entry_id, currency }: ReceiptDraft) =>
  entry_id !== '' || currency === 'USD'

export async function saveReceipt(id: number, draft: ReceiptDraft): Promise<string> {
  const { entry_id, ...expense } = draft
  const json = entry_id === '' ? expense : { entry_id: Number(entry_id) }
  const answer = await once<{ message?: string }>(path`/receipts/${id}/save`, { json, fallback })
  return answer.message ?? 'Saved to My Expenses.'
}

export interface ReceiptExport extends MadeFile {
  missing_receipts: number
}

export interface ReceiptExportScope {
  period: Period
  scope: 'personal' | 'team'
  ids?: readonly number[]
  submissionIds?: readonly number[]
}

export const exportReceipts = (format: string, choice: ReceiptExportScope) => {
  const { period, scope, ids: chosen = [], submissionIds = [] } = choice
  return request<ReceiptExport & Record<string, unknown>>('/receipts/export', {
    method: 'POST',
    json: {
      format,
      scope,
      ...daysOf(period),
      ...(chosen.length > 0 && { ids: chosen }),
      ...(submissionIds.length > 0 && { submission_ids: submissionIds }),
    },
    fallback,
  })
}
