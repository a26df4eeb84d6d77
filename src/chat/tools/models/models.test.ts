import { expect, test } from 'vitest'
import { resolveDefaultModel } from './defaultModel.ts'
import { groupModels, readModelRoster } from './roster.ts'

test.each([
  ['gpt-4o', 'gpt-5.6-luna'],
  ['deepseek-reasoner', 'qv-2'],
  ['', 'gpt-5.6-luna'],
  ['claude-sonnet-4-6', 'claude-sonnet-4-6'],
  ['one-of-our-own', 'one-of-our-own'],
])('the preferred model “%s” is resolved to %s', (preferred, model) => {
  expect(resolveDefaultModel(preferred)).toBe(model)
})

const model = (id: string, group: string) => ({ id, group, label: id })

test.each([
  [
    'by purpose',
    [model('a', 'premium'), model('b', 'speed'), model('c', 'premium')],
    ['Good for Quick Questions: b', '✦ Premium Deep Reasoning: a c'],
  ],
  ['only if their purpose is known', [model('a', 'image')], []],
  [
    'from a built-in list until the service has returned any',
    null,
    [
      'Quality Over Speed: qv-2 claude-sonnet-4-6-thinking',
      'Good for Quick Questions: qv-1 gpt-5.6-luna',
    ],
  ],
])('models are offered %s', (_, models, expected) => {
  const groups = groupModels(readModelRoster({ models })).map(
    (group) => `${group.heading}: ${group.models.map(({ id }) => id).join(' ')}`,
  )
  expect(groups).toEqual(expected)
})
