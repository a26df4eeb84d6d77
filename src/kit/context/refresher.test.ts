/*
 * Checks when a panel reloads its data, which responses it drops, and which notices it shows
 * meanwhile. `openPanel` connects a real refresher to fake adapters whose `render` changes their
 * facts and resumes the refresher. A test queues a change, awaits `turn` so that pending promise
 * callbacks can run, and then compares load counts, notices and `isPending`. Gates hold a response
 * back, so that a test can render, queue or close while a load is still running.
 */
import { setImmediate as turn } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Adapter } from './adapters.ts'
import type { PanelFacts, RefreshPanel } from './facts.ts'
import { createPanelRefresher, type Notices } from './refresher.ts'

test('a changed resource reloads only the data that depends on it, and only while the panel is open', async () => {
  const { refresher, add } = openPanel()
  const tasks = add(['daily_tasks'])
  const files = add(['files', 'projects'])
  refresher.queueRefresh(['files', 'projects', 'memory'])
  await turn()
  expect([tasks.loads(), files.loads()]).toEqual([0, 1])
  // No adapter depends on this resource, so nothing may stay queued for it either.
  refresher.queueRefresh(['memory'])
  expect(refresher.isPending()).toBe(false)
  refresher.close()
  refresher.queueRefresh(['files'])
  await turn()
  expect(files.loads()).toBe(1)
})

test('a panel with unsaved edits shows a notice about new data, and reloads once the edit has ended', async () => {
  const { refresher, add, notices } = openPanel()
  const tasks = add(['daily_tasks'], { dirty: true })
  refresher.queueRefresh(['daily_tasks'])
  await turn()
  expect([tasks.loads(), notices.stale, refresher.isPending()]).toEqual([0, true, true])
  tasks.render({ dirty: false })
  await turn()
  expect([tasks.loads(), notices.stale, refresher.isPending()]).toEqual([1, false, false])
})

test('changes that a panel has made itself are loaded once the user’s edit has ended, without a notice', async () => {
  const { refresher, add, notices } = openPanel()
  const leads = add(['lead_tracker'], { dirty: true })
  refresher.queueRefresh(['lead_tracker'], true)
  await turn()
  expect([leads.loads(), notices.stale]).toEqual([0, false])
  // The same resource now changes from elsewhere. That turns the silent wait into one with a
  // notice, but both changes are still covered by a single load after the edit.
  refresher.queueRefresh(['lead_tracker'])
  await turn()
  expect(notices.stale).toBe(true)
  leads.render({ dirty: false })
  await turn()
  expect([leads.loads(), notices.stale]).toEqual([1, false])
})

test('if new data becomes available while a panel is still loading, the panel reloads afterwards without a notice', async () => {
  const { refresher, add, notices } = openPanel()
  const designs = add(['creatives'], { loading: true })
  refresher.queueRefresh(['creatives'])
  await turn()
  expect([designs.loads(), notices.stale]).toEqual([0, false])
  designs.render({ loading: false })
  await turn()
  expect(designs.loads()).toBe(1)
})

test('changes during a refresh of a panel cause exactly one more refresh', async () => {
  const { refresher, add } = openPanel()
  const answers = [createGate(), createGate()]
  // The running call is already counted when this function runs, so the first load waits for gate
  // 0 and the second for gate 1.
  const tasks = add(['daily_tasks'], {}, () => answers[tasks.loads() - 1]?.opened)
  refresher.queueRefresh(['daily_tasks'])
  await turn()
  refresher.queueRefresh(['daily_tasks'])
  refresher.queueRefresh(['daily_tasks'])
  // A render resumes the refresher, which must not start a second load beside the running one. The
  // two changes queued above are merged into one load after it, which makes 2 in total and not 3.
  tasks.render({})
  await turn()
  expect(tasks.loads()).toBe(1)
  answers[0]?.open()
  await turn()
  answers[1]?.open()
  await turn()
  expect([tasks.loads(), refresher.isPending()]).toEqual([2, false])
})

