/*
 * Merges a loaded revision into a brief whose title was edited during loading, and checks which
 * source each field comes from.
 */
import { expect, test } from 'vitest'
import { newImageBrief } from './images.ts'
import { mergeRevisionIntoBrief } from './mergeRevisionIntoBrief.ts'

test('revising an image restores its brief, but keeps what the user has edited while it was loading', () => {
  const picture = { id: 7, name: 'Lighthouse', role: 'Previous revision' as const }
  const initialBrief = { ...newImageBrief(), title: 'Lighthouse', references: [picture] }
  const revision = {
    brief: {
      ...newImageBrief(),
      title: 'Old title',
      prompt: 'A lighthouse at dawn',
      references: [{ id: 3, name: 'Sketch', role: 'Logo' as const }],
    },
    model: { id: 'painter' },
    output: { aspect: '16:9', stage: 'final', size: '1536x864' },
  }

  // Only the title differs from initialBrief, so it alone overrides the revision. The references
  // are still [picture] because the merge takes them from the brief before loading, not from the
  // revision.
  const editedBrief = { ...initialBrief, title: 'New title' }
  expect(mergeRevisionIntoBrief(revision, initialBrief, editedBrief)).toMatchObject({
    title: 'New title',
    prompt: 'A lighthouse at dawn',
    model: 'painter',
    aspect: '16:9',
    references: [picture],
  })
})
