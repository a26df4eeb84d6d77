import { ResponseFeedback } from '../../tools/feedback/ResponseFeedback.tsx'
import { prepareSecondOpinion } from '../../tools/second-opinion/action.tsx'
import { ReadAloudButton } from '../../voice/ReadAloudButton.tsx'
import type { ActionRow } from './action.ts'
import { addProjectNote, saveToCampaign, shareResponse, shareThread } from './sharing.tsx'
import { copyOptions, copyQuestion, retry, retryQuestion } from './text.tsx'

const TEXT_ACTIONS: ActionRow = [
  { Control: ReadAloudButton },
  copyOptions,
  {
    label: 'Share options',
    icon: 'share',
    actions: [addProjectNote, saveToCampaign, shareResponse, shareThread],
  },
  retry,
]

/**
 * What can be done with a message, in the order in which it stands there. A feature adds its action
 * here: `retry` is one to copy from, and a `MessageControl` draws a button of its own.
 */
export const MESSAGE_ACTIONS = {
  /** Beside the sources of an answer. */
  answerSources: [prepareSecondOpinion],
  answer: [{ Control: ResponseFeedback }, 'line', ...TEXT_ACTIONS],
  /** Of an answer that the service hasn't got. */
  unsavedAnswer: TEXT_ACTIONS,
  question: [copyQuestion, retryQuestion],
} satisfies Record<string, ActionRow>
