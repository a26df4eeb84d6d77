/*
 * Checks which model a chat starts with and how the picker groups the models of a response. Both
 * tests are tables that call the real functions without a request.
 */
import { expect, test } from 'vitest'
import { resolveDefaultModel } from './defaultModel.ts'
import { groupAiModels, readModelRoster } from './roster.ts'

test.each([
  ['gpt-4o', 'gpt-5.6-luna'],
  ['deepseek-reasoner', 'qv-2'],
  ['', 'gpt-5.6-luna'],
  ['claude-sonnet-4-6', 'claude-sonnet-4-6'],
  ['one-of-our-own', 'one-of-our-own'],
])('for the preferred model “%s”, the chat starts with the model %s', (preferred, model) => {
  // The empty string is passed as an argument, so the parameter's default, which reads the
  // session, isn't used for it.
  expect(resolveDefaultModel(preferred)).toBe(model)
})

const createModel = (id: string, group: string) => ({ id, group, label: id })

test.each([
  [
    'in groups by purpose',
    [createModel('a', 'premium'), createModel('b', 'speed'), createModel('c', 'premium')],
    ['Good for Quick Questions: b', '✦ Premium Deep Reasoning: a c'],
  ],
  ['only if their purpose is known', [createModel('a', 'image')], []],
  [
    'from a built-in list until the service has returned any',
    null,
    [
      'Quality Over Speed: qv-2 claude-sonnet-4-6-thinking',
      'Good for Quick Questions: qv-1 gpt-5.6-luna',
    ],
  ],
])('the model picker lists models %s', (_, models, expected) => {
  const groups = groupAiModels(readModelRoster({ models })).map(
    (group) => `${group.heading}: ${group.models.map(({ id }) => id).join(' ')}`,
  )
  // Checks order as well: groups follow the order of the headings, while "a c" keeps the order of
  // the response.
  expect(groups).toEqual(expected)
})
