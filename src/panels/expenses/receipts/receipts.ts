import type { Period } from '../../../lib/period.ts'
import {
  anyId,
  dateWithoutTime,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient, createRetryIdStore } from '../../../lib/retryIds.ts'
import { path, getUrlIfOnService } from '../../../lib/urls.ts'
import { getDateRange, exportedFileFields, request } from '../expenses.ts'

const readFile = object({
  id: anyId,
  name: text,
  mime: text,
  thumbnail_url: getUrlIfOnService,
  preview_url: getUrlIfOnService,
  download_url: getUrlIfOnService,
})

export type ReceiptFile = Read<typeof readFile>

/** A receipt. It may consist of several files, such as one photo for each page. */
export const readReceipt = object({
  id: anyId,
  name: text,
  /** "draft" until the receipt is saved to an expense. */
  status: text,
  files: list(readFile),
  /** Data that the service has read from the receipt. */
  extraction: object({
    vendor: text,
    amount: optional(number),
    transaction_date: dateWithoutTime,
    category: text,
    description: text,
    currency: text,
    warnings: list(text),
  }),
  entry: optional(object({ vendor: text, transaction_date: dateWithoutTime, amount: number })),
  notice: text,
  /** Earlier receipts with the same file. */
  duplicates: list(object({ id: anyId })),
})

export type ExpenseReceipt = Read<typeof readReceipt>
export type ReceiptId = ExpenseReceipt['id']

const PAGE_SIZE = 24

const FALLBACK_MESSAGE = 'The receipt request could not be completed.'

export const getReceiptTitle = ({ entry, extraction, name }: ExpenseReceipt) =>
  entry?.vendor || extraction.vendor || name

/** Returns whether the receipt hasn't been saved as an expense yet. */
export const isReceiptDraft = ({ status }: ExpenseReceipt) => status === 'draft'

export async function loadReceipts(
  period: Period,
  page: number,
  search: string,
  signal: AbortSignal,
) {
  const query = { ...getDateRange(period), page, search }
  const { receipts: items, total: all } = await request('/receipts', {
    query,
    signal,
    read: object({ receipts: list(readReceipt), total: optional(number) }),
    fallbackMessage: FALLBACK_MESSAGE,
  })
  const total = all ?? items.length
  return { items, total, pages: Math.ceil(total / PAGE_SIZE), hasMore: page * PAGE_SIZE < total }
}

export type ReceiptPage = Awaited<ReturnType<typeof loadReceipts>>

export const loadReceipt = (id: ReceiptId, signal?: AbortSignal) =>
  request(path`/receipts/${id}`, { signal, read: readReceipt, fallbackMessage: FALLBACK_MESSAGE })

/**
 * One request id for each receipt upload, which retries reuse. The ids never expire, because an
 * upload may wait for hours until the device is online again.
 */
const uploadRequestIds = createRetryIdStore({ neverExpires: true })

/**
 * Uploads the files of one receipt. `uploadKey` identifies the upload: a retry with the same key
 * doesn't create a second receipt if only the response was lost. The files aren't compared, so `send`
 * gets null as their content.
 */
export const uploadReceipt = (uploadKey: string, files: readonly File[]): Promise<ExpenseReceipt> =>
  uploadRequestIds.send(uploadKey, null, (id) => {
    const form = new FormData()
    for (const file of files) form.append('files[]', file)
    form.append('request_key', id)
    return request('/receipts', {
      method: 'POST',
      form,
      read: readReceipt,
      fallbackMessage: FALLBACK_MESSAGE,
    })
  })

export const deleteReceipt = (id: ReceiptId) =>
  request(path`/receipts/${id}`, { method: 'DELETE', fallbackMessage: FALLBACK_MESSAGE })

/** Values of the form that saves a receipt as an expense. */
export interface ReceiptDraft {
  /** Id of the expense to attach the receipt to. Empty to create a new expense. */
  entry_id: string
  vendor: string
  amount: number | null
  transaction_date: string
  category: string
  description: string
  currency: string
  confirm_duplicate: boolean
}

export const buildDraftFromScannedReceipt = ({ extraction }: ExpenseReceipt): ReceiptDraft => ({
  entry_id: '',
  vendor: extraction.vendor,
  amount: extraction.amount,
  transaction_date: extraction.transaction_date,
  category: extraction.category || 'Other',
  description: extraction.description,
  currency: extraction.currency || 'USD',
  confirm_duplicate: false,
})

/**
 * Returns whether the receipt's currency allows saving it. The app doesn't convert currencies, so a
 * receipt can only become a new expense if it is in US dollars.
 */
export const canSaveReceipt = ({ entry_id, currency }: ReceiptDraft) =>
  entry_id !== '' || currency === 'USD'

const idempotentRequest = createIdempotentClient(request)

export async function saveReceiptAsExpense(id: ReceiptId, draft: ReceiptDraft): Promise<string> {
  const { entry_id, ...expense } = draft
  const json = entry_id === '' ? expense : { entry_id: Number(entry_id) }
  const { message } = await idempotentRequest.create(path`/receipts/${id}/save`, {
    json,
    read: object({ message: text }),
    fallbackMessage: FALLBACK_MESSAGE,
  })
  return message || 'Saved to My Expenses.'
}

const readExport = object({ ...exportedFileFields, missing_receipts: number })

export type ReceiptExport = Read<typeof readExport>

export interface ReceiptExportScope {
  period: Period
  scope: 'personal' | 'team'
  ids?: readonly number[]
  submissionIds?: readonly (number | string)[]
}

export const exportReceipts = (format: string, exportScope: ReceiptExportScope) => {
  const { period, scope, ids = [], submissionIds = [] } = exportScope
  return request('/receipts/export', {
    method: 'POST',
    json: {
      format,
      scope,
      ...getDateRange(period),
      ...(ids.length > 0 && { ids }),
      ...(submissionIds.length > 0 && { submission_ids: submissionIds }),
    },
    read: readExport,
    fallbackMessage: FALLBACK_MESSAGE,
  })
}
