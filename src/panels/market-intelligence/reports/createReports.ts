import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { session } from '../../../lib/session.ts'
import { sessionStore } from '../../../lib/storage.ts'
import type { ResearchRun } from '../records.ts'
import { switchArea, showNotice, type MarketStore, type Reports } from '../state.ts'
import {
  hasLocation,
  isReportForm,
  loadReport,
  NEW_REPORT,
  requestAnalysis,
  type ReportForm,
} from './report.ts'

export interface ReportRequests {
  loadReport: typeof loadReport
  requestAnalysis: typeof requestAnalysis
}

interface Dependencies {
  /** Asks about unsaved input before it calls `go`. */
  confirmLeave: (go: () => void) => void
  setCompany: (id: number | null) => void
  waitForCompanyId: () => Promise<number | null>
}

/**
 * Input for a report is kept when the panel closes. The key contains the user's id, so that the
 * next user of the tab doesn't see it.
 */
const getDraftKey = () => `qv:mi:report:${session().user?.id}`

export const readReportDraft = (): ReportForm =>
  sessionStore.readJson(getDraftKey(), isReportForm) ?? NEW_REPORT

/** Market reports: the form for the next one, and the displayed one. */
export function createReports(
  store: MarketStore,
  api: ReportRequests,
  { confirmLeave, setCompany, waitForCompanyId }: Dependencies,
) {
  const { getState, setState } = store
  const change = (part: Partial<Reports>) =>
    setState(({ reports }) => ({ reports: { ...reports, ...part } }))

  function changeReport(part: Partial<ReportForm>) {
    const form = { ...getState().reports.form, ...part }
    sessionStore.writeJson(getDraftKey(), form)
    change({ form })
  }

  function showReport({ report, companyId }: Awaited<ReturnType<typeof loadReport>>) {
    setCompany(companyId)
    change({ visibleReport: report, error: null })
    switchArea(store, 'market-report')
  }

  /** Throws if the report can't be loaded. The caller shows the error. */
  async function openReport(id: number) {
    const loadedReport = await api.loadReport(id)
    confirmLeave(() => showReport(loadedReport))
  }

  return {
    changeReport,
    openReport,
    /** Opens the report that the panel was launched with. */
    async launchReport(id: number) {
      try {
        showReport(await api.loadReport(id))
      } catch {
        showNotice(store, 'That saved market report could not be opened.')
      }
    },
    toggleSection(key: string) {
      const next = new Set(getState().reports.openSections)
      if (!next.delete(key)) next.add(key)
      change({ openSections: next })
    },
    newReport() {
      const { form, requestedForm } = getState().reports
      // Keep input that was typed for the next report in the meantime.
      if (requestedForm?.address === form.address && requestedForm.zip === form.zip)
        changeReport({ address: '', zip: '', businessType: '' })
      change({ visibleReport: null })
    },
    async requestReport() {
      const { reports } = getState()
      if (!hasLocation(reports.form) || reports.requesting || reports.runId !== null) return
      change({
        requesting: true,
        requestedForm: reports.form,
        error: null,
        visibleReport: null,
        note: 'Queued. You can close this panel.',
        openSections: new Set(['overview']),
      })
      try {
        const companyId = await waitForCompanyId()
        // Loading the company may have filled in its business type.
        const businessType = reports.form.businessType || getState().reports.form.businessType
        const requestForm = { ...reports.form, businessType }
        const { run_id, message, report } = await api.requestAnalysis(requestForm, companyId)
        if (run_id) change({ runId: run_id, ...(message && { note: message }) })
        else change({ visibleReport: report })
      } catch (failure) {
        change({ error: getErrorMessage(failure) })
      } finally {
        change({ requesting: false })
      }
    },

    /**
     * Opens the requested report when it's finished. During a nearby search, a notice links to it
     * instead.
     */
    followReport(runs: readonly ResearchRun[]) {
      const { runId, note: previousNote } = getState().reports
      const run = runs.find(({ id }) => runId !== null && String(id) === String(runId))
      if (!run) return
      const { status, note, finished_at, result } = run
      if (previousNote !== note) change({ note })
      const isDone = status === 'complete' || status === 'partial'
      if (!isDone && status !== 'needs_attention' && !finished_at) return
      change({ runId: null })
      const { report_id: reportId } = result
      if (!isDone || !reportId) return change({ error: note || 'The report could not be written.' })
      const { area, searchType } = getState()
      const isNearbySearch =
        (area === 'find-leads' || area === 'competitors') && searchType === 'nearby'
      if (isNearbySearch)
        return setState({
          notice: { text: note || 'Your market report is ready.', tone: 'info', reportId },
        })
      openReport(reportId).catch((failure: unknown) => showNotice(store, getErrorMessage(failure)))
    },
  }
}
