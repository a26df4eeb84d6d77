import type { ChatStore } from '../../../engine/contract.ts'
import type { SplitViewContent } from '../../../engine/records.ts'
import type { Segment } from '../text/segments.ts'
import {
  countLines,
  createStreamingSplitViewContent,
  hasRoomForSplitView,
  createSplitViewContent,
} from './splitViewContent.ts'

/** Minimum number of lines at which code opens in the split view while it's being generated. */
const MIN_SPLIT_VIEW_LINES = 10
const UPDATE_INTERVAL_MS = 80

type CodeSegment = Extract<Segment, { type: 'code' }>

/** Displays a long code block in the split view while it's being generated. */
export function createSplitViewCodeUpdater(chat: Pick<ChatStore, 'getState' | 'openSplitView'>) {
  let streamingCode: CodeSegment | null = null
  /** Whether the current code is displayed in the split view, or was until the user closed it. */
  let isFollowed = false
  /** The last content that this function has displayed in the split view. */
  let shown: SplitViewContent | null = null
  let shownAt = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  const showInSplitView = (content: SplitViewContent) => {
    chat.openSplitView(content)
    shown = chat.getState().splitView
    shownAt = Date.now()
  }
  const showStreamingCode = () => {
    isFollowed = true
    if (streamingCode)
      showInSplitView(
        createStreamingSplitViewContent(streamingCode.content, streamingCode.language),
      )
  }
  /**
   * Returns whether code can be displayed in the split view. At first, this depends on the
   * available room. Later, it's false if the user has closed the split view or opened something
   * else in it.
   */
  const canShowCodeInSplitView = () =>
    shown ? chat.getState().splitView === shown : hasRoomForSplitView()
  const showFinishedCode = ({ content, language }: CodeSegment) => {
    clearTimeout(timer)
    timer = undefined
    if (isFollowed && canShowCodeInSplitView())
      showInSplitView(createSplitViewContent(content, language, language))
    streamingCode = null
    isFollowed = false
  }

  return {
    /** Called with all segments of the answer each time new text has arrived. */
    follow(segments: readonly Segment[]) {
      const last = segments.findLast((segment) => segment.type === 'code')
      if (!last) return
      if (last.isComplete) return streamingCode && showFinishedCode(last)
      streamingCode = last
      if (isFollowed || countLines(last.content) >= MIN_SPLIT_VIEW_LINES)
        timer ??= setTimeout(
          () => {
            timer = undefined
            if (canShowCodeInSplitView()) showStreamingCode()
          },
          Math.max(0, UPDATE_INTERVAL_MS - (Date.now() - shownAt)),
        )
    },
    /** Called when the answer is scrolled out of view while it's still streaming. */
    pause() {
      clearTimeout(timer)
      timer = undefined
    },
    /** Called when the answer is complete or was stopped. */
    stop() {
      if (streamingCode) showFinishedCode(streamingCode)
    },
    /** Opens code that the user has clicked. */
    open: chat.openSplitView,
    /** Called when the user clicks the code that is being generated. */
    openStreamingCode: showStreamingCode,
  }
}

export type CodeFollower = ReturnType<typeof createSplitViewCodeUpdater>
