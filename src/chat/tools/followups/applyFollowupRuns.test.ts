/*
 * Checks how follow-ups are merged into the displayed messages: their position, the split of the
 * progress steps and the text of the answer. The helpers build messages and runs that share the
 * request ID "r", which is how applyFollowupRuns matches them. Each test passes these in and
 * inspects the returned list, where the answer comes after the follow-ups.
 */
import { describe, expect, test } from 'vitest'
import type { ChatMessage, FollowupItem, FollowupRun } from '../../engine/records.ts'
import { applyFollowupRuns } from './applyFollowupRuns.ts'

/**
 * The ID is built from role and content, so expectations can name a message directly. The facts
 * are spread last and override the defaults.
 */
const createMessage = (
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

const createItem = (
  id: number,
  status: string,
  received_at_ms: number | null = null,
): FollowupItem => ({
  id,
  status,
  received_at_ms,
  client_id: `c${id}`,
  text: `Detail ${id}`,
  revision: 1,
  created_at: '',
})

const createRun = (status: string, ...items: FollowupItem[]): FollowupRun => ({
  run_id: 'r',
  thread_id: 7,
  phase: '',
  status,
  items,
})

const question = createMessage('user', 'Which offer?')
const answer = createMessage('assistant', 'Slate.')
/**
 * The item ID is a string here but a number in createItem. Both are compared as strings, so
 * follow-up 1 counts as included.
 */
const display = { run_id: 'r', item_ids: ['1'], response: 'Grey slate.' }

test('the progress steps of an answer are split at the times when follow-ups were received', () => {
  const steps = [5, 15, 25].map((ts) => ({ ts, status: `at ${ts}` }))
  const worked = { ...answer, activityLog: steps, thinkStartedAt: 1 }
  // Follow-up 2 is listed before 1, but the expected rows are in order of receipt. The removed one
  // must leave no rows.
  const followupRun = createRun(
    'running',
    createItem(2, 'pending', 20),
    createItem(1, 'deferred', 10),
    createItem(3, 'removed'),
  )
  const shown = applyFollowupRuns([question, worked], [followupRun])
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
  // Each case has a name, a run, facts to merge into the answer, and the expected text. A missing
  // followupDisplay means that the rewritten answer is still loading, whereas null means that
  // loading failed.
  const cases: [string, FollowupRun, Partial<ChatMessage>, string | RegExp][] = [
    [
      'while a follow-up is being checked',
      createRun('running', createItem(1, 'considering')),
      {},
      /^I've received/,
    ],
    [
      'while the rewritten answer is loading',
      createRun('done', createItem(1, 'applied')),
      {},
      /^Your.*Loading/,
    ],
    [
      'if the rewritten answer couldn’t be loaded',
      createRun('done', createItem(1, 'applied')),
      { followupDisplay: null },
      /could not load the revised/,
    ],
    [
      'after it was rewritten',
      createRun('done', createItem(1, 'pending')),
      { followupDisplay: display },
      'Grey slate.',
    ],
    [
      'after it was rewritten to include only some of the follow-ups',
      createRun('done', createItem(1, 'applied'), createItem(2, 'deferred')),
      { followupDisplay: display },
      /^Grey slate\.\n\nYour added details were saved but were not included\./,
    ],
    [
      'after “Stop”',
      createRun('stopped', createItem(1, 'held')),
      {},
      /^Slate\.\n\nThe additions marked “Saved/,
    ],
    ['if all follow-ups were removed', createRun('done', createItem(1, 'removed')), {}, 'Slate.'],
  ]
  test.each(cases)(
    'the answer to a request with follow-ups has the right text %s',
    (_when, additions, facts, text) => {
      const messages = [question, { ...answer, ...facts }]
      const content = applyFollowupRuns(messages, [additions]).at(-1)?.content
      if (typeof text === 'string') expect(content).toBe(text)
      else expect(content).toMatch(text)
    },
  )

  test('the answer to a request with follow-ups has a placeholder while it’s pending', () => {
    // There is no assistant message here, so the placeholder is created from the user's message,
    // and it streams because the run is running.
    const shown = applyFollowupRuns([question], [createRun('running', createItem(1, 'applied'))])
    expect(shown.at(-1)).toMatchObject({ id: 'followup-answer-r', isStreaming: true })
  })

  test('follow-ups are displayed above the answer that was rewritten to include them, or above the last answer if none was rewritten', () => {
    const other = createMessage('assistant', 'Tiles.')
    const getIds = (messages: ChatMessage[]) =>
      applyFollowupRuns(messages, [createRun('done', createItem(1, 'applied'))]).map(({ id }) => id)
    const revised = { ...answer, followupDisplay: display }
    expect(getIds([question, revised, other]).at(-1)).toBe(other.id)
    expect(getIds([question, revised, other]).at(-2)).toBe(answer.id)
    // Neither answer was rewritten, so the first one stays directly below the question and the
    // follow-ups go above "Tiles."
    expect(getIds([question, answer, other])[1]).toBe(answer.id)
  })
})
