import { expect, test } from 'vitest'
import { activityStatusLine, progressStatusText } from './progressStatusText.ts'
import type { ActivityEntry } from '../records.ts'

test.each<[string, Partial<ActivityEntry>]>([
  ['As it is said.', { displayStatus: 'As it is said.', toolName: 'email.read' }],
  ['Reviewing the most relevant results…', { toolName: 'WEB.search', state: 'Completed' }],
  ['Searching the web…', { category: 'web_research' }],
  ['Checking your email…', { toolName: 'inbox.list' }],
  ['Reviewing your documents…', { toolName: 'read_file' }],
  ['Giving that some thought.', { category: 'acknowledgement', status: ' ' }],
  ['Reviewing the relevant information…', { status: 'Reading www.example.org' }],
  ['Checking the relevant sources…', { status: 'Reading 4 source(s)' }],
  ['x'.repeat(112), { status: 'x'.repeat(112) }],
  [`${'x'.repeat(109)}…`, { status: 'x'.repeat(113) }],
  ['Working on your request…', { status: '' }],
])('a progress step is described as “%s”', (text, entry) => {
  expect(progressStatusText({ status: 'Reading', ts: 0, ...entry })).toBe(text)
})

test('web fetches and routing steps have no status to read aloud', () => {
  const getStatusLine = (more: Partial<ActivityEntry>) =>
    activityStatusLine({ status: 'A', ts: 0, ...more })
  expect([
    getStatusLine({ toolName: 'Web.Fetch' }),
    getStatusLine({ category: 'Routing' }),
    getStatusLine({}),
  ]).toEqual([null, null, 'A'])
})
