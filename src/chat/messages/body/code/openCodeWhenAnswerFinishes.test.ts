/*
 * Plays answers to `openCodeWhenAnswerFinishes` and checks which code ends up in the split view.
 * `startTestChat` holds the state and calls the listener after each change, including the change
 * that the listener causes by opening the split view. A test runs `begin`, then `show` if the
 * split view matters, then `finish`, and reads the result with `title`.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { ChatState } from '../../../engine/contract.ts'
import type { ChatMessage, SplitViewContent } from '../../../engine/records.ts'
import { openCodeWhenAnswerFinishes } from './openCodeWhenAnswerFinishes.ts'

const createCodeBlock = (lines: number, language = 'js') =>
  `\`\`\`${language}\n${'a\n'.repeat(lines - 1)}b\n\`\`\`\n`

function startTestChat(width = 1024) {
  vi.stubGlobal('window', { innerWidth: width })
  let state = { messages: [], splitView: null } as unknown as ChatState
  let changed = () => {}
  const change = (facts: Partial<ChatState>) => {
    // The state is replaced before the listener runs, because the listener reads it through
    // `getState`.
    state = { ...state, ...facts }
    changed()
  }
  openCodeWhenAnswerFinishes({
    getState: () => state,
    subscribe(listener) {
      changed = listener
      return () => {}
    },
    openSplitView: (splitView) => change({ splitView }),
  })
  // The ID is the same each time, so `finish` completes the very answer that `begin` started.
  const setAnswer = (facts: Partial<ChatMessage>) =>
    change({ messages: [{ id: 'a', role: 'assistant', content: '', ...facts } as ChatMessage] })
  return {
    begin: () => setAnswer({ isStreaming: true }),
    finish: (content: string) => setAnswer({ isStreaming: false, content }),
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

// In the first case, two blocks have 20 lines, and the earlier one is expected. The web page still
// has 15 lines, since only its last line is exchanged, and its title comes from being previewable.
test.each([
  [
    'the longest code',
    createCodeBlock(15, 'css') + createCodeBlock(20, 'sql') + createCodeBlock(20),
    1024,
    'sql',
  ],
  ['a web page', createCodeBlock(15).replace('b\n', '<html>\n'), 1024, 'Preview'],
  ['no code of fewer than 15 lines', createCodeBlock(14), 1024, undefined],
  ['nothing on a phone', createCodeBlock(20), 500, undefined],
])('a finished answer opens %s in the split view', (_name, text, width, title) => {
  const chat = startTestChat(width)
  chat.begin()
  chat.finish(text)
  expect(chat.title()).toBe(title)
})

test('an answer from the history doesn’t open the split view', () => {
  const chat = startTestChat()
  // Without `begin`, the answer was never seen streaming, so its code is left in the message.
  chat.finish(createCodeBlock(20))
  expect(chat.title()).toBeUndefined()
})

test('a finished answer doesn’t reopen a closed split view or replace other content in it', () => {
  const closed = startTestChat()
  closed.begin()
  closed.show(GROWING)
  closed.show(null)
  closed.finish(createCodeBlock(20))
  expect(closed.title()).toBeUndefined()

  const busy = startTestChat()
  busy.begin()
  // The word `another` doesn't occur in the answer, so the split view counts as showing something
  // else.
  busy.show({ ...GROWING, content: 'another', title: 'Another' })
  busy.finish(createCodeBlock(20))
  expect(busy.title()).toBe('Another')
})
