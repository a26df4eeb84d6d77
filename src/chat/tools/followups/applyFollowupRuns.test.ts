import { describe, expect, test } from 'vitest'
import type { ChatMessage, FollowupItem, FollowupRun } from '../../engine/records.ts'
import { applyFollowupRuns } from './applyFollowupRuns.ts'

const message = (
  role: 'user' | 'assistant',
  content: string,
  facts: Partial<ChatMessage> = {},
) => ({
  id: `${role}:${content}`,
  storedId: 1,
  created_at: '',
  clientRequestId: 'r',
  role,
  content,
  ...facts,
})

const item = (id: number, status: string, received_at_ms: number | null = null): FollowupItem => ({
  id,
  status,
  received_at_ms,
  client_id: `c${id}`,
  text: `Detail ${id}`,
  revision: 1,
  created_at: '',
})

const run = (status: string, ...items: FollowupItem[]): FollowupRun => ({
  run_id: 'r',
  thread_id: 7,
  phase: '',
  status,
  items,
})

const question = message('user', 'Which offer?')
const answer = message('assistant', 'Slate.')
const display = { run_id: 'r', item_ids: ['1'], response: 'Grey slate.' }

test('progress steps are split where additions were received', () => {
  const steps = [5, 15, 25].map((ts) => ({ ts, status: `at ${ts}` }))
  const worked = { ...answer, activityLog: steps, thinkStartedAt: 1 }
  const additions = run(
    'running',
    item(2, 'pending', 20),
    item(1, 'deferred', 10),
    item(3, 'removed'),
  )
  const shown = applyFollowupRuns([question, worked], [additions])
  expect(
    shown.map(({ id, thinkStartedAt, workEndedAt, activityLog }) => [
      id,
      activityLog?.map(({ ts }) => ts),
      thinkStartedAt,
      workEndedAt,
    ]),
  ).toEqual([
    ['user:Which offer?', undefined, undefined, undefined],
    ['followup-ack-r-1', [5], 1, 10],
    ['followup-r-1', undefined, undefined, undefined],
    ['followup-ack-r-2', [15], 10, 20],
    ['followup-r-2', undefined, undefined, undefined],
    ['assistant:Slate.', [25], 20, undefined],
  ])
  expect(shown[2]?.followupEntry).toMatchObject({
    item: { id: 1 },
    originalRequest: 'Which offer?',
  })
})

describe('the answer to a request with additions', () => {
  const cases: [string, FollowupRun, Partial<ChatMessage>, string | RegExp][] = [
    [
      'while an addition is being checked',
      run('running', item(1, 'considering')),
      {},
      /^I've received/,
    ],
    [
      'while the rewritten answer is loading',
      run('done', item(1, 'applied')),
      {},
      /^Your.*Loading/,
    ],
    [
      'if the rewritten answer couldn’t be loaded',
      run('done', item(1, 'applied')),
      { followupDisplay: null },
      /could not load the revised/,
    ],
    [
      'after it was rewritten',
      run('done', item(1, 'pending')),
      { followupDisplay: display },
      'Grey slate.',
    ],
    [
      'after it was rewritten for only some of the additions',
      run('done', item(1, 'applied'), item(2, 'deferred')),
      { followupDisplay: display },
      /^Grey slate\.\n\nYour added details were saved but were not included\./,
    ],
    [
      'after “Stop”',
      run('stopped', item(1, 'held')),
      {},
      /^Slate\.\n\nThe additions marked “Saved/,
    ],
    ['if all additions were removed', run('done', item(1, 'removed')), {}, 'Slate.'],
  ]
  test.each(cases)('has the right text %s', (_when, additions, facts, text) => {
    const messages = [question, { ...answer, ...facts }]
    const content = applyFollowupRuns(messages, [additions]).at(-1)?.content
    if (typeof text === 'string') expect(content).toBe(text)
    else expect(content).toMatch(text)
  })

  test('has a placeholder while it’s pending', () => {
    const shown = applyFollowupRuns([question], [run('running', item(1, 'applied'))])
    expect(shown.at(-1)).toMatchObject({ id: 'followup-answer-r', isStreaming: true })
  })

  test('is the rewritten one, or the last one if none was rewritten', () => {
    const other = message('assistant', 'Tiles.')
    const names = (messages: ChatMessage[]) =>
      applyFollowupRuns(messages, [run('done', item(1, 'applied'))]).map(({ id }) => id)
    const revised = { ...answer, followupDisplay: display }
    expect(names([question, revised, other]).at(-1)).toBe(other.id)
    expect(names([question, revised, other]).at(-2)).toBe(answer.id)
    expect(names([question, answer, other])[1]).toBe(answer.id)
  })
})
