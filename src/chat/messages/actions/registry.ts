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
 * All actions for messages, in the order of display. To add one, use `retry` as a template, or a
 * `MessageControl` for a button with its own state.
 */
export const MESSAGE_ACTIONS = {
  /** Actions that are displayed next to the sources of an answer. */
  answerSources: [prepareSecondOpinion],
  answer: [{ Control: ResponseFeedback }, 'line', ...TEXT_ACTIONS],
  /** Actions for an answer that the service hasn't stored. */
  unsavedAnswer: TEXT_ACTIONS,
  question: [copyQuestion, retryQuestion],
} satisfies Record<string, ActionRow>
