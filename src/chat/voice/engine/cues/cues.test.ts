/*
 * Checks stage by stage how a progress step becomes a spoken phrase. Two tables compare the
 * classifier's cue keys and eligible phrase indexes. The picker tests run on an in-memory storage,
 * so the saved rotation can be seeded and read back. The last test gives the mapper a mock picker
 * to see when it asks for a new phrase.
 */
import { expect, test, vi } from 'vitest'
import type { ActivityEntry } from '../../../engine/records.ts'
import { createStorageWithMemoryFallback } from '../../../../lib/storage.ts'
import { classifyProgressStatus } from './classify.ts'
import { createProgressCueMapper } from './mapper.ts'
import { CUE_PHRASES } from './phrases.ts'
import { createCuePhrasePicker } from './picker.ts'

const createEntry = (status: string, more: Partial<ActivityEntry> = {}): ActivityEntry => ({
  status,
  ts: 0,
  ...more,
})
/**
 * The capitals check that category and state are compared regardless of case.
 */
const done = { category: 'Tool', state: 'COMPLETED' }
const failed = { category: 'tool', state: 'failed' }

// A grouped cue's key is the group plus its values as JSON. “other” is the default text passed
// below, which becomes the key when no group is used. In “3 web,email searches”, the summary is
// split only at a comma followed by a space, so the count is still 3.
test.each<[string, Partial<ActivityEntry>, string]>([
  ['Searching: tyres', {}, 'V34:{"query":"tyres"}'],
  ['Searching: tyres', { category: 'acknowledgement' }, 'other'],
  ['Searching: tyres', { toolName: 'web.fetch' }, 'other'],
  ['Reading https://example.org', {}, 'V14:{}'],
  [
    'Email search found 12 results — building the answer…',
    done,
    'V27:{"tool family":"Email search","count":"12"}',
  ],
  ['Email found 12 new results — building the answer…', done, 'other'],
  ['Calendar done — building the answer…', done, 'V26:{"tool family":"Calendar"}'],
  ['Reading files completed.', done, 'V28:{"tool activity":"Reading files"}'],
  ['Reading files did not complete cleanly.', failed, 'V29:{"tool activity":"Reading files"}'],
  ['It was refused.', { category: 'tool', state: 'blocked' }, 'It was refused.'],
  ['Still working on it (40s)…', {}, 'V20:{}'],
  ['Writing it up now (3 chunks)…', {}, 'V19:{}'],
  ['Querying Sales…', {}, 'V35:{"data tool name":"Sales"}'],
  [
    'So far I’ve run 3 searches, read 5 sources, and made 2 data requests.',
    {},
    'V36:{"search_count":"3","source_count":"5","data_call_count":"2"}',
  ],
  [
    'So far I’ve run 3 web,email searches, read 5 sources, and made 2 data requests.',
    {},
    'V36:{"search_count":"3","source_count":"5","data_call_count":"2"}',
  ],
  ['So far I’ve run some searches, read 5 sources, and made 2 data requests.', {}, 'other'],
  [
    'I’ve got it — I’ll start with the most relevant sources for slate roofs and widen only if the answer needs it.',
    {},
    'V40:{"topic":"slate roofs"}',
  ],
  ['I’ve got it — I’ll check the main evidence areas', {}, 'V41:{"topic":"your question"}'],
  ['constructor', {}, 'other'],
])('the spoken message for the progress step “%s” with %o has the key %s', (status, more, key) => {
  expect(classifyProgressStatus(createEntry(status, more), 'other').key).toBe(key)
})

// Where the default text names an activity, it chooses the group and the status then rules out
// phrases: “Classifying 20 messages” loses index 2. If nothing is ruled out, the result is
// undefined instead of a full list.
test.each<[string, string, readonly number[] | undefined]>([
  ['Checking your email…', 'Fetched the newest 20 messages', [0, 1, 2, 3]],
  ['Checking your email…', 'Classifying 20 messages', [0, 1, 3, 4]],
  ['Checking your calendar…', 'Finding Availability', undefined],
  ['Checking your calendar…', 'Reading', [0, 1, 2, 3]],
  ['Reviewing your documents…', 'Reading the shared file', undefined],
  ['Reviewing your documents…', 'Reading', [0, 1, 3, 4]],
  ['other', 'Still working on it (40s)…', [0]],
  ['other', 'So far I’ve run 1 search, read 1 source, and made 1 data request.', [2]],
])(
  'spoken progress messages exclude phrases that may not be true: %s, %s',
  (fallback, status, eligible) => {
    expect(classifyProgressStatus(createEntry(status), fallback).eligibleIndexes).toEqual(eligible)
  },
)

