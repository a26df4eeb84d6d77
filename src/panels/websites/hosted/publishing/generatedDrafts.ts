import { anyId, flag, id, optional, object, text, type Read } from '../../../../lib/read.ts'

/** Kinds of content that the assistant can generate. */
export const GENERATED_KINDS = [
  { value: 'page', label: 'Page' },
  { value: 'blog', label: 'Blog article' },
  { value: 'event', label: 'Event' },
  { value: 'media', label: 'Image' },
] as const
export type GeneratedKind = (typeof GENERATED_KINDS)[number]['value']

/** Returns a label for use within a line of details. Only some kinds need one: "page" is fine. */
export const getGeneratedContentTypeLabel = (kind: string): string =>
  kind === 'blog' ? 'Blog article' : kind === 'media' ? 'Image' : kind

const toStringOrEmpty = (value: unknown) => (typeof value === 'string' ? value : '')

/** A generated draft, which may still be in progress. */
export type GeneratedDraft = Read<typeof readGeneratedDraft>
export const readGeneratedDraft = object({
  job_id: optional(anyId),
  kind: text,
  state: text,
  error: text,
  result: object({
    title: text,
    content_html: toStringOrEmpty,
    description_html: toStringOrEmpty,
    image: optional(object({ base64: toStringOrEmpty, mime: text })),
    image_alt: text,
    _draft_import: object({ verified: flag, record: optional(object({ id })) }),
  }),
})

export const isDraftBeingGenerated = (state: string): boolean =>
  state === 'queued' || state === 'running'

export const NEW_DRAFT = {
  prompt: '',
  sources: '',
  timezone: 'UTC',
  include_image: true,
}
type DraftRequest = typeof NEW_DRAFT & { kind: GeneratedKind }

export const getDraftRequestBody = ({ sources, ...request }: DraftRequest) => ({
  ...request,
  source_urls: splitIntoNonEmptyParts(sources),
  include_image: request.kind === 'media' || request.include_image,
  output_mode: 'draft',
})

/** Splits a text into lines, or at another separator, and leaves out empty parts. */
export const splitIntoNonEmptyParts = (
  text: string,
  separator: string | RegExp = /\r?\n/,
): string[] =>
  text
    .split(separator)
    .map((line) => line.trim())
    .filter(Boolean)
