import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { getSession } from '../../../lib/session.ts'
import { sessionStore } from '../../../lib/storage.ts'
import type { ResearchRun } from '../records.ts'
import { isReportPending, switchTab, showNotice, type MarketStore, type Reports } from '../state.ts'
import {
  hasReportLocation,
  isReportForm,
  loadMarketReport,
  NEW_REPORT,
  requestAnalysis,
  type ReportForm,
} from './report.ts'

export interface ReportRequests {
  loadReport: typeof loadMarketReport
  requestAnalysis: typeof requestAnalysis
}

interface Dependencies {
  /**
   * Calls `go`, which leaves the current view. If there is unsaved input, first asks whether to
   * discard it, and doesn't call `go` if the user wants to keep it.
   */
  confirmLeave: (go: () => void) => void
  setCompany: (id: number | null) => void
  waitForCompanyId: () => Promise<number | null>
}

/**
 * Storage key for the input of the report form, which is kept when the panel closes. It contains
 * the user's id, so that the next user of the tab doesn't see the input.
 */
const getReportDraftStorageKey = () => `qv:mi:report:${getSession().user?.id}`

export const readReportDraft = (): ReportForm =>
  sessionStore.readJson(getReportDraftStorageKey(), isReportForm) ?? NEW_REPORT

/**
 * Creates the actions for market reports: the form that requests a report, and the report that is
 * displayed.
 */
export function createReportActions(
  store: MarketStore,
  api: ReportRequests,
  { confirmLeave, setCompany, waitForCompanyId }: Dependencies,
) {
  const { getState, setState } = store
  const updateReportsState = (changes: Partial<Reports>) =>
    setState(({ reports }) => ({ reports: { ...reports, ...changes } }))

  function changeReportForm(changes: Partial<ReportForm>) {
    const form = { ...getState().reports.form, ...changes }
    sessionStore.writeJson(getReportDraftStorageKey(), form)
    updateReportsState({ form })
  }

  function showReport({ report, companyId }: Awaited<ReturnType<typeof loadMarketReport>>) {
    setCompany(companyId)
    updateReportsState({ visibleReport: report, error: null })
    switchTab(store, 'market-report')
  }

  /** Opens a saved report. Throws if it can't be loaded, so the caller has to show the error. */
  async function openReport(id: number) {
    const loadedReport = await api.loadReport(id)
    confirmLeave(() => showReport(loadedReport))
  }

  /** If the nearby search is open, only shows a notice with a link to the report. */
  function openFinishedReport(reportId: number, note: string) {
    const { view, searchType } = getState()
    const isNearbySearch =
      (view === 'find-leads' || view === 'competitors') && searchType === 'nearby'
    if (isNearbySearch)
      return showNotice(store, note || 'Your market report is ready.', 'info', reportId)
    openReport(reportId).catch((failure: unknown) => showNotice(store, getErrorMessage(failure)))
  }

  return {
    changeReportForm,
    openReport,
    /** Opens a saved report together with the panel. If it can't be loaded, shows a notice. */
    async openReportFromLink(id: number) {
      try {
        showReport(await api.loadReport(id))
      } catch {
        showNotice(store, 'That saved market report could not be opened.')
      }
    },
    toggleSection(key: string) {
      const next = new Set(getState().reports.openSections)
      if (!next.delete(key)) next.add(key)
      updateReportsState({ openSections: next })
    },
    startNewReport() {
      const { form, requestedForm } = getState().reports
      // Only clear the form if it still contains the address of the last report. Otherwise, the
      // user has already entered the next one.
      if (requestedForm?.address === form.address && requestedForm.zip === form.zip)
        changeReportForm({ address: '', zip: '', businessType: '' })
      updateReportsState({ visibleReport: null })
    },
    async requestReport() {
      const { reports } = getState()
      if (!hasReportLocation(reports.form) || isReportPending(getState())) return
      updateReportsState({
        requesting: true,
        requestedForm: reports.form,
        error: null,
        visibleReport: null,
        note: 'Queued. You can close this panel.',
        openSections: new Set(['overview']),
      })
      try {
        const companyId = await waitForCompanyId()
        // If the business type was empty, read it from the form again. The company may have loaded
        // in the meantime, and its industry may have been filled in as the type.
        const businessType = reports.form.businessType || getState().reports.form.businessType
        const requestForm = { ...reports.form, businessType }
        const { run_id, message, report } = await api.requestAnalysis(requestForm, companyId)
        if (run_id) updateReportsState({ runId: run_id, ...(message && { note: message }) })
        else updateReportsState({ visibleReport: report })
      } catch (failure) {
        updateReportsState({ error: getErrorMessage(failure) })
      } finally {
        updateReportsState({ requesting: false })
      }
    },

    /**
     * Updates the status of the requested market report, and opens the report when it is finished.
     */
    updateReportStatus(runs: readonly ResearchRun[]) {
      const { runId, note: previousNote } = getState().reports
      const run = runs.find(({ id }) => runId !== null && String(id) === String(runId))
      if (!run) return
      const { status, note, finished_at, result } = run
      if (previousNote !== note) updateReportsState({ note })
      const isDone = status === 'complete' || status === 'partial'
      const hasEnded = isDone || status === 'needs_attention' || Boolean(finished_at)
      if (!hasEnded) return
      updateReportsState({ runId: null })
      const { report_id: reportId } = result
      if (!isDone || !reportId)
        return updateReportsState({ error: note || 'The report could not be created.' })
      openFinishedReport(reportId, note)
    },
  }
}
