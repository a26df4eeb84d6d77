import { createHttpClient, RequestError } from '../../../lib/http.ts'
import type { Scope } from '../createDashboardViewStore.ts'
import { lastSixMonths, readSales } from './sales.ts'

const FAILED = 'Sales performance could not refresh. Open Lead Tracker to check your sales.'

const request = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: (status) =>
    status === 403 ? 'Sales performance is not available for this account.' : FAILED,
  unreachable: FAILED,
})

export async function loadSalesOfLastSixMonths(
  currentMonth: string,
  scope: Scope,
  currency: string,
  signal: AbortSignal,
) {
  const recentMonths = lastSixMonths(currentMonth)
  const years = [...new Set(recentMonths.map((month) => month.slice(0, 4)))]
  const results = await Promise.allSettled(
    years.map(async (year) => {
      const summary = await request('/api/lead-tracker/summary', {
        read: readSales,
        query: { scope, year, currency },
        cache: 'no-store',
        signal,
      })
      const { months } = summary
      if (!months) throw new RequestError(FAILED, 'json')
      // Tells TypeScript that `months` isn't null.
      return { ...summary, months }
    }),
  )
  // The last request is the one for the current year. Without its data, there is nothing to show,
  // so fail.
  const current = results.at(-1)
  if (current?.status !== 'fulfilled') throw current?.reason
  const loadedMonths = results.flatMap((it) => (it.status === 'fulfilled' ? it.value.months : []))
  return {
    // Return the selection that this data belongs to, because the user may have changed it during
    // the request.
    currentMonth,
    scope,
    currency,
    summary: current.value,
    months: recentMonths.flatMap((month) => loadedMonths.find((it) => it.month === month) ?? []),
    isPartial: results.some(({ status }) => status === 'rejected'),
  }
}
