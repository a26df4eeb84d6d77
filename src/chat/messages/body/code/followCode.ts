import type { ChatStore } from '../../../engine/contract.ts'
import type { SplitViewContent } from '../../../engine/records.ts'
import type { Segment } from '../text/segments.ts'
import {
  countLines,
  growingSplitViewContent,
  hasRoomForSplitView,
  splitViewContent,
} from './splitViewContent.ts'

/** From so many lines on, code that is being written shows beside the conversation. */
const ENOUGH_LINES = 10
const PAUSE_MS = 80

type CodeSegment = Extract<Segment, { type: 'code' }>

/** Shows a long block of code beside the conversation while it is being written. */
export function createCodeFollower(chat: Pick<ChatStore, 'getState' | 'openSplitView'>) {
  let growing: CodeSegment | null = null
  /** The code that grows is on show, or was when the user turned away from it. */
  let isFollowed = false
  /** What the view got from here last. */
  let shown: SplitViewContent | null = null
  let shownAt = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  const show = (content: SplitViewContent) => {
    chat.openSplitView(content)
    shown = chat.getState().splitView
    shownAt = Date.now()
  }
  const showGrown = () => {
    isFollowed = true
    if (growing) show(growingSplitViewContent(growing.content, growing.language))
  }
  /** Whoever closed the view, or opened something else in it, wants no more of this answer's code. */
  const isWelcome = () => (shown ? chat.getState().splitView === shown : hasRoomForSplitView())
  const finish = ({ content, language }: CodeSegment) => {
    clearTimeout(timer)
    timer = undefined
    if (isFollowed && isWelcome()) show(splitViewContent(content, language, language))
    growing = null
    isFollowed = false
  }

  return {
    /** Takes the answer as it is now. */
    follow(segments: readonly Segment[]) {
      const last = segments.findLast((segment) => segment.type === 'code')
      if (!last) return
      if (last.isComplete) return growing && finish(last)
      growing = last
      if (isFollowed || countLines(last.content) >= ENOUGH_LINES)
        timer ??= setTimeout(
          () => {
            timer = undefined
            if (isWelcome()) showGrown()
          },
          Math.max(0, PAUSE_MS - (Date.now() - shownAt)),
        )
    },
    /** The answer is out of view, but goes on. */
    pause() {
      clearTimeout(timer)
      timer = undefined
    },
    /** The answer is complete, or it was stopped. */
    stop() {
      if (growing) finish(growing)
    },
    /** Opens what the user presses. */
    open: chat.openSplitView,
    /** The user presses the code that is being written. */
    openGrowing: showGrown,
  }
}

export type CodeFollower = ReturnType<typeof createCodeFollower>
