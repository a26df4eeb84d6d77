import { expect, test } from 'vitest'
import { readVideoOptions } from './options.ts'
import {
  getExistingRenderOrBuildRequest,
  type RenderOptions,
} from './getExistingRenderOrBuildRequest.ts'
import { readRender, type VideoRender } from './renderRecords.ts'

const options = readVideoOptions({ clip_review_version: 1 })
const brief = { id: 7, revision: 4 }

const createRender = (facts: object): VideoRender => readRender({ id: 1, revision: 4, ...facts })!
const clips = { clip_files: [{ shot: 1, file_id: 9 }] }
const characterFallback = {
  warnings: ['Shot 2 used the supplied character image as this shot’s first frame.'],
}
const test8 = { production_plan: { sample: true } }
const partial = createRender({ status: 'partial', production: clips })
const sound = createRender({ id: 2, status: 'completed', production: clips })
const warned = createRender({
  id: 3,
  status: 'completed',
  production: { ...clips, ...characterFallback },
})
const failedLipSync = { ...clips, failure: { provider_status: 'lip_sync_timeout' } }

const shotEdit = { shot: 2, direction: 'A red door' } as unknown as RenderOptions['shotEdit']

/** The expected request, or the ID of the version that is shown instead of sending one. */
const cases: [string, RenderOptions, VideoRender[], object | number][] = [
  ['the first version is planned', {}, [], { sample_seconds: null, generate_now: false }],
  [
    'a queued version of an earlier revision blocks the request',
    {},
    [createRender({ revision: 2, status: 'queued' })],
    1,
  ],
  [
    'a version with an unknown provider result blocks the request',
    { reusedRender: sound },
    [sound, createRender({ revision: 1, status: 'completed', production: { credits_pending: 2 } })],
    1,
  ],
  ['a waiting plan is shown again', {}, [createRender({ status: 'awaiting_confirmation' })], 1],
  [
    'a test is planned although a full plan is waiting',
    { sample: true },
    [createRender({ status: 'awaiting_confirmation' })],
    { sample_seconds: 8 },
  ],
  [
    'a fresh version is planned although a plan is waiting',
    { fresh: true },
    [createRender({ status: 'awaiting_confirmation' })],
    { sample_seconds: null },
  ],
  [
    'an uncertain provider result blocks the request',
    { fresh: true },
    [createRender({ status: 'failed', production: { failure: { effect_uncertain: true } } })],
    1,
  ],
  [
    'an uncertain result of an earlier revision doesn’t block the request',
    {},
    [
      createRender({
        revision: 3,
        status: 'failed',
        production: { failure: { effect_uncertain: true } },
      }),
    ],
    { sample_seconds: null },
  ],
  ['a partial version is continued', {}, [partial], { resume_render_id: 1, replace_shots: [] }],
  [
    'a partial test isn’t continued as a full video',
    {},
    [createRender({ ...partial, preview: test8 })],
    {},
  ],
  [
    'a version with failed lip sync is continued',
    {},
    [createRender({ status: 'failed', production: failedLipSync })],
    { resume_render_id: 1, replace_shots: [] },
  ],
  [
    'a version with failed footage is planned again',
    {},
    [createRender({ status: 'failed', production: clips })],
    {},
  ],
  [
    'a single shot is generated again for review',
    { reusedRender: sound, regeneratedShots: [2], shotEdit, shotToReview: 2 },
    [sound],
    { resume_render_id: 2, replace_shots: [2], clip_review_only: true, shot_edit: shotEdit },
  ],
  [
    'an edited version is continued even if a newer one used the character image as a first frame',
    { reusedRender: sound, regeneratedShots: [2], shotEdit },
    [warned, sound],
    { resume_render_id: 2, replace_shots: [2], shot_edit: shotEdit },
  ],
  [
    'an edit doesn’t reuse footage that has the character image as a first frame',
    { reusedRender: warned, regeneratedShots: [2], shotEdit, shotToReview: 2 },
    [sound, warned],
    {},
  ],
  [
    'lip sync can be redone for footage that has the character image as a first frame',
    { reusedRender: warned, lipSync: 'basic' },
    [warned],
    { resume_render_id: 3, replace_shots: [], lip_sync_redo: 'basic' },
  ],
]

test.each(cases)('video plan request: %s', (_, call, renders, expected) => {
  const planned = getExistingRenderOrBuildRequest(call, brief, renders, options)
  if (typeof expected === 'number') {
    expect(planned).toMatchObject({ existingRender: { id: expected } })
    return
  }
  expect('body' in planned && planned.body).toEqual({
    workspace_id: 7,
    expected_revision: 4,
    sample_seconds: null,
    generate_now: false,
    ...expected,
  })
})
