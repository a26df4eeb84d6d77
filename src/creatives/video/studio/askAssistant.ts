import { getVideoDiscussionPrompt, getVideoBriefPrompt, type PromptMode } from '../prompts.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import { saveBriefIfChanged } from './saveVideoBrief.ts'

/**
 * Inserts a prompt about the video brief into the message field of the conversation. Saves the
 * brief first if it has unsaved changes.
 */
export async function askVideoAssistant(studio: VideoStudioCore, mode: PromptMode): Promise<void> {
  if (!studio.brief.store.getState().draft) return
  const saved = await studio.runExclusive(() => saveBriefIfChanged(studio))
  if (saved) studio.getEnvironment().ask(getVideoBriefPrompt(mode, saved))
}

/**
 * Inserts a prompt about the video brief into the message field of the conversation, without saving
 * the brief.
 */
export function discussVideoDraft(studio: VideoStudioCore): void {
  const { draft, saved, dirty } = studio.brief.store.getState()
  if (!draft) return
  const text = getVideoDiscussionPrompt(draft, dirty ? null : saved)
  if (text === null)
    studio.showNotice(
      'Save this larger draft first so Quorvin can read the complete brief.',
      'warning',
    )
  else studio.getEnvironment().ask(text)
}
