import type { ChatMessage } from '../records.ts'

/**
 * Releases the object URLs of image previews that are no longer displayed. Until then, they keep
 * the images in memory.
 */
export function revokeUnusedPreviewUrls(
  previous: readonly ChatMessage[],
  current: readonly ChatMessage[],
): void {
  const shown = new Set(getBlobPreviewUrls(current))
  for (const preview of getBlobPreviewUrls(previous))
    if (!shown.has(preview)) URL.revokeObjectURL(preview)
}

const getBlobPreviewUrls = (messages: readonly ChatMessage[]): string[] =>
  messages.flatMap(({ attachments = [] }) =>
    attachments.flatMap(({ previewUrl }) => (previewUrl?.startsWith('blob:') ? [previewUrl] : [])),
  )
