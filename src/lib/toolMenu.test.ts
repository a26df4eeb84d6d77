/*
 * Checks that tool choices stay consistent when one tool needs another, both while toggling and
 * while merging with newer saved choices.
 */
import { expect, test } from 'vitest'
import {
  isToolRequired,
  mergeToolChanges,
  readToolMenu,
  setGroupTools,
  toggleTool,
} from './toolMenu.ts'

const { groups } = readToolMenu({
  groups: [
    {
      key: 'work',
      tools: [{ key: 'client_companies' }, { key: 'time' }, { key: 'requests', locked: true }],
    },
  ],
})

test('turning on the Project Manager also turns on client companies, which then can’t be turned off', () => {
  const projects = toggleTool({}, 'project_manager', true)
  expect(projects).toEqual({ project_manager: true, client_companies: true })
  expect(isToolRequired(projects, 'client_companies')).toBe(true)
  expect(toggleTool(projects, 'client_companies', false)).toEqual(projects)
  // Turning the group off first sets `client_companies` to false, then the dependency turns it
  // back on. `requests` is locked, so it gets no entry.
  expect(setGroupTools(projects, groups[0]!, false)).toEqual({ ...projects, time: false })

  const without = toggleTool(projects, 'project_manager', false)
  expect(isToolRequired(without, 'client_companies')).toBe(false)
  expect(toggleTool(without, 'client_companies', false)['client_companies']).toBe(false)
})

test('mergeToolChanges applies only the tools that the user has changed', () => {
  const now = { plans: true, goals: false, project_manager: false, client_companies: false }
  const before = { plans: false, goals: false, gone: true, project_manager: false }
  const chosen = { ...before, gone: false, project_manager: true }
  // `plans` stays true because `chosen` and `before` agree on it. `gone` differs but isn't in
  // `now`, so it is dropped.
  expect(mergeToolChanges(now, chosen, before)).toEqual({
    plans: true,
    goals: false,
    project_manager: true,
    client_companies: true,
  })
  const both = { client_companies: true, project_manager: true }
  const neither = { client_companies: false, project_manager: false }
  // The dependency is applied after merging, so both tools can be turned off together.
  expect(mergeToolChanges(both, neither, both)).toEqual(neither)
})
