/*
 * Checks the rules for resuming the setup at a stored step, for turning goals or a stored plan
 * into tool choices, and for filtering the starting models. The tests call the functions directly,
 * without rendering a screen. Some of them write to the shared local store, so their keys are
 * removed after each test. Otherwise a stored step could decide the result of the next case.
 */
import { afterEach, expect, test } from 'vitest'
import { localStore } from '../../lib/storage.ts'
import { readToolMenu } from '../../lib/toolMenu.ts'
import { filterStartingModels, pickStartingModel } from './load.ts'
import { readOnboardingStep, getOnboardingStepStorageKey, STEP } from './progress.ts'
import { getSetupStepToResume } from './steps.tsx'
import { goalsToToolPreferences, readStoredToolPlan } from './toolGoals.ts'

const KEY = getOnboardingStepStorageKey(7)
const OLD_KEY = 'quorvin_onboarding_step'

afterEach(() => {
  for (const key of [KEY, OLD_KEY, `${KEY}.tools`]) localStore.remove(key)
})

// Out-of-range numbers and text that isn't a number restart the setup at 0. The limit depends on
// the key: 7 is accepted under the current key, but 6 is already too high under the old one.
test.each([
  [KEY, '7', 7],
  [KEY, '9', 0],
  [KEY, '-1', 0],
  [KEY, 'soon', 0],
  [OLD_KEY, '4', 4],
  // The old setup only had steps 0 to 4.
  [OLD_KEY, '6', 0],
])('with %s = "%s" in the storage, the setup resumes at step %i', (key, stored, step) => {
  localStore.write(key, stored)
  // This always reads with the current key, so the cases for the old key also check the fallback
  // to it.
  expect(readOnboardingStep(KEY)).toBe(step)
})

test('if the steps for choosing tools are no longer offered, the setup resumes at the step after them', () => {
  const getResumedStep = (savedStep: number) => getSetupStepToResume(savedStep, false).id
  expect(getResumedStep(STEP.knowledge)).toBe(STEP.knowledge)
  // The step after the goals is also about tools, so both are skipped.
  expect(getResumedStep(STEP.goals)).toBe(STEP.look)
  expect(getResumedStep(STEP.tools)).toBe(STEP.look)
  expect(getResumedStep(STEP.look)).toBe(STEP.look)
  expect(getResumedStep(STEP.finish)).toBe(STEP.finish)
  expect(getSetupStepToResume(STEP.tools, true).id).toBe(STEP.tools)
})

const MENU = readToolMenu({
  groups: [
    {
      key: 'work',
      tools: [
        { key: 'client_companies', label: 'Companies' },
        { key: 'project_manager', label: 'Projects' },
        { key: 'routines', label: 'Routines', locked: true },
        { key: 'campaigns', label: 'Campaigns' },
      ],
    },
  ],
})

test('the setup suggests only available tools for the user’s goals, and selecting the Project Manager also selects client companies', () => {
  // "repeat" suggests routines and workflows, but routines are locked and workflows aren't in this
  // menu. Only campaigns remain, from "market".
  expect(goalsToToolPreferences(MENU, ['repeat', 'market'])).toEqual({
    client_companies: false,
    project_manager: false,
    campaigns: true,
  })
  // The plan is partly invalid on purpose: a goal that isn't a string, a locked tool, and "yes"
  // instead of true.
  localStore.writeJson(`${KEY}.tools`, {
    goals: ['clients', 3],
    values: { project_manager: true, routines: true, campaigns: 'yes' },
  })
  expect(readStoredToolPlan(MENU, KEY)).toEqual({
    goals: ['clients'],
    values: { client_companies: true, project_manager: true, campaigns: false },
  })
})

test('the setup neither offers nor preselects models that have no name or an unknown group', () => {
  const models = filterStartingModels([
    { id: 'deep', label: 'Deep', group: 'thinking' },
    { id: 'quick', label: 'Quick', group: 'speed' },
    { id: 'nameless', label: '', group: 'speed' },
    { id: 'draw', label: 'Draw', group: 'pictures' },
  ])
  expect(models.map(({ id }) => id)).toEqual(['deep', 'quick'])
  // The requested model was filtered out, so a fallback is expected: "quick", although "deep"
  // comes first in the list.
  expect(pickStartingModel(models, 'draw')).toBe('quick')
  expect(pickStartingModel(models.slice(0, 1), 'draw')).toBe('deep')
  expect(pickStartingModel([], 'draw')).toBe('')
})
