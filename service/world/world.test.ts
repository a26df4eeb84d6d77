import { beforeEach, expect, test, vi } from 'vitest'
import { sendRequest } from './sendRequest.ts'
import { paginate } from './paging.ts'
import { matchesSearch } from './search.ts'
import { createWorld, type World } from './world.ts'

interface Ladder {
  id: number
  name: string
  feet: number
}

/** A sample feature with a list that can be searched, filtered, paginated and changed. */
const ladders = (service: World) => {
  const table = service.table<Ladder>({
    item: 'ladder',
    sample: [{ name: 'Long' }, { name: 'Short', feet: 8 }, { name: 'Roof', feet: 20 }],
    blank: { feet: 24 },
    check: { feet: (feet = 0) => feet < 0 && 'Ladders go up.' },
    revision: true,
  })
  service.on('GET /api/ladders', ({ query }) => {
    const found = table.all().filter(({ name }) => matchesSearch(query, name))
    const { rows, pagination } = paginate(found, query, 2)
    return { ladders: rows, pagination }
  })
  service.on('POST /api/ladders', ({ json }) => ({ ladder: table.add(json()) }))
  service.on('GET /api/ladders/:id', ({ params }) => ({ ladder: table.get(params.id) }))
  service.on('PATCH /api/ladders/:id', ({ params, json }) => {
    const { expected_revision, ...input } = json()
    return { ladder: table.change(table.getAtRevision(params.id, expected_revision).id, input) }
  })
  service.on('GET /api/ladders/longest', () => ({ ladder: table.all()[0] }))
  return table
}

let world: World
let id: number
beforeEach(() => {
  world = createWorld([ladders])
  id = world.use(ladders).all()[0]!.id
})

test('lists can be filtered and paginated', async () => {
  expect((await sendRequest(world, 'GET /api/ladders?page=2')).body).toMatchObject({
    ladders: [{ name: 'Roof', feet: 20 }],
    pagination: { page: 2, total: 3, last_page: 2 },
  })
  expect((await sendRequest(world, 'GET /api/ladders?search=lon')).body).toMatchObject({
    ladders: [{ name: 'Long', feet: 24 }],
    pagination: { total: 1 },
  })
})

test('a write request needs the CSRF token, valid input and the latest revision', async () => {
  const change = (body: object, headers?: object) =>
    sendRequest(world, `PATCH /api/ladders/${id}`, body, headers)
  expect((await change({ feet: 9 }, { 'X-CSRF-TOKEN': 'old' })).status).toBe(419)
  expect(await change({ feet: -1, expected_revision: 1 })).toMatchObject({
    status: 422,
    body: { errors: { feet: ['Ladders go up.'] } },
  })
  expect(await change({ feet: 9, expected_revision: 1 })).toMatchObject({
    body: { ladder: { revision: 2 } },
  })
  expect(await change({ feet: 7, expected_revision: 1 })).toMatchObject({
    status: 409,
    body: { ladder: { feet: 9, revision: 2 } },
  })
})

test('records that another feature adds directly are validated like records from requests', () => {
  const { add, all } = world.use(ladders)
  expect(() => add({ feet: -1 })).toThrow('Ladders go up.')
  expect(all()).toHaveLength(3)
})

test('a repeated request is only processed once, even if its response was lost', async () => {
  world.control.stage({ route: 'POST /api/ladders', lose: true })
  const add = (body: object) => sendRequest(world, 'POST /api/ladders', body)
  await expect(add({ name: 'New', request_id: 'a' })).rejects.toThrow()
  // Only the request ID counts: another request with the same ID gets the first response.
  expect(await add({ name: 'Newer', request_id: 'a' })).toMatchObject({
    body: { ladder: { name: 'New' } },
  })
  expect((await add({ feet: -1, request_id: 'b' })).status).toBe(422)
  expect((await add({ feet: 1, request_id: 'b' })).status).toBe(200)
  expect(world.use(ladders).all()).toHaveLength(5)
})

test('only the latest thousand request ids are remembered', async () => {
  const add = (request_id: string) => sendRequest(world, 'POST /api/ladders', { request_id })
  const idOf = async (name: string) => (await add(name)).body['ladder']
  const [first, second] = [await idOf('first'), await idOf('second')]
  for (let count = 0; count < 999; count++) await add(`later ${count}`)
  expect(await idOf('second')).toEqual(second)
  expect(await idOf('first')).not.toEqual(first)
})

test('with `sharesId`, a route handles every request with the same ID instead of repeating its first response', async () => {
  let count = 0
  world.on('POST /api/steps', () => ({ count: ++count }), { sharesId: true })
  const step = () => sendRequest(world, 'POST /api/steps', { request_key: 'a' })
  expect(await step()).not.toEqual(await step())
})

