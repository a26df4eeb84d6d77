import type { ChatMessage } from '../records.ts'

/** Releases previews that are no longer displayed. Object URLs keep their images in memory. */
export function releasePreviews(before: readonly ChatMessage[], now: readonly ChatMessage[]): void {
  const shown = new Set(previewsOf(now))
  for (const preview of previewsOf(before)) if (!shown.has(preview)) URL.revokeObjectURL(preview)
}

const previewsOf = (messages: readonly ChatMessage[]): string[] =>
  messages.flatMap(({ attachments = [] }) =>
    attachments.flatMap(({ previewUrl }) => (previewUrl?.startsWith('blob:') ? [previewUrl] : [])),
  )
