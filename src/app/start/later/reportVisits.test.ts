import { afterEach, expect, test, vi } from 'vitest'
import type { App } from '../../state/app.ts'
import { reportVisits } from './reportVisits.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a visit is sent to the service once a day, and again on the same day only if the request has failed', async () => {
  vi.useFakeTimers({ now: new Date(2026, 4, 1, 23, 59) })
  const answers: ((status: number) => void)[] = []
  const fetched = vi.fn(
    () =>
      new Promise<Response>((resolve) => {
        answers.push((status) => resolve(new Response(null, { status })))
      }),
  )
  vi.stubGlobal('window', { Quorvin: { csrfToken: 'csrf-1' } })
  vi.stubGlobal('fetch', fetched)
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }))
  const look = () => document.dispatchEvent(new Event('visibilitychange'))
  const answer = async (report: number, status: number) => {
    answers[report]?.(status)
    await vi.advanceTimersByTimeAsync(0)
  }

  reportVisits({} as App)
  vi.setSystemTime(new Date(2026, 4, 2, 0, 1))
  look()
  expect(fetched).toHaveBeenCalledTimes(2)
  await answer(0, 500)
  look()
  expect(fetched).toHaveBeenCalledTimes(2)

  await answer(1, 500)
  look()
  expect(fetched).toHaveBeenCalledTimes(3)
  await answer(2, 204)
  look()
  expect(fetched).toHaveBeenCalledTimes(3)
})
