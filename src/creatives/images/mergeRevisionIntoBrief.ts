import { readImageBrief, type ImageBrief, type ImageRevision } from './images.ts'

/**
 * Returns the brief for changing an existing picture: the brief from which it was generated
 * (`revision`), with all fields that the user has edited while it was loading. Those are the fields
 * in which `currentBrief` differs from `briefBeforeLoading`.
 */
export function mergeRevisionIntoBrief(
  revision: Pick<ImageRevision, 'brief' | 'model' | 'output'>,
  briefBeforeLoading: ImageBrief,
  currentBrief: ImageBrief,
): ImageBrief {
  const revisionBrief = readImageBrief({
    ...revision.brief,
    model: revision.model.id,
    aspect: revision.output.aspect,
    // `briefBeforeLoading` already has the picture itself as its reference. The files from which it
    // was generated are no longer needed.
    references: briefBeforeLoading.references,
  })
  const editedFields = Object.entries(currentBrief).filter(
    ([field, value]) => value !== briefBeforeLoading[field as keyof ImageBrief],
  )
  return { ...revisionBrief, ...Object.fromEntries(editedFields) }
}
