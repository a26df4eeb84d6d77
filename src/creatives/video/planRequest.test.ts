import { expect, test } from 'vitest'
import { readVideoOptions } from './options.ts'
import { planRequest, type RenderOptions } from './planRequest.ts'
import { readRender, type VideoRender } from './renders.ts'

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
  ['nothing is there yet', {}, [], { sample_seconds: null, generate_now: false }],
  [
    'one of an earlier revision is queued',
    {},
    [createRender({ revision: 2, status: 'queued' })],
    1,
  ],
  [
    'a finished one has credits that nobody knows about',
    { resume: sound },
    [sound, createRender({ revision: 1, status: 'completed', production: { credits_pending: 2 } })],
    1,
  ],
  ['the same plan waits already', {}, [createRender({ status: 'awaiting_confirmation' })], 1],
  [
    'another plan waits, but the test is wanted',
    { sample: true },
    [createRender({ status: 'awaiting_confirmation' })],
    { sample_seconds: 8 },
  ],
  [
    'a plan waits, but a fresh version is wanted',
    { fresh: true },
    [createRender({ status: 'awaiting_confirmation' })],
    { sample_seconds: null },
  ],
  [
    'the provider’s outcome is uncertain',
    { fresh: true },
    [createRender({ status: 'failed', production: { failure: { effect_uncertain: true } } })],
    1,
  ],
  [
    'the same of an earlier revision',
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
  ['a partial one can go on', {}, [partial], { resume_render_id: 1, replace_shots: [] }],
  ['a partial test can’t become a movie', {}, [createRender({ ...partial, preview: test8 })], {}],
  [
    'only the lips have failed',
    {},
    [createRender({ status: 'failed', production: failedLipSync })],
    { resume_render_id: 1, replace_shots: [] },
  ],
  ['the footage has failed', {}, [createRender({ status: 'failed', production: clips })], {}],
  [
    'one shot is made anew, to be looked at',
    { resume: sound, replace: [2], shotEdit, clipShot: 2 },
    [sound],
    { resume_render_id: 2, replace_shots: [2], clip_review_only: true, shot_edit: shotEdit },
  ],
  [
    'the newest one restarted on the character image, and another one is changed',
    { resume: sound, replace: [2], shotEdit },
    [warned, sound],
    { resume_render_id: 2, replace_shots: [2], shot_edit: shotEdit },
  ],
  [
    'the one that is changed restarted on it: nothing of it is used again',
    { resume: warned, replace: [2], shotEdit, clipShot: 2 },
    [sound, warned],
    {},
  ],
  [
    'its lips can be made again all the same',
    { resume: warned, lipSync: 'basic' },
    [warned],
    { resume_render_id: 3, replace_shots: [], lip_sync_redo: 'basic' },
  ],
]

test.each(cases)('video plan request: %s', (_, call, renders, expected) => {
  const planned = planRequest(call, brief, renders, options)
  if (typeof expected === 'number') {
    expect(planned).toMatchObject({ show: { id: expected } })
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