test.each<[change: string, facts: PanelFacts, loadsAfter: number, stale: boolean]>([
  ['a change of view is dropped, and the data is loaded again', { view: 'detail' }, 2, false],
  [
    'a change of selection is dropped, and the data is loaded again',
    { view: 'list', selected: { id: 2 } },
    2,
    false,
  ],
  [
    'the start of an edit is dropped, and a notice is shown',
    { view: 'list', dirty: true },
    1,
    true,
  ],
  ['a mere re-render is used', { view: 'list' }, 1, false],
])('a response that arrives after %s', async (_change, facts, loadsAfter, stale) => {
  const { refresher, add, notices } = openPanel()
  const answer = createGate()
  const applied = vi.fn()
  const list = add(['files'], { view: 'list' }, async (isStillValid) => {
    await answer.opened
    if (!isStillValid()) return false
    applied()
  })
  // This second adapter makes the order matter: rendering `list` later moves it behind the
  // sidebar. The case of a mere re-render expects that a new order alone doesn't count as a change
  // of view.
  add([], { view: 'sidebar' })
  refresher.queueRefresh(['files'])
  await turn()
  list.render(facts)
  answer.open()
  await turn()
  expect([list.loads(), notices.stale]).toEqual([loadsAfter, stale])
  // In the cases with two loads, the first response is dropped and only the second is applied. The
  // gate is already open by then, so the second load finishes without another `open`. After the
  // start of an edit nothing is applied, and the reload stays pending.
  expect(applied).toHaveBeenCalledTimes(stale ? 0 : 1)
  expect(refresher.isPending()).toBe(stale)
})

test('each time the user switches views while new data is loading, the data is loaded again for the new view', async () => {
  const { refresher, add } = openPanel()
  const answers = [createGate(), createGate()]
  const list = add(['files'], { view: 'images' }, async (isStillValid) => {
    await answers[list.loads() - 1]?.opened
    return isStillValid()
  })
  refresher.queueRefresh(['files'])
  // Each round waits until a load is running, changes the view and then lets the response arrive
  // too late. Loads 1 and 2 are dropped this way. Load 3 has no gate and no later change of view,
  // so its data is kept.
  for (const [index, view] of ['designs', 'design'].entries()) {
    await turn()
    list.render({ view })
    answers[index]?.open()
  }
  await turn()
  expect([list.loads(), refresher.isPending()]).toEqual([3, false])
})

test('if a panel discards the data of a refresh, the data is requested again immediately, and then after each render', async () => {
  const { refresher, add } = openPanel()
  const list = add(['files'], {}, () => false)
  refresher.queueRefresh(['files'])
  await turn()
  // Two loads and not more: after the immediate second try, the refresher waits for a render.
  // Otherwise, an adapter that keeps returning false would be reloaded endlessly.
  expect([list.loads(), refresher.isPending()]).toEqual([2, true])
  list.render({})
  await turn()
  expect(list.loads()).toBe(3)
})

test('a failed refresh of a panel shows a notice until the next one succeeds, and isn’t retried automatically', async () => {
  const { refresher, add, notices } = openPanel()
  const list = add(['files'], {}, () => {
    if (list.loads() === 1) throw new Error('No connection')
  })
  // Depends on the same resource and loads without an error, which must not hide the failure of
  // the other adapter.
  add(['files'])
  refresher.queueRefresh(['files'])
  await turn()
  expect([list.loads(), notices.failed]).toEqual([1, ['files']])
  refresher.queueRefresh(['files'])
  await turn()
  expect([list.loads(), notices.failed]).toEqual([2, []])
})

test('if the user returns to the page during an edit, the panel reloads once the edit has ended, without a notice', async () => {
  const { refresher, add, notices } = openPanel()
  const fail = () => {
    throw new Error('No connection')
  }
  const tasks = add(['daily_tasks'], { dirty: true }, fail)
  // The second adapter names no resources but still reloads on return, while the third opts out
  // through its last argument. The second has no edit itself, yet it has to wait for the edit in
  // the first.
  const loads = [tasks, add([], {}, fail), add(['companies'], {}, fail, false)]
  refresher.refreshOnReturn()
  await turn()
  expect(loads.map((load) => load.loads())).toEqual([0, 0, 0])
  expect(notices.stale).toBe(false)
  tasks.render({ dirty: false })
  await turn()
  expect(loads.map((load) => load.loads())).toEqual([1, 1, 0])
  // Both loads have thrown, but a failed reload on return isn't reported, and it isn't queued
  // again.
  expect([notices, refresher.isPending()]).toEqual([{ stale: false, failed: [] }, false])
})

