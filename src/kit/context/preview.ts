import { getByteLength } from '../../lib/text.ts'

/**
 * HTML page from an assistant's answer that is running in the interactive preview. It is sent with
 * the user's next message.
 */
export interface InteractivePreview {
  html: string
  width: number
  height: number
}

/**
 * Size limit for a design or preview that is sent with a message. The rest of the panel context has
 * its own, smaller limit.
 */
export const MAX_VISUAL_BYTES = 524_288

export function createInteractivePreviewStore() {
  let held: ({ thread_id: number } & InteractivePreview) | null = null
  return {
    /**
     * Stores the preview of a conversation, which replaces the preview of any other conversation.
     * If `preview` is null or too large, nothing is stored anymore.
     */
    set(threadId: number | null, preview: InteractivePreview | null) {
      if (!Number.isInteger(threadId) || threadId === null || threadId < 1) return
      held =
        preview && getByteLength(preview.html) <= MAX_VISUAL_BYTES
          ? {
              thread_id: threadId,
              html: preview.html,
              width: roundAndClamp(preview.width, 240, 1920),
              height: roundAndClamp(preview.height, 240, 1600),
            }
          : null
    },
    getPreviewJson(threadId: number | null): string | null {
      if (!held || held.thread_id !== threadId) return null
      return JSON.stringify({ schema: 'qv_visual_preview_v1', ...held })
    },
  }
}

export type PreviewHolder = ReturnType<typeof createInteractivePreviewStore>

const roundAndClamp = (value: number, minimum: number, maximum: number) =>
  Math.min(maximum, Math.max(minimum, Math.round(value)))
