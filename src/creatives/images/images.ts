import {
  toObjectOrEmpty,
  id,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { creativesApi } from '../api.ts'

export const IMAGE_TYPES = [
  'Photo',
  'Illustration',
  'Product image',
  'Social graphic',
  'Background',
  'Icon',
  'Other',
] as const

export const ASPECTS = [
  { value: '1:1', label: 'Square · 1:1' },
  { value: '16:9', label: 'Landscape · 16:9' },
  { value: '9:16', label: 'Vertical · 9:16' },
  { value: '4:5', label: 'Portrait · 4:5' },
] as const

export const ROLES = ['Subject', 'Style', 'Composition', 'Logo', 'Previous revision'] as const

const readReference = object({ id, name: text, role: oneOf(...ROLES) })

/** A picture that the AI uses as a reference when it generates another one. */
export type ImageReference = Read<typeof readReference>

/** File types that can be used as references. */
export const REFERENCE_TYPES = ['image/png', 'image/jpeg', 'image/webp']
export const MAX_REFERENCES = 16
export const MAX_PROMPT_LENGTH = 6000

const readAspect = oneOf('1:1', '16:9', '9:16', '4:5')

const readBriefFields = object({
  title: text,
  prompt: text,
  image_type: oneOf(...IMAGE_TYPES),
  aspect: readAspect,
  /** The AI model for the picture. If this is empty or "auto", the service chooses one. */
  model: text,
  /**
   * Key of one of the model's `outputs`. If this is empty, the default output for a draft or a
   * final picture is used.
   */
  output: text,
  background: oneOf('auto', 'opaque', 'transparent'),
  brand_id: optional(id),
  references: list(readReference),
})

/** Describes the picture to generate. */
export type ImageBrief = Read<typeof readBriefFields>

export function readImageBrief(value: unknown): ImageBrief {
  const brief = readBriefFields(value)
  return { ...brief, title: brief.title || 'Untitled image', model: brief.model || 'auto' }
}

export const newImageBrief = (): ImageBrief => readImageBrief({})

export type ImageStage = 'draft' | 'final'

const readModel = object({
  id: textId,
  name: text,
  /** Maximum number of reference pictures that the model supports. */
  references: number,
  outputs: list(
    object({ key: textId, label: text, stage: oneOf('draft', 'final'), aspect: readAspect }),
  ),
})

export type ImageModel = Read<typeof readModel>

const readRevision = object({
  id: textId,
  session_id: text,
  file_id: optional(id),
  title: text,
  status: text,
  created_at: text,
  brief: (value: unknown) => toObjectOrEmpty(value),
  model: object({ id: text }),
  output: object({ stage: text, aspect: text, size: text }),
})

export type ImageRevision = Read<typeof readRevision>

export async function loadImageModels(signal?: AbortSignal): Promise<ImageModel[]> {
  const { models } = await creativesApi('images/options', null, {
    ...(signal && { signal }),
    read: object({ models: list(readModel) }),
  })
  return models
}

export async function loadImageRevisions(
  sessionOrFileId: { session_id: string } | { file_id: number },
  signal?: AbortSignal,
): Promise<ImageRevision[]> {
  const searchParams = new URLSearchParams(
    'session_id' in sessionOrFileId
      ? { session_id: sessionOrFileId.session_id }
      : { file_id: String(sessionOrFileId.file_id) },
  )
  const { items } = await creativesApi(`images/history?${searchParams}`, null, {
    ...(signal && { signal }),
    read: object({ items: list(readRevision) }),
  })
  return items
}

interface Assistance {
  mode: 'rewrite' | 'choose'
  stage?: ImageStage
  selected_model: string
}

const readAssistance = object({ prompt: text, model: text, reason: text })

/**
 * Asks the service to improve the description of a picture, or to choose the most suitable model
 * for it.
 */
export const requestPromptAssistance = (
  { prompt, image_type, references, background, aspect }: ImageBrief,
  { mode, stage, selected_model }: Assistance,
) =>
  creativesApi(
    'images/assist',
    {
      prompt,
      image_type,
      references,
      background,
      mode,
      ...(mode === 'choose' && { aspect }),
      ...(stage && { stage }),
      selected_model,
    },
    { takesLong: true, read: readAssistance },
  )
