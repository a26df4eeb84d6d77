/*
 * Plays answers to `showFinishedCode` in a small chat held in memory and checks the title of what
 * the split view then contains. `start` keeps the state and the one listener, and each change goes
 * through `change`, whether it comes from the test or from `openSplitView`. The order is `begin`,
 * an optional `show`, then `finish`.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { ChatState } from '../../../engine/contract.ts'
import type { ChatMessage, SplitViewContent } from '../../../engine/records.ts'
import { showFinishedCode } from './showFinishedCode.ts'

/**
 * `code(3)` puts the lines `a`, `a` and `b` between the fences, so the argument is the number of
 * lines of code.
 */
const code = (lines: number, language = 'js') =>
  `\`\`\`${language}\n${'a\n'.repeat(lines - 1)}b\n\`\`\`\n`

function start(width = 1024) {
  vi.stubGlobal('window', { innerWidth: width })
  let state = { messages: [], splitView: null } as unknown as ChatState
  let changed = () => {}
  const change = (facts: Partial<ChatState>) => {
    state = { ...state, ...facts }
    // Runs after the new state is in place, so that `getState` already returns it to the listener.
    changed()
  }
  showFinishedCode({
    getState: () => state,
    subscribe(listener) {
      changed = listener
      return () => {}
    },
    openSplitView: (splitView) => change({ splitView }),
  })
  const answer = (facts: Partial<ChatMessage>) =>
    change({ messages: [{ id: 'a', role: 'assistant', content: '', ...facts } as ChatMessage] })
  return {
    begin: () => answer({ isStreaming: true }),
    finish: (content: string) => answer({ isStreaming: false, content }),
    show: (splitView: SplitViewContent | null) => change({ splitView }),
    title: () => state.splitView?.title,
  }
}

const GROWING = {
  type: 'code',
  content: 'a\na',
  language: 'js',
  title: 'js (generating...)',
} as const

afterEach(() => vi.unstubAllGlobals())

// `sql` and the last block tie at 20 lines, and the earlier one is expected. At 14 lines or 500
// pixels, nothing may open.
test.each([
  ['the longest code', code(15, 'css') + code(20, 'sql') + code(20), 1024, 'sql'],
  ['a web page', code(15).replace('b\n', '<html>\n'), 1024, 'Preview'],
  ['no code of fewer than 15 lines', code(14), 1024, undefined],
  ['nothing on a phone', code(20), 500, undefined],
])('a finished answer opens %s in the split view', (_name, text, width, title) => {
  const chat = start(width)
  chat.begin()
  chat.finish(text)
  expect(chat.title()).toBe(title)
})

test('an answer from the history doesn’t open the split view', () => {
  const chat = start()
  chat.finish(code(20))
  expect(chat.title()).toBeUndefined()
})

test('a finished answer doesn’t reopen a closed split view or replace other content in it', () => {
  const closed = start()
  closed.begin()
  closed.show(GROWING)
  // Null plays the user closing the split view while the answer is still streaming.
  closed.show(null)
  closed.finish(code(20))
  expect(closed.title()).toBeUndefined()

  const busy = start()
  busy.begin()
  // Neither this content nor its title comes from the answer, so it has to stay open.
  busy.show({ ...GROWING, content: 'another', title: 'Another' })
  busy.finish(code(20))
  expect(busy.title()).toBe('Another')
})
