/*
 * Builds changes to the settings of connected finance services, each with the fields to display at
 * once and a function that saves them. Expense tracker and write settings are saved as whole
 * groups, so their `save` loads the record again and combines it with the change through
 * `patchLatestRecord`. A Square location is a single value and is posted directly. Nothing is
 * requested until `save` is called; `getCatalogueWithChangedIntegration` applies the displayed
 * fields separately, without waiting for it.
 */
import { patchLatestRecord } from '../../kit/data/patchLatestRecord.ts'
import { createHttpClient } from '../../lib/http.ts'
import type { Fields } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import { loadIntegration, type IntegrationCatalogue, type IntegrationRecord } from './catalogue.ts'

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

/**
 * Empty strings count as unset here: an empty mode becomes "ask_every_time", and an empty category
 * becomes null. `auto_record_max_minor` is passed on unchanged, because `||` would turn a limit of
 * 0 into null.
 */
export const getExpenseTrackerSettings = (
  integration: IntegrationRecord,
): ExpenseTrackerSettings => ({
  proposals_enabled: integration.expense_tracker_proposals_enabled,
  mode: integration.expense_tracker_mode || 'ask_every_time',
  amount_basis: integration.expense_tracker_amount_basis || 'ask',
  fee_handling: integration.expense_tracker_fee_handling || 'ask',
  date_basis: integration.expense_tracker_date_basis || 'payment',
  default_income_category: integration.expense_tracker_default_income_category || null,
  default_expense_category: integration.expense_tracker_default_expense_category || null,
  default_fee_category: integration.expense_tracker_default_fee_category || null,
  default_project_tag: integration.expense_tracker_default_project_tag || null,
  auto_record_max_minor: integration.expense_tracker_auto_record_max_minor,
  auto_record_currency: integration.expense_tracker_auto_record_currency || null,
})

/**
 * Turns names of settings back into names of catalog fields, so `{ mode: 'ask_every_time' }`
 * becomes `{ expense_tracker_mode: 'ask_every_time' }`. Settings that are left out stay out, so
 * they don't overwrite anything in the displayed record. The names are built at run time, so a new
 * setting must be called like its catalog field without the prefix.
 */
const toExpenseTrackerFields = (
  settings: Partial<ExpenseTrackerSettings>,
): Partial<IntegrationRecord> =>
  Object.fromEntries(
    Object.entries(settings).map(([name, value]) => [`expense_tracker_${name}`, value]),
  )

/** These settings can only be saved together, too. */
export interface FinanceWriteSettings {
  draft_creation_enabled: boolean
  send_actions_enabled: boolean
}

const getFinanceWriteSettings = (integration: IntegrationRecord): FinanceWriteSettings => ({
  draft_creation_enabled: integration.draft_creation_enabled,
  send_actions_enabled: integration.send_actions_enabled,
})

/**
 * A changed setting of a connected finance service: the function that saves it, and the fields to
 * display as changed until it's saved.
 */
export interface FinanceChange {
  integrationKey: string
  /**
   * Uses the names of the catalog fields, which can differ from those in the request: expense
   * tracker settings are sent without their prefix.
   */
  changedFields: Partial<IntegrationRecord>
  save: () => Promise<Fields>
  /** Message after the setting was saved, if the response doesn't contain one. */
  successMessage: string
}

const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'Finance settings could not be updated',
  // A response without the flag counts as a failure, too.
  isSuccess: ({ success }) => success === true,
})

export const buildExpenseSettingsChange = (
  integrationKey: string,
  change: Partial<ExpenseTrackerSettings>,
): FinanceChange => ({
  integrationKey,
  changedFields: toExpenseTrackerFields(change),
  save: () =>
    patchLatestRecord({
      // The displayed catalog may be outdated, so the settings that the user didn't change are
      // taken from a record loaded at the time of saving.
      loadLatest: async () => getExpenseTrackerSettings(await loadIntegration(integrationKey)),
      changes: change,
      save: (json) =>
        request(path`/integrations/finance/${integrationKey}/expense-settings`, {
          method: 'POST',
          json,
          fallbackMessage: 'Expense Tracker settings could not be updated',
        }),
    }),
  successMessage: 'Expense Tracker bridge settings updated',
})

/**
 * Unlike the expense tracker settings, these have the same names in the catalog, so the change can
 * be displayed without conversion.
 */
export const buildFinanceWriteSettingsChange = (
  integrationKey: string,
  change: Partial<FinanceWriteSettings>,
): FinanceChange => ({
  integrationKey,
  changedFields: change,
  save: () =>
    patchLatestRecord({
      loadLatest: async () => getFinanceWriteSettings(await loadIntegration(integrationKey)),
      changes: change,
      save: (json) =>
        request(path`/integrations/finance/${integrationKey}/write-settings`, {
          method: 'POST',
          json,
          fallbackMessage: 'Finance write settings could not be updated',
        }),
    }),
  successMessage: 'Finance write settings updated',
})

/**
 * Also clears `location_selection_required`, so that the displayed record doesn't ask for a
 * location that was just chosen.
 */
export const buildSquareLocationChange = (locationId: string): FinanceChange => ({
  integrationKey: 'square',
  changedFields: { selected_location_id: locationId, location_selection_required: false },
  save: () =>
    request('/integrations/square/location', {
      method: 'POST',
      json: { location_id: locationId },
      fallbackMessage: 'Square location could not be selected',
    }),
  successMessage: 'Square finance location updated',
})

/** Returns a copy of the integration catalog in which some fields of one service are changed. */
export function getCatalogueWithChangedIntegration<Catalogue extends IntegrationCatalogue>(
  catalogue: Catalogue,
  integrationKey: string,
  changedFields: Partial<IntegrationRecord>,
): Catalogue {
  const changeIntegrationFields = (records: IntegrationCatalogue['company_integrations']) => {
    const current = records[integrationKey]
    // If this group doesn't contain the service, it's returned as it is. Spreading the changes
    // anyway would add a record that consists of nothing but the changed fields.
    return current ? { ...records, [integrationKey]: { ...current, ...changedFields } } : records
  }
  return {
    ...catalogue,
    user_integrations: changeIntegrationFields(catalogue.user_integrations),
    company_integrations: changeIntegrationFields(catalogue.company_integrations),
  }
}
