/*
 * Saves menu choices with PUT requests and compares them with the menu in the session, which is
 * what the page would read after a reload.
 */
import { expect, test } from 'vitest'
import { readToolMenu } from '../../../src/lib/toolMenu.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import session from '../app/session.ts'
import toolMenu from './toolMenu.ts'

test('tools that a user has hidden in the menu stay hidden after a reload, until the defaults are restored', async () => {
  const world = createWorld([toolMenu])
  const getSessionTools = () => readToolMenu(world.use(session).toolMenu).effective
  const save = (body: object) => sendRequest(world, 'PUT /api/tool-menu', body)
  expect(Object.values(getSessionTools())).not.toContain(false)

  const { body } = await save({ preferences: { routines: false, client_companies: false } })
  expect(readToolMenu(body['menu']).effective).toEqual(getSessionTools())
  // The request to hide this tool is overridden, because `project_manager` is still visible and
  // needs the companies.
  expect(getSessionTools()).toMatchObject({ client_companies: true })
  expect(getSessionTools()).not.toHaveProperty('routines')

  // This tool is locked and currently shown, so hiding it is refused and nothing is stored.
  expect((await save({ preferences: { service_requests: false } })).status).toBe(422)
  await save({ use_recommended_defaults: true })
  expect(getSessionTools()).toMatchObject({ routines: true, service_requests: true })
})
