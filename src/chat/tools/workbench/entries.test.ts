import { expect, test } from 'vitest'
import type { ChatMessage } from '../../engine/records.ts'
import { workbenchFileKind } from './entryKind.ts'
import { getWorkbenchSections } from './getWorkbenchSections.ts'
import { liveWorkbenchEntries } from './liveEntries.ts'
import { mergeWorkbenchEntries } from './mergeEntries.ts'
import { workbenchMakerLabel } from './personaLabels.ts'
import { readWorkbenchRecord, type WorkbenchEntry } from './record.ts'

const createEntry = (fields: Partial<WorkbenchEntry>): WorkbenchEntry => ({
  ...readWorkbenchRecord({ entries: [{}] }).entries[0]!,
  ...fields,
})
const getTitles = (entries: readonly WorkbenchEntry[]) => entries.map(({ title }) => title)

test('a workbench entry recorded by the service replaces its live version, but keeps the earlier time', () => {
  const step = { kind: 'step', title: 'Reading…', created_at: '2025-03-01T14:05:09.120Z' }
  const page = { kind: 'web', source_id: 'https://a.example/', relation: 'read' }
  const live = [
    createEntry({ ...step, status: 'In progress' }),
    createEntry({ ...page, title: 'Live', created_at: '2025-03-01T14:05:10Z' }),
  ]
  const recorded = [
    createEntry({ ...step, id: 4, status: 'Completed' }),
    createEntry({ ...page, id: 5, title: 'Recorded', created_at: '2025-03-01 14:09:00' }),
  ]
  for (const lists of [
    [live, recorded],
    [recorded, live],
  ]) {
    const merged = mergeWorkbenchEntries(...lists)
    expect(merged.map(({ id, created_at }) => [id, created_at])).toEqual([
      [4, '2025-03-01T14:05:09.120Z'],
      [5, '2025-03-01T14:05:10Z'],
    ])
  }
})

test('the workbench lists each version of a file once, and leaves out the conversation’s own entry for the same file', () => {
  const file = { kind: 'file', source_id: '7', title: 'a.pdf' }
  const merged = mergeWorkbenchEntries(
    [createEntry({ ...file, historical: true, relation: 'available' })],
    [
      createEntry({ ...file, id: 2, relation: 'output', hash: 'b' }),
      createEntry({ ...file, id: 1, relation: 'output', hash: 'a' }),
      createEntry({ ...file, id: 3, relation: 'output', hash: 'b' }),
    ],
  )
  expect(merged.map(({ id }) => id)).toEqual([1, 3])
})

test('workbench entries are sorted by time, sequence and name, and those without a time come first', () => {
  const createEntryAt = (created_at: string, key: string, sequence?: number) =>
    createEntry({
      kind: 'file',
      source_id: key,
      title: key,
      key,
      created_at,
      ...(sequence && { sequence }),
    })
  const day = '2025-03-01'
  const sorted = mergeWorkbenchEntries([
    createEntryAt(`${day} 14:05:10`, 'late'),
    createEntryAt(`${day}T14:05:09Z`, 'k10'),
    createEntryAt(`${day} 14:05:09`, 'k2'),
    createEntryAt(`${day} 14:05:09`, 'first', -1),
    createEntryAt('soon', 'unknown'),
  ])
  expect(getTitles(sorted)).toEqual(['unknown', 'first', 'k2', 'k10', 'late'])
})

test('workbench entries are grouped into outputs, sources and steps, including nested sources', () => {
  const view = getWorkbenchSections([
    createEntry({ kind: 'file', relation: 'output', source_id: '1', title: 'made' }),
    createEntry({
      kind: 'file',
      source_id: '2',
      title: 'used',
      sources: [createEntry({ kind: 'memory', source_id: 'm', title: 'nested' })],
    }),
    createEntry({ kind: 'artifact', source_id: '3', title: 'page copy', source_group: 'web' }),
    createEntry({ kind: 'artifact', source_id: '4', title: 'saved' }),
    createEntry({ kind: 'web', source_id: 'x', url: 'https://a.example/', title: 'page' }),
    createEntry({ kind: 'web', source_id: 'y', url: 'https://a.example/', title: 'page again' }),
    createEntry({ kind: 'step', title: 'step', operation_id: 'op' }),
    createEntry({ kind: 'operation', source_id: 'op', title: 'told by its step' }),
    createEntry({ kind: 'operation', source_id: 'other', title: 'operation' }),
  ])
  expect(Object.entries(view).map(([name, entries]) => [name, getTitles(entries)])).toEqual([
    ['outputs', ['made']],
    ['files', ['used', 'saved']],
    ['memory', ['nested']],
    ['web', ['page']],
    ['steps', ['step', 'operation']],
  ])
})

test.each([
  [[], 'Maya’s helper'],
  [['atlas', 'atlas'], 'Atlas'],
  [['atlas', 'QUORVIN'], 'Quorvin'],
  [['atlas', undefined], 'Quorvin'],
  [['quorvin'], 'Quorvin'],
])('workbench entries created by %j are labeled as made by %s', (personas, label) => {
  const entries = personas.map((persona) =>
    createEntry({ ...(persona && { creator_persona: persona }) }),
  )
  expect(workbenchMakerLabel(entries, 'Maya’s helper')).toBe(label)
})

test.each([
  [{ title: 'report.final.PDF' }, 'document PDF'],
  [{ title: 'archive.tar.gz' }, 'archive ZIP'],
  [{ title: 'Plan', filename: 'plan.xlsx' }, 'spreadsheet XLSX'],
  [{ title: 'scan', mime: 'image/tiff' }, 'image Image'],
  [{ title: 'notes', kind: 'artifact' }, 'file Saved output'],
  [{ title: 'notes' }, 'file File'],
  [{ title: 'a.pdf', kind: 'web' }, 'web Web'],
])('a workbench entry with %o gets the icon and label %s', (fields, mark) => {
  const { icon, label } = workbenchFileKind(createEntry({ kind: 'file', ...fields }))
  expect(`${icon} ${label}`).toBe(mark)
})

test('the workbench lists the steps and sources of an answer, but no empty steps and no unsafe links', () => {
  const links = [
    'https://a.example/x',
    'javascript:alert(1)',
    'https://maya:secret@a.example/',
    'shingles',
  ]
  const message = {
    id: 'm1',
    role: 'assistant',
    created_at: '2025-03-01T14:05:09Z',
    workEndedAt: 5,
    activityLog: [
      { status: 'Reading…', ts: 1000, stepId: 's1', state: 'completed' },
      { status: 'Searching…', ts: 2000, state: 'running' },
      { status: 'alive', ts: 2000, category: 'liveness' },
      { status: 'When?', ts: Number.NaN },
      { status: '', ts: 3000 },
    ],
    toolMeta: { sources: links.map((link) => ({ link, host: 'a.example' })) },
  } as unknown as ChatMessage
  const entries = liveWorkbenchEntries([{ ...message, role: 'user' }, message])
  expect(entries.map(({ key, title, status }) => [key, title, status])).toEqual([
    ['live-m1-s1', 'Reading…', 'Completed'],
    ['live-m1-2000', 'Searching…', 'Recorded progress'],
    ['live-web-https://a.example/x', 'a.example', 'Source saved with this answer'],
  ])
})
