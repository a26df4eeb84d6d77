/*
 * Checks through the endpoint that a run skips workflows that are off, and that a waiting email is
 * handled once.
 */
import { expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import serviceRequests from '../service-requests/requests.ts'
import workflows from './workflows.ts'

test('“Run Now” in the Workflows panel handles each waiting email once, and only for active workflows', async () => {
  const world = createWorld([workflows])
  const processes = world.use(workflows)
  const requests = world.use(serviceRequests)
  const before = requests.all().length
  const run = async () =>
    (await sendRequest(world, 'POST /admin/workflows/run-now', {})).body['results']
  // Uses the table directly, which avoids the recipient check. The skipped emails stay waiting, so
  // the first workflow can still match below.
  for (const { id } of processes.all()) processes.change(id, { is_active: false })
  expect(await run()).toMatchObject({ matched: 0, executed: 0 })
  const [first] = processes.all()
  const { logs } = processes.change(first!.id, { is_active: true })
  expect(await run()).toMatchObject({ matched: 1, executed: 1 })
  expect(await run()).toMatchObject({ matched: 0, executed: 0 })
  expect(requests.all()).toHaveLength(before + 1)
  // `logs` was read before the run, so exactly one new entry is expected.
  expect(processes.get(first!.id).logs).toHaveLength(logs.length + 1)
})
