import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { assistantResults } from '../../../creatives/index.ts'
import { openPanelExclusive } from '../../panels/openPanelExclusive.ts'
import { createTestApp } from '../../state/testApp.ts'
import { openCreations } from './openCreations.ts'

beforeEach(() => {
  vi.useFakeTimers()
  const screen = { width: 1400, height: 900 }
  vi.stubGlobal('window', { innerWidth: 1400, screen, matchMedia: () => ({ matches: false }) })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a new design opens only after the user has closed the current panel, not while they switch to another one', async () => {
  const { app, panels, open } = createTestApp()
  app.account.setState({ creativesScope: '1:2' })
  const settle = () => vi.advanceTimersByTimeAsync(1000)
  panels.open('jira_workspace')
  const stops = [openCreations(app) ?? []].flat()
  assistantResults.receive({
    type: 'resource_changed',
    domain: 'creatives',
    action: 'created',
    origin: 'chat',
    resource_type: 'creative_design',
    resource_id: 5,
    account_id: 1,
    user_id: 2,
  })
  await settle()
  expect(open()).toEqual(['jira_workspace'])
  openPanelExclusive(app, { panel: 'files' })
  await settle()
  expect(open()).toEqual(['files'])
  panels.close('files')
  await settle()
  expect(open()).toEqual(['creatives'])
  panels.close('creatives')
  await settle()
  expect(open()).toEqual([])
  for (const stop of stops) stop()
})
