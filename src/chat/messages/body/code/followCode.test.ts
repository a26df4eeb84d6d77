/*
 * Feeds growing answers to the split view updater under fake timers and compares the titles of
 * what it opens. The titles tell how often it updated and whether the code counted as finished.
 * The chat passed to it stores opened content in `view` and returns it from `getState`, so setting
 * `view` to null plays the user closing the split view.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ChatState } from '../../../engine/contract.ts'
import type { SplitViewContent } from '../../../engine/records.ts'
import { splitIntoTextAndCode } from '../text/segments.ts'
import { createSplitViewCodeUpdater } from './followCode.ts'

let view: SplitViewContent | null
let titles: string[]

/**
 * The fence stays open unless `end` closes it, which is how the updater tells growing code from
 * finished code.
 */
const createCodeBlock = (lines: number, end = '') => `\`\`\`js\n${'a\n'.repeat(lines - 1)}b${end}`

function startTestFollower(width = 1024) {
  vi.stubGlobal('window', { innerWidth: width })
  const follower = createSplitViewCodeUpdater({
    getState: () => ({ splitView: view }) as ChatState,
    openSplitView(content) {
      titles.push(content.title)
      // The same object must be kept, because the updater compares by identity to see whether its
      // content is still open.
      view = content
    },
  })
  return { ...follower, see: (text: string) => follower.follow(splitIntoTextAndCode(text)) }
}

beforeEach(() => {
  // The fake clock also drives `Date.now()`, from which the updater computes its delay.
  vi.useFakeTimers()
  view = null
  titles = []
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('long code opens in the split view while it’s generated, and is updated every 80 ms', () => {
  const { see } = startTestFollower()
  see(createCodeBlock(9))
  vi.advanceTimersByTime(200)
  expect(titles).toEqual([])
  for (let lines = 10; lines < 20; lines++) {
    see(createCodeBlock(lines))
    vi.advanceTimersByTime(20)
  }
  see(createCodeBlock(20, '\n```\nDone'))
  vi.advanceTimersByTime(200)
  expect(titles).toEqual([
    'js (generating... 10 lines)',
    'js (generating... 13 lines)',
    'js (generating... 17 lines)',
    'js',
  ])
})

test('if an answer ends within a code block, the split view shows that code as finished', () => {
  const { see, stop } = startTestFollower()
  see(createCodeBlock(12))
  // Nothing has been shown yet, so the first update has a delay of 0 and runs here.
  vi.advanceTimersByTime(0)
  see(createCodeBlock(13))
  stop()
  vi.advanceTimersByTime(200)
  expect(titles).toEqual(['js (generating... 12 lines)', 'js'])
})

test('if the user closes the split view while code is streaming, it stays closed until the user opens the code again', () => {
  const { see, openStreamingCode } = startTestFollower()
  see(createCodeBlock(12))
  vi.advanceTimersByTime(0)
  view = null
  see(createCodeBlock(14))
  vi.advanceTimersByTime(200)
  expect(titles).toHaveLength(1)
  // Shows the latest code immediately, hence the title with 14 lines, and lets later updates
  // through again.
  openStreamingCode()
  see(createCodeBlock(15))
  vi.advanceTimersByTime(200)
  expect(titles.slice(1)).toEqual(['js (generating... 14 lines)', 'js (generating... 15 lines)'])
})

test('on narrow screens, code only opens in the split view after a click', () => {
  const { see, openStreamingCode } = startTestFollower(767)
  see(createCodeBlock(30))
  vi.advanceTimersByTime(200)
  expect(titles).toEqual([])
  // After this click, the updater checks whether its content is still open instead of the window
  // width, so the finished code is shown at 767 pixels too.
  openStreamingCode()
  see(createCodeBlock(31, '\n```\nDone'))
  expect(titles).toEqual(['js (generating... 30 lines)', 'js'])
})
