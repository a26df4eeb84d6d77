import type { ImageBrief, ImageModel, ImageReference, ImageStage } from './images.ts'

/**
 * Returns the reference pictures to send with a request for a picture. For a final picture, they
 * include the draft that is displayed.
 */
export function getReferencePictures(
  { references }: ImageBrief,
  stage: ImageStage,
  previewFileId: number | null,
): ImageReference[] {
  const isKnown = references.some(({ id }) => id === previewFileId)
  return stage === 'final' && previewFileId !== null && !isKnown
    ? [...references, { id: previewFileId, name: 'Selected preview', role: 'Previous revision' }]
    : references
}

/**
 * Returns the brief for a picture, completed with the model's ID and the type of output to request.
 * Throws if the model doesn't support what the brief asks for.
 */
export function adaptBriefToModel(
  brief: ImageBrief,
  stage: ImageStage,
  model: ImageModel | undefined,
): ImageBrief {
  if (!model) throw new Error('Choose an available model.')
  if (brief.references.length > model.references)
    throw new Error(
      'This model cannot use every selected reference. Choose a compatible model or remove references.',
    )
  // Keep the chosen output if it's for this stage. Otherwise, use one for this stage with the same
  // shape.
  const preferred = model.outputs.find(({ key }) => key === brief.output)
  const aspect = preferred?.aspect ?? brief.aspect
  const output =
    preferred?.stage === stage
      ? preferred
      : model.outputs.find((each) => each.stage === stage && each.aspect === aspect)
  if (!output) {
    const isStageSupported = model.outputs.some((each) => each.stage === stage)
    throw new Error(
      isStageSupported
        ? `This model does not offer ${stage} output in this shape. Choose another shape or model.`
        : `This model does not offer ${stage} output. Choose another model.`,
    )
  }
  return { ...brief, model: model.id, output: output.key }
}
