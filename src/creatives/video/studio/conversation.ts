import type { CreativeChatEvent } from '../../../kit/panels/index.ts'
import { replaceErrorMessage, RequestError } from '../../../lib/http.ts'
import { toObjectOrEmpty, parseNumericId, toTextOrEmpty } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import type { Question, SavedVideo } from './videoState.ts'
import { saveBriefIfChanged } from './saveVideoBrief.ts'

/**
 * Returns the ID of the conversation that belongs to the video brief and contains its plans and
 * results. Call this within `runExclusive`.
 */
export async function prepareConversation(
  studio: VideoStudioCore,
  savedBrief: SavedVideo,
): Promise<number> {
  const { threadId } = studio.getEnvironment()
  // Older versions of the service can't create a conversation, so use the open one.
  if (!studio.getState().options?.panel_conversation_version) {
    if (threadId) return threadId
    throw new Error('Update the video service to create from the panel without an open chat.')
  }
  const answer = await studio.request(path`videos/${savedBrief.id}/conversation`, {
    expected_revision: savedBrief.revision,
    thread_id: threadId,
  })
  const thread = parseNumericId(toObjectOrEmpty(answer)['thread_id'])
  if (!thread) throw new Error('The video conversation could not be prepared. Please try again.')
  return thread
}

/**
 * Loads the latest revision of the video brief, because the assistant may have changed it. Call
 * this within `runExclusive`.
 */
export async function loadLatestBriefRevision(
  studio: VideoStudioCore,
  savedBrief: SavedVideo,
): Promise<SavedVideo> {
  try {
    await studio.brief.refresh()
  } catch (failure) {
    if (failure instanceof RequestError) throw failure
    throw replaceErrorMessage(
      failure,
      'The saved brief could not be verified. Reopen it before generating a video.',
    )
  }
  const latest = studio.brief.store.getState().saved
  if (!latest || latest.id !== savedBrief.id || latest.revision === savedBrief.revision)
    return savedBrief
  studio.showNotice(`Loaded saved revision ${latest.revision}. Preparing the video now.`)
  return latest
}

/**
 * Saves the video brief and returns it with the ID of its conversation. Both are required for
 * requests about recordings. Call this within `runExclusive`.
 */
export async function saveBriefAndGetConversationId(
  studio: VideoStudioCore,
): Promise<{ saved: SavedVideo; threadId: number }> {
  const saved = await saveBriefIfChanged(studio)
  return { saved, threadId: await prepareConversation(studio, saved) }
}

/**
 * If a response of the video service contains a message for the chat, shows this message in its
 * conversation.
 */
export function deliverResponseToChat(studio: VideoStudioCore, response: unknown): void {
  const event = toObjectOrEmpty(response)
  if (parseNumericId(event['message_id']))
    studio.getEnvironment().deliver(event as unknown as CreativeChatEvent)
}

/**
 * Returns the question that the user has to answer before the video can be planned, or null if
 * there is none.
 */
export function getAssistantQuestion(conversation: unknown): Question | null {
  const { thread_id, response } = toObjectOrEmpty(conversation)
  const threadId = parseNumericId(thread_id)
  const text = toTextOrEmpty(response)
  return threadId && text ? { threadId, text } : null
}
