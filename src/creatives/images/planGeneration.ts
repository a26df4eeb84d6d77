import type { ImageBrief, ImageModel, ImageReference, ImageStage } from './brief.ts'

/**
 * Returns the reference pictures for a request. If it's for a final picture, they include the
 * preview on the screen.
 */
export function getReferencePictures(
  { references }: ImageBrief,
  stage: ImageStage,
  preview: number | null,
): ImageReference[] {
  const isKnown = references.some(({ id }) => id === preview)
  return stage === 'final' && preview !== null && !isKnown
    ? [...references, { id: preview, name: 'Selected preview', role: 'Previous revision' }]
    : references
}

/**
 * Returns the brief with the model and the output to use. Throws if the model doesn't support the
 * request.
 */
export function getBriefForModel(
  brief: ImageBrief,
  stage: ImageStage,
  model: ImageModel | undefined,
): ImageBrief {
  if (!model) throw new Error('Choose an available model.')
  if (brief.references.length > model.references)
    throw new Error(
      'This model cannot use every selected reference. Choose a compatible model or remove references.',
    )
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
