/*
 * Checks when a new 3D model may be requested, which files of a finished one are offered for
 * download, and how long the app waits before it retries. The request cases start from a state
 * that blocks nothing and override only the fields they are about, so the expected reason comes
 * from that override.
 */
import { expect, test } from 'vitest'
import { getDownloadableFiles, get3dModelRequestBlockReason } from './jobs.ts'
import { getRetrySeconds, type CadJob } from './requests.ts'

const createJob = (status: string, result: CadJob['result'] = null): CadJob => ({
  id: 1,
  workspace_id: 4,
  status,
  message: '',
  revision: 2,
  events: [],
  result,
})
/**
 * The failed job is neither active nor `attention`, so it doesn't block. `reference_mode` is left
 * out and falls back to `match`.
 */
const READY = {
  busy: false,
  jobs: [createJob('failed')],
  isSaved: true,
  areJobsKnown: true,
  hasLoadingJobsFailed: false,
  isAvailable: true,
  brief: { reference_file_id: 7, target_height_mm: 100 },
  threadId: 3,
}
/**
 * The override replaces the whole brief, so the picture has to be repeated. Without it, the
 * missing picture would be reported before the height is checked.
 */
const createStateWithHeight = (target_height_mm: number | null) => ({
  brief: { reference_file_id: 7, target_height_mm },
})

test.each([
  ['everything is set, and the last request has failed', {}, null],
  ['the smallest height', createStateWithHeight(0.1), null],
  ['the largest height', createStateWithHeight(2000), null],
  ['a height that is too small', createStateWithHeight(0.09), 'Enter the whole'],
  ['a height that is too large', createStateWithHeight(2000.5), 'Enter the whole'],
  ['no height', createStateWithHeight(null), 'Enter the whole'],
  ['no picture', { brief: {} }, 'Choose the image'],
  ['no conversation', { threadId: null }, 'Open a conversation'],
  [
    'a pending request',
    { jobs: [createJob('completed'), createJob('running')] },
    'Your model is being created',
  ],
  ['a request with an unknown result', { jobs: [createJob('attention')] }, 'An earlier request'],
  ['earlier requests that haven’t loaded yet', { areJobsKnown: false }, 'Checking previous'],
  ['a new prototype without earlier requests', { areJobsKnown: false, isSaved: false }, null],
  ['a failed check of earlier requests', { hasLoadingJobsFailed: true }, 'Model status could not'],
])(
  'get3dModelRequestBlockReason returns what prevents a new model, if anything: %s',
  (_what, change, reason) => {
    // The spread is shallow: `{ brief: {} }` removes both the picture and the height.
    const actualReason = get3dModelRequestBlockReason({ ...READY, ...change })
    if (reason === null) expect(actualReason).toBeNull()
    else expect(actualReason).toContain(reason)
  },
)

test('only the color model can be downloaded if a color model was requested', () => {
  // Both files are marked as preferred, so only `kind` can decide which one is left.
  const createFile = (kind: string) => ({ kind, file_id: 5, format: '', preferred: true })
  const result = {
    files: [createFile('mesh'), createFile('glb')],
    output_format: 'glb',
    revision: 2,
  }
  expect(getDownloadableFiles(createJob('completed', result)).map(({ kind }) => kind)).toEqual([
    'glb',
  ])
})

// Short and long waits are limited: 1 becomes 5 and 900 becomes 300. Zero counts as no answer, so
// it gives 15 and not 5.
test.each([
  [1, 5],
  [900, 300],
  [0, 15],
  [null, 15],
])('if the service asks to wait %s seconds, the app waits %s', (requestedSeconds, seconds) => {
  expect(getRetrySeconds(requestedSeconds)).toBe(seconds)
})
