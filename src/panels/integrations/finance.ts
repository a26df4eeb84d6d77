import { patchLatest } from '../../kit/data/patchLatest.ts'
import type { StatusNotice } from '../../kit/panels/index.ts'
import { createClient } from '../../lib/http.ts'
import { list, record, text, type Fields, type Read } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import type { IntegrationCatalogue, IntegrationRecord } from './catalogue.ts'

/**
 * Settings for adding payments of a service to the expense tracker. They can only be saved
 * together.
 */
export interface ExpenseTrackerSettings {
  proposals_enabled: boolean
  mode: string
  amount_basis: string
  fee_handling: string
  date_basis: string
  default_income_category: string | null
  default_expense_category: string | null
  default_fee_category: string | null
  default_project_tag: string | null
  auto_record_max_minor: number | null
  auto_record_currency: string | null
}

export const expenseSettingsOf = (known: IntegrationRecord): ExpenseTrackerSettings => ({
  proposals_enabled: known.expense_tracker_proposals_enabled,
  mode: known.expense_tracker_mode || 'ask_every_time',
  amount_basis: known.expense_tracker_amount_basis || 'ask',
  fee_handling: known.expense_tracker_fee_handling || 'ask',
  date_basis: known.expense_tracker_date_basis || 'payment',
  default_income_category: known.expense_tracker_default_income_category || null,
  default_expense_category: known.expense_tracker_default_expense_category || null,
  default_fee_category: known.expense_tracker_default_fee_category || null,
  default_project_tag: known.expense_tracker_default_project_tag || null,
  auto_record_max_minor: known.expense_tracker_auto_record_max_minor,
  auto_record_currency: known.expense_tracker_auto_record_currency || null,
})

const asRecord = (settings: Partial<ExpenseTrackerSettings>): Partial<IntegrationRecord> =>
  Object.fromEntries(
    Object.entries(settings).map(([name, value]) => [`expense_tracker_${name}`, value]),
  )

export interface WriteSettings {
  draft_creation_enabled: boolean
  send_actions_enabled: boolean
}

const writeSettingsOf = (known: IntegrationRecord): WriteSettings => ({
  draft_creation_enabled: known.draft_creation_enabled,
  send_actions_enabled: known.send_actions_enabled,
})

/** A changed setting of a service: how it's saved, and what to display until then. */
export interface FinanceChange {
  key: string
  facts: Partial<IntegrationRecord>
  save: (read: () => Promise<IntegrationRecord>) => Promise<Fields>
  /** Success message if the response doesn't contain one. */
  done: string
}

const request = createClient({
  errors: ['error', 'message'],
  fallback: 'Finance settings could not be updated',
  accept: ({ success }) => success === true,
})

export const changeExpenseSettings = (
  key: string,
  change: Partial<ExpenseTrackerSettings>,
): FinanceChange => ({
  key,
  facts: asRecord(change),
  save: (read) =>
    patchLatest(
      async () => expenseSettingsOf(await read()),
      change,
      (json) =>
        request(path`/integrations/finance/${key}/expense-settings`, {
          method: 'POST',
          json,
          fallback: 'Expense Tracker settings could not be updated',
        }),
    ),
  done: 'Expense Tracker bridge settings updated',
})

export const changeWriteSettings = (
  key: string,
  change: Partial<WriteSettings>,
): FinanceChange => ({
  key,
  facts: change,
  save: (read) =>
    patchLatest(
      async () => writeSettingsOf(await read()),
      change,
      (json) =>
        request(path`/integrations/finance/${key}/write-settings`, {
          method: 'POST',
          json,
          fallback: 'Finance write settings could not be updated',
        }),
    ),
  done: 'Finance write settings updated',
})

export const chooseSquareLocation = (id: string): FinanceChange => ({
  key: 'square',
  facts: { selected_location_id: id, location_selection_required: false },
  save: () =>
    request('/integrations/square/location', {
      method: 'POST',
      json: { location_id: id },
      fallback: 'Square location could not be selected',
    }),
  done: 'Square finance location updated',
})

/** Returns the catalog with changed data of one service. */
export function withFacts(
  catalogue: IntegrationCatalogue,
  key: string,
  facts: Partial<IntegrationRecord>,
): IntegrationCatalogue {
  const changed = (records: IntegrationCatalogue['company_integrations']) => {
    const known = records[key]
    return known ? { ...records, [key]: { ...known, ...facts } } : records
  }
  return {
    ...catalogue,
    user_integrations: changed(catalogue.user_integrations),
    company_integrations: changed(catalogue.company_integrations),
  }
}

const readResult = record({ provider: text, intent: text, status: text })

type ReadResult = Read<typeof readResult>

export async function checkPayPalPermissions(): Promise<StatusNotice> {
  const { refresh_results: results } = await request('/api/finance/attention/refresh', {
    method: 'POST',
    json: {},
    read: record({ refresh_results: list(readResult) }),
    fallback: 'PayPal permissions could not be checked',
    accept: ({ success }) => success !== false,
  })
  return readPayPalAnswers(results)
}

/** Each permission is confirmed if the data that requires it could be read. */
const PERMISSIONS = {
  Invoicing: ['finance.invoice.overdue.list', 'finance.invoice.due_soon.list'],
  'Transaction Search': ['finance.payment.search', 'finance.failed_payments.list'],
}

export function readPayPalAnswers(results: readonly ReadResult[]): StatusNotice {
  const answered = new Set(
    results
      .filter(({ provider }) => provider === 'paypal')
      .filter(({ status }) => status === 'succeeded' || status === 'partial')
      .map(({ intent }) => intent),
  )
  const missing = Object.entries(PERMISSIONS)
    .filter(([, intents]) => !intents.every((intent) => answered.has(intent)))
    .map(([name]) => name)
  if (missing.length === 0)
    return {
      kind: 'success',
      text: 'PayPal permissions confirmed — Invoicing and Transaction Search both responded.',
    }
  return {
    kind: 'error',
    text: `${missing.join(' and ')} did not respond yet. Open Finance Desk for PayPal's exact reason and next step.`,
  }
}
