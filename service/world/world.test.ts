import { beforeEach, expect, test, vi } from 'vitest'
import { ask } from './ask.ts'
import { createWorld, type World } from './world.ts'

interface Ladder {
  id: number
  name: string
  feet: number
}

/** A feature that uses everything which lists have in common. */
const ladders = (service: World) => {
  const table = service.collection<Ladder>('/api/ladders', {
    list: 'ladders',
    item: 'ladder',
    sample: [{ name: 'Long' }, { name: 'Short', feet: 8 }, { name: 'Roof', feet: 20 }],
    blank: { feet: 24 },
    check: { feet: (feet = 0) => feet < 0 && 'Ladders go up.' },
    filter: ({ name }, query) => name.toLowerCase().includes(query.get('search') ?? ''),
    page: 2,
    revision: true,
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

test('lists are filtered and sent in pages', async () => {
  expect((await ask(world, 'GET /api/ladders?page=2')).body).toMatchObject({
    ladders: [{ name: 'Roof', feet: 20 }],
    pagination: { page: 2, total: 3, last_page: 2 },
  })
  expect((await ask(world, 'GET /api/ladders?search=lon')).body).toMatchObject({
    ladders: [{ name: 'Long', feet: 24 }],
    pagination: { total: 1 },
  })
})

test('a write needs the token, good input and the latest revision', async () => {
  const change = (body: object, headers?: object) =>
    ask(world, `PATCH /api/ladders/${id}`, body, headers)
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

test('routes of its own hold a feature to the same rules', async () => {
  const { getAt, change, add } = world.use(ladders)
  world.on('POST /api/ladders/move', ({ json }) => {
    const { ladder, expected_revision, ...moved } = json<Record<string, number>>()
    return change(getAt(ladder, expected_revision).id, moved)
  })
  const move = (body: object) => ask(world, 'POST /api/ladders/move', { ladder: id, ...body })
  expect((await move({ feet: 9 })).status).toBe(409)
  expect((await move({ feet: -9, expected_revision: 1 })).status).toBe(422)
  expect((await move({ feet: 9, expected_revision: 1 })).status).toBe(200)
  expect(() => add({ feet: -1 })).toThrow('Ladders go up.')
})

test('a list can belong to a record of another', async () => {
  world.collection('/api/ladders/:ladder_id/rungs', { list: 'rungs', item: 'rung' })
  const { body } = await ask(world, 'POST /api/ladders/1/rungs', { name: 'Top' })
  const rung = body['rung'] as { id: number }
  expect((await ask(world, 'GET /api/ladders/1/rungs')).body).toEqual({ rungs: [rung] })
  expect((await ask(world, 'GET /api/ladders/2/rungs')).body).toEqual({ rungs: [] })
  expect((await ask(world, `DELETE /api/ladders/2/rungs/${rung.id}`)).status).toBe(404)
  expect((await ask(world, `DELETE /api/ladders/1/rungs/${rung.id}`)).status).toBe(200)
})

test('a single record is held to its rules too', async () => {
  const settings = world.record('/api/settings', {
    item: 'settings',
    sample: { days: 3, sound: true },
    check: { days: (days = 0) => days < 1 && 'At least one day.' },
    revision: true,
  })
  const save = (body: object) => ask(world, 'PATCH /api/settings', body)
  expect((await save({ days: 0, expected_revision: 0 })).status).toBe(422)
  expect((await save({ days: 5, expected_revision: 0 })).status).toBe(200)
  expect((await save({ days: 7, expected_revision: 0 })).status).toBe(409)
  expect(settings.get()).toEqual({ days: 5, sound: true, revision: 1 })
})

test('a repeated request is carried out once, a changed one again', async () => {
  const add = (name: string) => ask(world, 'POST /api/ladders', { name, client_request_id: 'a' })
  expect(await add('New')).toEqual(await add('New'))
  await add('Newer')
  expect(world.use(ladders).all()).toHaveLength(5)

  // The answer is lost on its way: what was done isn't done again.
  world.control.stage({ route: 'POST /api/ladders', lose: true })
  const addAgain = () => ask(world, 'POST /api/ladders', { request_id: 'b' })
  await expect(addAgain()).rejects.toThrow()
  await addAgain()
  expect(world.use(ladders).all()).toHaveLength(6)
})

test('a route says how its repetitions are known', async () => {
  let count = 0
  world.on('POST /api/steps', () => ({ count: ++count }), { repeats: 'id' })
  world.on('POST /api/look', () => ({ count: ++count }), { repeats: false })
  const countAfter = (route: string, body: object) =>
    ask(world, route, { request_key: 'a', ...body }).then((answer) => answer.body['count'])
  expect(await countAfter('POST /api/steps', { feet: 1 })).toBe(1)
  expect(await countAfter('POST /api/steps', { feet: 2 })).toBe(1)
  expect(await countAfter('POST /api/look', {})).toBe(2)
  expect(await countAfter('POST /api/look', {})).toBe(3)
})

test('two features that wait for each other are told so', () => {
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

test('fixed paths win over names, and unknown ones are refused', async () => {
  expect(await ask(world, 'GET /api/ladders/longest')).toMatchObject({
    body: { ladder: { name: 'Long' } },
  })
  expect((await ask(world, 'GET /api/ladders/1')).status).toBe(404)
  expect((await ask(world, 'GET /api/nothing')).status).toBe(404)
})

test('staged answers can fail, wait for their release and tell bodies apart', async () => {
  const { control } = world
  control.stage({ route: 'GET /api/ladders', hold: 'first' })
  control.stage({ route: 'POST /api/ladders', with: { name: 'Broken' }, status: 500 })
  const arrived: unknown[] = []
  const count = async () => {
    const { body } = await ask(world, 'GET /api/ladders')
    arrived.push((body['pagination'] as { total: number }).total)
  }
  const first = count()
  await ask(world, 'POST /api/ladders', { name: 'Fourth' })
  await count()
  control.release('first')
  await first
  expect(arrived).toEqual([4, 3])
  expect((await ask(world, 'POST /api/ladders', { name: 'Whole' })).status).toBe(200)
  expect((await ask(world, 'POST /api/ladders', { name: 'Broken' })).status).toBe(500)

  control.stage({ route: 'GET /api/ladders', with: { page: 2, search: null }, status: 500 })
  expect((await ask(world, 'GET /api/ladders')).status).toBe(200)
  expect((await ask(world, 'GET /api/ladders?page=2&search=r')).status).toBe(200)
  expect((await ask(world, 'GET /api/ladders?page=2')).status).toBe(500)
})

test('a job ends by itself, at once for a test, or not at all', () => {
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
