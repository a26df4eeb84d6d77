import { expect, test, vi } from 'vitest'
import { createStore } from 'zustand/vanilla'
import {
  stubBrowserDialogs,
  resolveAfter,
  advanceTimers,
  setUpFakeServiceForTests,
} from './fakeService.ts'
import { createAiModelPreferenceSync } from './modelPreference.ts'

const context = setUpFakeServiceForTests()

const createTestPreference = () =>
  createAiModelPreferenceSync(createStore(() => ({ model: 'quick' })))

test('model choices are saved in order, and outdated responses don’t undo them', async () => {
  const { service } = context
  service.on('GET /api/user/model-preference', () => resolveAfter(100, { model: 'balanced' }))
  service.on('POST /api/user/preference', () => resolveAfter(200, {}))
  const model = createTestPreference()
  const looking = model.forSend()
  await advanceTimers(10)
  model.choose('deep')
  model.choose('thorough')
  expect(model.getSelected()).toBe('thorough')
  await advanceTimers(100)
  expect(await looking).toBe('thorough')
  await advanceTimers(400)
  const saved = service.getRequests('POST /api/user/preference').map(({ json }) => json['value'])
  expect(saved).toEqual(['deep', 'thorough'])
})

test('selecting another model while the first choice is being saved never restores the first one', async () => {
  const { service } = context
  let savedModel = 'quick'
  service.on('GET /api/user/model-preference', () => ({ model: savedModel }))
  service.on('POST /api/user/preference', async ({ json }) => {
    await resolveAfter(200, null)
    savedModel = String(json['value'])
    return {}
  })
  vi.stubGlobal('window', new EventTarget())
  const model = createTestPreference()
  model.choose('deep')
  model.startAutoRefresh()
  const modelForMessage = model.forSend()
  await advanceTimers(100)
  model.choose('thorough')
  const selectedModels: string[] = []
  model.subscribe(() => selectedModels.push(model.getSelected()))
  await advanceTimers(400)
  expect(selectedModels).not.toContain('deep')
  expect(await modelForMessage).toBe('thorough')
})

test('a message uses the model selected on another device, even if the page is refreshing the model at the same time', async () => {
  const { service } = context
  service.on('GET /api/user/model-preference', () => resolveAfter(50, { model: 'thorough' }))
  service.on('POST /api/user/preference', () => resolveAfter(200, {}))
  vi.stubGlobal('window', new EventTarget())
  const model = createTestPreference()
  model.choose('deep')
  const modelForMessage = model.forSend()
  model.startAutoRefresh()
  await advanceTimers(300)
  expect(await modelForMessage).toBe('thorough')
})

test('a model choice that couldn’t be saved shows an error and is saved again with the next message', async () => {
  const { service } = context
  const alerts = stubBrowserDialogs()
  const refusal = 'Model selection could not be saved. Please try selecting it again.'
  service.on('POST /api/user/preference', () => Response.json({ error: 'x' }, { status: 500 }))
  service.on('GET /api/user/model-preference', () => ({ model: 'deep' }))
  const model = createTestPreference()
  model.choose('deep')
  await expect(model.forSend()).rejects.toThrow(refusal)
  expect(alerts).toEqual([refusal])
  service.on('POST /api/user/preference', () => ({}))
  expect(await model.forSend()).toBe('deep')
})
