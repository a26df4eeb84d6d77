import { QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createQueryAccessor, refetchAgainIfOutdated } from './queryData.ts'
import { createQueryClient } from './queryClient.ts'

const KEY = ['tasks']
let answer: ((tasks: string[]) => void)[]
let queries: ReturnType<typeof createQueryClient>
let list: ReturnType<typeof createQueryAccessor<string[]>>
let refetch: Parameters<typeof refetchAgainIfOutdated>[0]
let close: () => void

const getShownItems = () => queries.getQueryData<{ data: string[] }>(KEY)?.data
const settlePromises = () => new Promise((done) => setTimeout(done))
const isStillValid = () => true

beforeEach(() => {
  answer = []
  queries = createQueryClient()
  list = createQueryAccessor(queries, KEY, () => new Promise((done) => answer.push(done)))
  const queryFn = ({ signal }: { signal: AbortSignal }) => list.load(signal)
  const observer = new QueryObserver(queries, { queryKey: KEY, queryFn })
  close = observer.subscribe(() => {})
  refetch = () => observer.refetch()
})
afterEach(() => close())

async function loadFirst() {
  answer[0]!(['paint'])
  await settlePromises()
}

test('the response to a background refresh of a list is discarded if the refresh is no longer valid', async () => {
  await loadFirst()
  const dropped = list.refreshInBackground(() => false)
  answer[1]!(['news'])
  expect(await dropped).toBe(false)
  expect(getShownItems()).toEqual(['paint'])
  const written = list.refreshInBackground(isStillValid)
  answer[2]!(['news'])
  expect(await written).toBe(true)
  expect(getShownItems()).toEqual(['news'])
})

test('responses that arrive out of order never replace newer data', async () => {
  await loadFirst()
  void queries.refetchQueries({ queryKey: KEY })
  const news = list.refreshInBackground(isStillValid)
  answer[2]!(['newer'])
  await news
  answer[1]!(['older'])
  await settlePromises()
  expect(getShownItems()).toEqual(['newer'])

  const late = list.refreshInBackground(isStillValid)
  void queries.refetchQueries({ queryKey: KEY })
  answer[4]!(['newest'])
  await settlePromises()
  answer[3]!(['late'])
  expect(await late).toBe(false)
  expect(getShownItems()).toEqual(['newest'])
})

test('a failed reload keeps data that another request has loaded in the meantime', async () => {
  const lost: ((failure: Error) => void)[] = []
  const load = () => new Promise<string[]>((done, fail) => (answer.push(done), lost.push(fail)))
  list = createQueryAccessor(queries, KEY, load)
  await loadFirst()
  void queries.refetchQueries({ queryKey: KEY })
  const fresh = list.refreshInBackground(isStillValid)
  answer[2]!(['fresh'])
  await fresh
  lost[0]!(new Error('The line was dead.'))
  await settlePromises()
  expect([getShownItems(), list.getState()?.error]).toEqual([['fresh'], null])
  void queries.refetchQueries({ queryKey: KEY })
  lost[2]!(new Error('No connection'))
  await settlePromises()
  expect(list.getState()?.error?.message).toBe('No connection')
})

test('a local change to a list isn’t overwritten by the response to an earlier request', async () => {
  await loadFirst()
  void queries.refetchQueries({ queryKey: KEY })
  list.setData((tasks) => [...tasks, 'sand'])
  expect(getShownItems()).toEqual(['paint', 'sand'])
  answer[1]!(['paint'])
  await settlePromises()
  expect(getShownItems()).toEqual(['paint', 'sand'])
  answer[2]!(['paint', 'sand', 'sweep'])
  await settlePromises()
  expect(getShownItems()).toEqual(['paint', 'sand', 'sweep'])
})

test.each<[what: string, act: () => unknown]>([
  ['a local change', () => list.setData((tasks) => [...tasks, 'sand'])],
  ['a reload after a write', () => refetchAgainIfOutdated(refetch)],
])('%s during the first load sends a second request', async (_what, act) => {
  void act()
  await loadFirst()
  expect(answer).toHaveLength(2)
  answer[1]!(['paint', 'sand'])
  await settlePromises()
  expect(getShownItems()).toEqual(['paint', 'sand'])
  expect(answer).toHaveLength(2)
})

test('`waitForData()` still resolves with the loaded data after the component has unmounted', async () => {
  const current = list.waitForData()
  close()
  await settlePromises()
  answer[1]!(['paint'])
  expect(await current).toEqual(['paint'])
})
