/*
 * Watches the chat for an answer that goes from streaming to complete and then opens its longest
 * code block. The listener keeps the ID of the streaming answer and whether the split view was
 * closed meanwhile, and both decide whether the text is searched at all. The code must also be
 * long enough, the window wide enough, and the split view empty or showing text from this answer.
 */
import type { ChatStore } from '../../../engine/contract.ts'
import { findFencedCode, getLanguage, type FencedCode } from '../text/fences.ts'
import { detectCodeLanguage } from './detectCodeLanguage.ts'
import {
  countLines,
  hasRoomForSplitView,
  MIN_LONG_CODE_LINES,
  createSplitViewContent,
} from './splitViewContent.ts'

type Chat = Pick<ChatStore, 'getState' | 'subscribe' | 'openSplitView'>

/** Displays the longest code of an answer in the split view as soon as the answer is complete. */
export function openCodeWhenAnswerFinishes(chat: Chat): () => void {
  let answerId: string | undefined
  let wasOpen = false
  let wasClosed = false
  return chat.subscribe(() => {
    const { messages, splitView } = chat.getState()
    // Remember that the user has closed the split view while the answer was streaming, so that it
    // doesn't open again.
    if (wasOpen && !splitView) wasClosed = true
    // Has to follow the check above, which needs the previous value.
    wasOpen = splitView !== null
    const answer = messages.findLast(({ role }) => role === 'assistant')
    if (answer?.isStreaming) {
      if (answer.id !== answerId) wasClosed = false
      answerId = answer.id
    } else if (answerId) {
      const isFinished = answer?.id === answerId
      // Cleared before opening, because `openSplitView` can change the state and so call this
      // listener again.
      answerId = undefined
      if (isFinished && !wasClosed) openLongestCodeInSplitView(chat, answer.content)
    }
  })
}

function openLongestCodeInSplitView(chat: Chat, answer: string): void {
  const block = findLongestCodeBlock(answer)
  const { splitView } = chat.getState()
  const hasOtherContent = splitView && !answer.includes(splitView.content.trim())
  if (!block || hasOtherContent || !hasRoomForSplitView()) return
  const { code, info } = block
  const language = getLanguage(info) || detectCodeLanguage(code)
  chat.openSplitView(createSplitViewContent(code.trim(), language, language))
}

function findLongestCodeBlock(answer: string): FencedCode | null {
  let longest = null
  // Starting at 14 lets a block of 15 lines pass. Of blocks with 15, 20 and 20 lines, the first
  // with 20 is returned, since an equal count doesn't replace it.
  let maxLines = MIN_LONG_CODE_LINES - 1
  for (let block = findFencedCode(answer); block; block = findFencedCode(answer, block.end)) {
    const lines = countLines(block.code)
    if (lines <= maxLines) continue
    maxLines = lines
    longest = block
  }
  return longest
}
