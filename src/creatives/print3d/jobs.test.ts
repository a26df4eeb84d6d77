import { expect, test } from 'vitest'
import { filesOf, whyNoModel } from './jobs.ts'
import { waitFor, type CadJob } from './requests.ts'

const job = (status: string, result: CadJob['result'] = null): CadJob => ({
  id: 1,
  workspace_id: 4,
  status,
  message: '',
  revision: 2,
  events: [],
  result,
})
const READY = {
  busy: false,
  jobs: [job('failed')],
  isSaved: true,
  areJobsKnown: true,
  hasCheckFailed: false,
  isAvailable: true,
  brief: { reference_file_id: 7, target_height_mm: 100 },
  threadId: 3,
}
const withHeight = (target_height_mm: number | null) => ({
  brief: { reference_file_id: 7, target_height_mm },
})

test.each([
  ['all is there, the last one has failed', {}, null],
  ['the smallest height', withHeight(0.1), null],
  ['the largest height', withHeight(2000), null],
  ['too small', withHeight(0.09), 'Enter the whole'],
  ['too large', withHeight(2000.5), 'Enter the whole'],
  ['no height', withHeight(null), 'Enter the whole'],
  ['no picture', { brief: {} }, 'Choose the image'],
  ['no conversation', { threadId: null }, 'Open a conversation'],
  ['one on its way', { jobs: [job('completed'), job('running')] }, 'Your model is being created'],
  ['an unclear one', { jobs: [job('attention')] }, 'An earlier request'],
  ['earlier ones unknown', { areJobsKnown: false }, 'Checking previous'],
  ['a new prototype has no earlier ones', { areJobsKnown: false, isSaved: false }, null],
  ['the check has failed', { hasCheckFailed: true }, 'Model status could not'],
])('whyNoModel explains what prevents a new model, if anything: %s', (_what, change, reason) => {
  const said = whyNoModel({ ...READY, ...change })
  if (reason === null) expect(said).toBeNull()
  else expect(said).toContain(reason)
})

test('a request for a color model only offers the color model', () => {
  const file = (kind: string) => ({ kind, file_id: 5, format: '', preferred: true })
  const result = { files: [file('mesh'), file('glb')], output_format: 'glb', revision: 2 }
  expect(filesOf(job('completed', result)).map(({ kind }) => kind)).toEqual(['glb'])
})

test.each([
  [1, 5],
  [900, 300],
  [0, 15],
  [null, 15],
])('if the service asks to wait %s seconds, the app waits %s', (wanted, seconds) => {
  expect(waitFor(wanted)).toBe(seconds)
})
