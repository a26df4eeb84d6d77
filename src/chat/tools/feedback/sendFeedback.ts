import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import type { ActionContext } from '../../messages/actions/action.ts'
import { getRequestedAndServedModels } from '../../messages/models.ts'

export type Rating = 'up' | 'down'

const request = createHttpClient({
  errorMessageSources: [],
  ...getDefaultErrorMessageOptions('Your feedback could not be saved. Please try again.'),
  logPrefix: 'Feedback submission failed:',
})
const idempotentRequest = createIdempotentClient(request)

/** Rates an answer, with everything that the service needs to understand the rating. */
export async function sendFeedback(
  { message, chat, question }: ActionContext,
  rating: Rating,
  explanation = '',
): Promise<void> {
  const { threadId } = chat.getState()
  const { storedId, toolMeta, content } = message
  if (!threadId || !storedId)
    throw new Error('This conversation is still being saved. Please try again in a moment.')
  await idempotentRequest.update('/api/feedback', {
    changedItem: storedId,
    json: {
      thread_id: threadId,
      message_id: String(storedId),
      rating,
      feedback_text: explanation.trim() || null,
      model: getRequestedAndServedModels(message, chat.model.getSelected()).served,
      user_message: question(),
      assistant_message: content,
      metadata: toolMeta
        ? {
            web_search_used: toolMeta.web_search_used,
            sources_count: toolMeta.sources?.length ?? 0,
          }
        : null,
    },
  })
  chat.updateMessageFeedback(message.id, rating)
}