/** A picker whose storage can be inspected. */
function createPicker(stored: object | string = {}) {
  // A string is stored as it is, so that invalid JSON can be tested.
  const items = new Map([
    ['qv_voice_progress_rotation_v1', typeof stored === 'string' ? stored : JSON.stringify(stored)],
  ])
  const storage = createStorageWithMemoryFallback(
    () =>
      ({
        getItem: (key: string) => items.get(key) ?? null,
        setItem: (key: string, value: string) => void items.set(key, value),
      }) as Storage,
  )
  const pick = createCuePhrasePicker(storage)
  return {
    say: (status: string, fallback = status, more = {}) =>
      pick(classifyProgressStatus(createEntry(status, more), fallback)),
    // Overwriting a key keeps its place in a Map, so the first value is still the rotation after a
    // save.
    rotation: () => JSON.parse([...items.values()][0]!) as Record<string, number>,
  }
}

test('spoken progress phrases are used in turn, even after a reload', () => {
  const { say, rotation } = createPicker({ V17: 3, V13: 2, V20: 4, V99: 1, V18: -1 })
  expect(say('Working on it…')).toBe(CUE_PHRASES['V17']![3])
  expect(say('Working on it…')).toBe(CUE_PHRASES['V17']![4])
  expect(say('Working on it…')).toBe(CUE_PHRASES['V17']![0])
  // The rotation points to index 2, which doesn't fit this status, so 3 is used and 4 is saved.
  expect(say('Reading', 'Reviewing your documents…')).toBe(CUE_PHRASES['V13']![3])
  // No eligible phrase is left from index 4 on, so the choice wraps round to 0.
  expect(say('Still working on it…')).toBe(CUE_PHRASES['V20']![0])
  expect(rotation()).toEqual({ V17: 1, V13: 4, V20: 1 })
  expect(createPicker('[broken').say('Working on it…')).toBe(CUE_PHRASES['V17']![0])
})

test('values in progress phrases are inserted unchanged, and a single result uses the singular', () => {
  // The value looks like a placeholder and contains `$&`, which `replace` would expand in a
  // replacement string.
  expect(createPicker().say('Searching: {query} $&')).toBe('Searching for {query} $&.')
  for (let turn = 0; turn < CUE_PHRASES['V27']!.length; turn++) {
    // A new picker starts at each phrase in turn, so the singular is checked throughout the group.
    const { say } = createPicker({ V27: turn })
    const phrase = say('Mail found 1 result — building the answer…', 'x', done)
    expect(phrase).toMatch(/^Mail .* 1 (match|item|result|hit|entry) — /)
  }
})

test('a progress step keeps the phrase that was picked for it until its state changes', () => {
  // The number counts the calls so far. If it stays the same, the mapper has reused its phrase
  // without picking again.
  const pick = vi.fn((cue: { group?: string }) => `${cue.group} ${pick.mock.calls.length}`)
  const map = createProgressCueMapper(pick, 'p1')
  const running = createEntry('Working on it…', { stepId: 's', state: 'running' })
  expect(map(running).displayStatus).toBe('V17 1')
  expect(map({ ...running, sequence: 2 }).displayStatus).toBe('V17 1')
  expect(map({ ...running, state: 'completed' }).displayStatus).toBe('V17 2')
  const thought = createEntry('Let me think that through.', { category: 'acknowledgement' })
  expect(map(thought)).toMatchObject({ displayStatus: 'V16 3', progressCueKey: 'V16:{}' })
  // `toBe` compares identity, so the mapper must return the very same entry, even for the URL step
  // that the classifier alone puts into group V14.
  for (const plain of [
    createEntry('Let me see.', { category: 'acknowledgement' }),
    createEntry('Reading https://example.org'),
  ])
    expect(map(plain)).toBe(plain)
})
