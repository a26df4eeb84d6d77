import type { ChatMessage } from '../records.ts'

/** Releases previews that are no longer displayed. Object URLs keep their images in memory. */
export function releasePreviews(
  previous: readonly ChatMessage[],
  current: readonly ChatMessage[],
): void {
  const shown = new Set(getPreviewUrls(current))
  for (const preview of getPreviewUrls(previous))
    if (!shown.has(preview)) URL.revokeObjectURL(preview)
}

const getPreviewUrls = (messages: readonly ChatMessage[]): string[] =>
  messages.flatMap(({ attachments = [] }) =>
    attachments.flatMap(({ previewUrl }) => (previewUrl?.startsWith('blob:') ? [previewUrl] : [])),
  )
