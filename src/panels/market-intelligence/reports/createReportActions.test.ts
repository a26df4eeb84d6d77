import { expect, test, vi } from 'vitest'
import { createMarketController } from '../createMarketController.ts'
import { readRun } from '../records.ts'
import { api, createManuallyAnsweredRequest, rejectUnexpectedRequest } from '../testMarket.ts'
import { readReport } from './report.ts'

test('unsaved input for a market report is restored after a reload, but not for another user', () => {
  const getDraftAddress = (id: number) => {
    vi.stubGlobal('window', { Quorvin: { user: { id } } })
    return createMarketController({ api }).store.getState().reports.form.address
  }
  vi.stubGlobal('window', { Quorvin: { user: { id: 1 } } })
  createMarketController({ api }).changeReportForm({ address: '4 Mill Lane' })
  expect([getDraftAddress(1), getDraftAddress(2)]).toEqual(['4 Mill Lane', ''])
  vi.unstubAllGlobals()
})

const createRun = (facts: object) => readRun({ id: 5, kind: 'market_report', ...facts })!

test('a finished market report opens automatically, unless the user has switched to the nearby search', async () => {
  const report = { report: readReport({ target: 'Here', report_id: 8 }), companyId: null }
  const reports = {
    loadReport: vi.fn(async () => report),
    requestAnalysis: vi.fn(async () => ({ run_id: 5, message: 'Queued.', report: readReport({}) })),
  }
  const market = createMarketController({ api, reportRequests: reports })
  const done = createRun({ status: 'complete', result: { report_id: 8 } })
  market.changeReportForm({ zip: '97138' })
  await market.requestReport()
  await market.requestReport()
  expect(reports.requestAnalysis).toHaveBeenCalledOnce()
  market.chooseSearchType('nearby')
  market.updateRuns([done])
  expect(market.store.getState()).toMatchObject({ view: 'find-leads', notice: { reportId: 8 } })

  await market.requestReport()
  market.chooseSearchType('local')
  market.updateRuns([done])
  await vi.waitFor(() => expect(market.store.getState().view).toBe('market-report'))
})

test('retrying a market report sends the same request, even if the user’s company hadn’t loaded at the first attempt', async () => {
  const own = createManuallyAnsweredRequest<number | null>()
  const requestAnalysis = vi.fn(rejectUnexpectedRequest)
  const market = createMarketController({
    api: { ...api, loadOwnCompanyId: own.ask },
    reportRequests: { loadReport: rejectUnexpectedRequest, requestAnalysis },
  })
  void market.loadCompanies()
  market.changeReportForm({ zip: '97138', businessType: '' })
  const first = market.requestReport()
  await vi.waitFor(() => expect(market.store.getState().companies).toHaveLength(1))
  own.answer(0, 1)
  await first
  await market.requestReport()
  const order = [expect.objectContaining({ zip: '97138', businessType: 'Roofing' }), 1]
  expect(requestAnalysis.mock.calls).toEqual([order, order])
})

test('a market report that fails unlocks the form and shows the error', async () => {
  const reports = {
    loadReport: rejectUnexpectedRequest,
    requestAnalysis: async () => ({ run_id: 5, message: '', report: readReport({}) }),
  }
  const market = createMarketController({ api, reportRequests: reports })
  market.changeReportForm({ zip: '97138' })
  await market.requestReport()
  const run = createRun({ status: 'cancelled', note: 'Nobody lives there.' })
  market.updateRuns([run])
  expect(market.store.getState().reports.runId).toBe(5)
  market.updateRuns([{ ...run, finished_at: '2026-12-23' }])
  expect(market.store.getState().reports).toMatchObject({ runId: null, error: run.note })
})

test('“New Report” keeps a ZIP code that was typed while the previous report was being created', async () => {
  const reports = {
    loadReport: rejectUnexpectedRequest,
    requestAnalysis: async () => ({ run_id: null, message: '', report: readReport({}) }),
  }
  const market = createMarketController({ api, reportRequests: reports })
  const getZip = () => market.store.getState().reports.form.zip
  market.changeReportForm({ address: '', zip: '97138' })
  const written = market.requestReport()
  market.changeReportForm({ zip: '97141' })
  await written
  market.startNewReport()
  expect(getZip()).toBe('97141')
  await market.requestReport()
  market.startNewReport()
  expect(getZip()).toBe('')
})