test('two features that depend on each other while they are being created cause an error', () => {
  const rungs = (service: World): object => ({ of: service.use(rails) })
  const rails = (service: World): object => ({ of: service.use(rungs) })
  expect(() => createWorld([rungs])).toThrow(/"rails" and "rungs" need each other/)

  const steps = (service: World) => {
    service.on('GET /api/steps', () => service.use(treads))
    return 'steps'
  }
  const treads = (service: World) => ({ of: service.use(steps) })
  expect(createWorld([steps]).use(treads)).toEqual({ of: 'steps' })
})

test('registering a route twice causes an error, even if its parameter has another name', () => {
  expect(() => world.on('GET /api/ladders/:ladder', () => {})).toThrow(/is there already/)
  world.on('GET /api/ladders/:id/rungs', () => {})
})

test('fixed paths take precedence over parameters, and unknown routes and exceptions are recorded as faults', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  expect(await sendRequest(world, 'GET /api/ladders/longest')).toMatchObject({
    body: { ladder: { name: 'Long' } },
  })
  expect((await sendRequest(world, 'GET /api/ladders/1')).status).toBe(404)
  expect((await sendRequest(world, 'GET /api/nothing')).status).toBe(404)
  world.on('GET /api/ladders/broken', () => world.use(ladders).all()[9]!.name)
  expect((await sendRequest(world, 'GET /api/ladders/broken')).status).toBe(500)
  expect(world.faults).toEqual([
    'No route for GET /api/nothing',
    expect.stringContaining('GET /api/ladders/broken broke the service: TypeError'),
  ])
})

test('staged responses can fail, wait for their release, and depend on the body or query', async () => {
  const { control } = world
  control.stage({ route: 'GET /api/ladders', hold: 'first' })
  control.stage({ route: 'POST /api/ladders', with: { name: 'Broken' }, status: 500 })
  const arrived: unknown[] = []
  const count = async () => {
    const { body } = await sendRequest(world, 'GET /api/ladders')
    arrived.push((body['pagination'] as { total: number }).total)
  }
  const first = count()
  await sendRequest(world, 'POST /api/ladders', { name: 'Fourth' })
  await count()
  control.release('first')
  await first
  expect(arrived).toEqual([4, 3])
  expect((await sendRequest(world, 'POST /api/ladders', { name: 'Whole' })).status).toBe(200)
  expect((await sendRequest(world, 'POST /api/ladders', { name: 'Broken' })).status).toBe(500)

  control.stage({ route: 'GET /api/ladders', with: { page: 2, search: null }, status: 500 })
  expect((await sendRequest(world, 'GET /api/ladders')).status).toBe(200)
  expect((await sendRequest(world, 'GET /api/ladders?page=2&search=r')).status).toBe(200)
  expect((await sendRequest(world, 'GET /api/ladders?page=2')).status).toBe(500)
})

test('a simulated background job completes after its duration, or immediately if a test finishes all jobs, unless it was canceled', () => {
  vi.useFakeTimers()
  const done: string[] = []
  world.job(1000, () => done.push('in time'))
  const cancelled = world.job(1000, () => done.push('cancelled'))
  vi.advanceTimersByTime(500)
  expect(cancelled.progress).toBe(0.5)
  cancelled.cancel()
  vi.advanceTimersByTime(500)
  world.job(1000, () => done.push('at once'))
  world.jobs.finishAll()
  expect(done).toEqual(['in time', 'at once'])
  vi.useRealTimers()
})

test('undoing a transaction reverts its writes, but keeps the sample data of features that were first used during it', () => {
  const table = world.use(ladders)
  const before = table.all()
  const late = (service: World) => service.table({ item: 'hook', sample: [{}] })
  let rings = 0
  const { written, undo } = world.runTransaction(() => {
    table.remove(id)
    table.change(table.add({ name: 'New' }).id, { feet: 3 })
    world.runTransaction(() => table.add({ name: 'Inner' }))
    world.use(late)
    world.job(1000, () => rings++)
    return table.all().length
  })
  expect(written).toHaveLength(4)
  expect(table.all()).toHaveLength(4)
  undo()
  world.jobs.finishAll()
  expect([table.all(), world.use(late).all().length, rings]).toEqual([before, 1, 0])

  const fail = () => {
    table.remove(id)
    table.get(7)
  }
  expect(() => world.runTransaction(fail)).toThrow('ladder no longer exists')
  expect(table.all()).toEqual(before)
})
