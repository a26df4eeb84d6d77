/*
 * Runs adaptBriefToModel and getReferencePictures on small briefs, covering the choice of output,
 * the briefs that are rejected and the preview that is added for a final picture.
 */
import { expect, test } from 'vitest'
import { newImageBrief, type ImageBrief, type ImageModel, type ImageStage } from './images.ts'
import { adaptBriefToModel, getReferencePictures } from './prepareBriefForModel.ts'

/**
 * The only draft output is square and the limit is one reference, so a 16:9 draft or a brief with
 * two references must fail.
 */
const MODEL: ImageModel = {
  id: 'fine',
  name: 'Fine',
  references: 1,
  outputs: [
    { key: 'd1', label: 'Draft', stage: 'draft', aspect: '1:1' },
    { key: 'f1', label: 'Final', stage: 'final', aspect: '1:1' },
    { key: 'f9', label: 'Wide', stage: 'final', aspect: '16:9' },
  ],
}
const createReference = (id: number) => ({ id, name: '', role: 'Style' as const })

// Each row overrides fields of a new brief. In the third, d1 is a draft output, so it can't be
// kept for a final picture, but its 1:1 shape takes precedence over the brief's 16:9. That gives
// f1, not f9.
test.each<[string, Partial<ImageBrief>, ImageStage, string]>([
  ['the default one of the stage', {}, 'draft', 'd1'],
  ['the selected one', { output: 'f9' }, 'final', 'f9'],
  [
    'one with the shape of the selected draft output',
    { output: 'd1', aspect: '16:9' },
    'final',
    'f1',
  ],
  ['one with the selected shape', { aspect: '16:9' }, 'final', 'f9'],
])('the brief for an image determines its output settings: %s', (_, brief, stage, output) => {
  expect(adaptBriefToModel({ ...newImageBrief(), ...brief }, stage, MODEL)).toMatchObject({
    model: 'fine',
    output,
  })
})

test.each<[Partial<ImageBrief>, ImageStage, ImageModel | undefined, string]>([
  [{}, 'draft', undefined, 'Choose an available model.'],
  [
    { references: [1, 2].map(createReference) },
    'draft',
    MODEL,
    'cannot use every selected reference',
  ],
  [{ aspect: '16:9' }, 'draft', MODEL, 'does not offer draft output in this shape'],
])('planning an image rejects %j', (brief, stage, model, message) => {
  // toThrow matches substrings, so the rows hold only parts of the longer messages.
  expect(() => adaptBriefToModel({ ...newImageBrief(), ...brief }, stage, model)).toThrow(message)
})

test('the displayed preview is added to the references of a final image, unless it is already one of them', () => {
  const brief = { ...newImageBrief(), references: [createReference(7)] }
  expect(getReferencePictures(brief, 'draft', 8)).toHaveLength(1)
  expect(getReferencePictures(brief, 'final', 7)).toHaveLength(1)
  // The preview is appended, so it comes second, after reference 7.
  expect(getReferencePictures(brief, 'final', 8)[1]).toMatchObject({
    id: 8,
    role: 'Previous revision',
  })
})
