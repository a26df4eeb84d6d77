import { messageOf } from '../../../lib/messageOf.ts'
import { session } from '../../../lib/session.ts'
import { sessionStore } from '../../../lib/storage.ts'
import type { ResearchRun } from '../records.ts'
import { goTo, tell, type MarketStore, type Reports } from '../state.ts'
import {
  hasPlace,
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

interface Ports {
  /** Asks about unsaved input before it calls `go`. */
  confirmLeave: (go: () => void) => void
  setCompany: (id: number | null) => void
  companyOfOrder: () => Promise<number | null>
}

/**
 * Input for a report is kept when the panel closes. The key contains the user's id, so that the
 * next user of the tab doesn't see it.
 */
const typedKey = () => `qv:mi:report:${session().user?.id}`

export const typedReport = (): ReportForm =>
  sessionStore.readJson(typedKey(), isReportForm) ?? NEW_REPORT

/** Market reports: the form for the next one, and the displayed one. */
export function createReports(
  store: MarketStore,
  api: ReportRequests,
  { confirmLeave, setCompany, companyOfOrder }: Ports,
) {
  const { getState: now, setState } = store
  const change = (part: Partial<Reports>) =>
    setState(({ reports }) => ({ reports: { ...reports, ...part } }))

  function changeReport(part: Partial<ReportForm>) {
    const form = { ...now().reports.form, ...part }
    sessionStore.writeJson(typedKey(), form)
    change({ form })
  }

  function show({ report, companyId }: Awaited<ReturnType<typeof loadReport>>) {
    setCompany(companyId)
    change({ shown: report, error: null })
    goTo(store, 'market-report')
  }

  /** Throws if the report can't be loaded. The caller shows the error. */
  async function openReport(id: number) {
    const found = await api.loadReport(id)
    confirmLeave(() => show(found))
  }

  return {
    changeReport,
    openReport,
    /** Opens the report that the panel was launched with. */
    async launchReport(id: number) {
      try {
        show(await api.loadReport(id))
      } catch {
        tell(store, 'That saved market report could not be opened.')
      }
    },
    toggleSection(key: string) {
      const next = new Set(now().reports.openSections)
      if (!next.delete(key)) next.add(key)
      change({ openSections: next })
    },
    newReport() {
      const { form, asked } = now().reports
      // Keep input that was typed for the next report in the meantime.
      if (asked?.address === form.address && asked.zip === form.zip)
        changeReport({ address: '', zip: '', businessType: '' })
      change({ shown: null })
    },
    async analyse() {
      const { reports } = now()
      if (!hasPlace(reports.form) || reports.requesting || reports.runId !== null) return
      change({
        requesting: true,
        asked: reports.form,
        error: null,
        shown: null,
        note: 'Queued. You can close this panel.',
        openSections: new Set(['overview']),
      })
      try {
        const companyId = await companyOfOrder()
        // Loading the company may have filled in its business type.
        const businessType = reports.form.businessType || now().reports.form.businessType
        const wanted = { ...reports.form, businessType }
        const { run_id, message, report } = await api.requestAnalysis(wanted, companyId)
        if (run_id) change({ runId: run_id, ...(message && { note: message }) })
        else change({ shown: report })
      } catch (failure) {
        change({ error: messageOf(failure) })
      } finally {
        change({ requesting: false })
      }
    },

    /**
     * Opens the requested report when it's finished. During a nearby search, a notice links to it
     * instead.
     */
    followReport(runs: readonly ResearchRun[]) {
      const { runId, note: known } = now().reports
      const run = runs.find(({ id }) => runId !== null && String(id) === String(runId))
      if (!run) return
      const { status, note, finished_at, result } = run
      if (known !== note) change({ note })
      const isDone = status === 'complete' || status === 'partial'
      if (!isDone && status !== 'needs_attention' && !finished_at) return
      change({ runId: null })
      const { report_id: reportId } = result
      if (!isDone || !reportId) return change({ error: note || 'The report could not be written.' })
      const { area, searchType } = now()
      const isNearby = (area === 'find-leads' || area === 'competitors') && searchType === 'nearby'
      if (isNearby)
        return setState({
          notice: { text: note || 'Your market report is ready.', tone: 'info', reportId },
        })
      openReport(reportId).catch((failure: unknown) => tell(store, messageOf(failure)))
    },
  }
}
