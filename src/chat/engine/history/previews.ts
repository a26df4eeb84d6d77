import type { ChatMessage } from '../records.ts'

/** Frees the pictures that only messages of the old list show; they live in memory until then. */
export function releasePreviews(before: readonly ChatMessage[], now: readonly ChatMessage[]): void {
  const shown = new Set(previewsOf(now))
  for (const preview of previewsOf(before)) if (!shown.has(preview)) URL.revokeObjectURL(preview)
}

const previewsOf = (messages: readonly ChatMessage[]): string[] =>
  messages.flatMap(({ attachments = [] }) =>
    attachments.flatMap(({ previewUrl }) => (previewUrl?.startsWith('blob:') ? [previewUrl] : [])),
  )