test('if data changes right after the user returns to the page, a panel shows a notice if it has unsaved edits or can’t reload', async () => {
  const { refresher, add, notices } = openPanel()
  const files = add(['files'], { dirty: true }, () => {
    throw new Error('No connection')
  })
  const plans = add(['plans'], {}, () => {
    throw new Error('No connection')
  })
  refresher.refreshOnReturn()
  refresher.queueRefresh(['files'])
  await turn()
  expect(notices.stale).toBe(true)
  files.render({ dirty: false })
  await turn()
  // The reload on return and the changed resource share one load per adapter. Both loads fail, but
  // only `files` is reported, because only its data is known to have changed.
  expect([files.loads(), plans.loads(), notices]).toEqual([
    1,
    1,
    { stale: false, failed: ['files'] },
  ])
})

test('if the user starts editing while a list reloads, the list reloads again after the edit, without a notice', async () => {
  const { refresher, add, notices } = openPanel()
  const answer = createGate()
  const list = add([], {}, async (isStillValid) => {
    await answer.opened
    return isStillValid()
  })
  refresher.refreshOnReturn()
  await turn()
  list.render({ dirty: true })
  answer.open()
  await turn()
  expect([list.loads(), notices.stale]).toEqual([1, false])
  // The dropped response left the reload queued, so the end of the edit starts it without another
  // change.
  list.render({ dirty: false })
  await turn()
  expect(list.loads()).toBe(2)
})

test('a panel refresh that hangs fails after 30 seconds and doesn’t block the next one', async () => {
  // Only the timeouts are faked. `turn` relies on `setImmediate`, which has to stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const { refresher, add, notices } = openPanel()
  const answer = createGate()
  const seen: boolean[] = []
  const list = add(['files'], {}, async (isStillValid) => {
    if (list.loads() > 1) return
    await answer.opened
    seen.push(isStillValid())
  })
  refresher.queueRefresh(['files'])
  await vi.advanceTimersByTimeAsync(30_000)
  expect([notices.failed, refresher.isPending()]).toEqual([['files'], false])
  refresher.queueRefresh(['files'])
  await turn()
  // The first response arrives after its time limit and after a newer load has succeeded. Its
  // validity check must still return false, so that old data can't replace the newer data.
  answer.open()
  await turn()
  expect([list.loads(), notices.failed, seen]).toEqual([2, [], [false]])
})

test('a panel refresh that ends after the panel has closed is ignored', async () => {
  const { refresher, add, notices, settled } = openPanel()
  const answer = createGate()
  const seen: boolean[] = []
  const list = add(['files'], {}, async (isStillValid) => {
    await answer.opened
    seen.push(isStillValid())
    throw new Error('Stopped')
  })
  refresher.queueRefresh(['files'])
  await turn()
  refresher.close()
  answer.open()
  await turn()
  expect(seen).toEqual([false])
  expect([list.loads(), notices.failed, refresher.isPending()]).toEqual([1, [], false])
  expect(settled).not.toHaveBeenCalled()
})

/**
 * The promise runs its callback immediately, so `open` is already the real function when it is
 * returned. An opened gate stays open: later loads that wait for it continue at once.
 */
function createGate() {
  let open = () => {}
  const opened = new Promise<void>((done) => (open = done))
  return { opened, open }
}

function openPanel() {
  const adapters = new Map<object, Adapter>()
  const notices: Notices = { stale: false, failed: [] }
  const onSettled = vi.fn()
  const refresher = createPanelRefresher({
    adapters: () => [...adapters.values()],
    // Merges partial changes into the same object, so a test can keep `notices` and read its
    // current state at any time.
    showNotices: (changes) => void Object.assign(notices, changes),
    trackScroll: () => ({ keepRowsInPlace: () => {}, restore: () => {} }),
    onSettled,
  })

  /**
   * Behaves like a component: each render moves its adapter to the end and notifies the refresher.
   */
  function add(
    resources: string[],
    first: PanelFacts = {},
    load: RefreshPanel = () => {},
    reloadOnPageReturn = true,
  ) {
    const owner = {}
    const refresh = vi.fn(load)
    const render = (facts: PanelFacts) => {
      // Setting an existing key of a `Map` keeps its old position, so the entry is deleted first.
      // The new facts replace the old ones completely: `render({})` also ends an edit.
      adapters.delete(owner)
      adapters.set(owner, { facts, resources, refresh, reloadOnPageReturn })
      refresher.resume()
    }
    render(first)
    return { render, loads: () => refresh.mock.calls.length }
  }

  return { refresher, add, notices, settled: onSettled }
}
