import { expect, test } from 'vitest'
import { RequestError } from '../../../lib/http.ts'
import { createStorageWithMemoryFallback } from '../../../lib/storage.ts'
import type { CreativesRequest } from '../../api.ts'
import { newVideoProject } from '../project.ts'
import { createVideoStudio } from '../studio/createVideoStudio.ts'
import type { SavedVideo } from '../studio/videoState.ts'
import { changeEditedShot } from './changeEdits.ts'
import { PLACEHOLDER_SHOT_EDIT } from './initialEdits.ts'
import { requestStillPreview } from './requestStillPreview.ts'
import { refreshStillPreviewStatus, stopWaitingForStillPreview } from './stillPreviewStatus.ts'

type Answer = { status: string; file_id?: number; message?: string } | 'lost'

const CONNECTION_ERROR = new RequestError('The connection broke off.', 'network')

function createTestStudio() {
  const answers: Answer[] = []
  const ids: string[] = []
  const said: string[] = []
  const request = (async (
    path: string,
    body?: { client_request_id: string } | null,
    options?: { read?: (answer: unknown) => unknown },
  ) => {
    if (body) ids.push(body.client_request_id)
    const answer = answers.shift() ?? 'lost'
    if (answer === 'lost') throw CONNECTION_ERROR
    return options?.read?.(answer)
  }) as CreativesRequest
  const studio = createVideoStudio({
    scope: '1:11',
    request,
    storage: createStorageWithMemoryFallback(() => undefined),
    environment: {
      threadId: 3,
      model: 'auto',
      deliver: () => {},
      ask: () => {},
      showNotice: (words) => said.push(words),
      setTabStatus: () => {},
    },
  })
  const data = newVideoProject()
  studio.brief.start(data)
  const saved: SavedVideo = { id: 5, kind: 'video', name: 'Roof', revision: 2, data }
  studio.brief.store.setState({ saved, dirty: false })
  const edit = { ...PLACEHOLDER_SHOT_EDIT, renderId: 9, shot: 3, seconds: 4 }
  studio.setState({ shotEdit: { original: edit, current: edit } })
  return {
    studio,
    ids,
    said,
    /**
     * Clicks "Generate still preview". The service answers the requests with `next`, in this order.
     */
    async press(...next: Answer[]) {
      answers.push(...next)
      await requestStillPreview(studio)
      return studio.getState().stillPreview
    },
    async follow(next: Answer) {
      answers.push(next)
      await refreshStillPreviewStatus(studio, new AbortController().signal).catch(() => {})
      return studio.getState().stillPreview
    },
  }
}

test('clicking again after a lost response doesn’t request and charge for a second preview image', async () => {
  const { press, follow, ids, studio } = createTestStudio()
  // Both the request and the status check fail.
  expect(await press('lost', 'lost')).toMatchObject({
    pendingSince: null,
    error: CONNECTION_ERROR.message,
  })
  // The request fails again, but the status check succeeds.
  expect(await press('lost', { status: 'running' })).toMatchObject({ error: '', fileId: null })
  expect(studio.getState().stillPreview?.pendingSince).not.toBeNull()
  expect(await follow({ status: 'completed', file_id: 80 })).toMatchObject({
    pendingSince: null,
    fileId: 80,
  })
  expect(ids[1]).toBe(ids[0])
  // After the still is complete, the next click requests a new one.
  await press({ status: 'completed', file_id: 81 })
  expect(ids[2]).not.toBe(ids[0])
})

test('a video shot can’t be edited while its preview image is being generated, until the user stops waiting for the image', async () => {
  const { press, follow, ids, said, studio } = createTestStudio()
  await press({ status: 'running' })
  changeEditedShot(studio, { direction: 'No ladder' })
  expect(studio.getState().shotEdit?.current.direction).toBe('')
  expect(said.at(-1)).toContain('is being checked')

  await follow('lost')
  await follow('lost')
  expect((await follow('lost'))?.error).toContain('still being tracked')
  stopWaitingForStillPreview(studio)
  expect(studio.getState().stillPreview?.pendingSince).toBeNull()
  await press({ status: 'running' })
  expect(ids[1]).toBe(ids[0])

  stopWaitingForStillPreview(studio)
  changeEditedShot(studio, { direction: 'No ladder' })
  expect(studio.getState().stillPreview).toBeNull()
  await press({ status: 'uncertain', message: 'Nobody knows.' })
  expect(studio.getState().stillPreview?.error).toMatch(
    /^Nobody knows\. If you click Generate again/,
  )
  await press({ status: 'failed' })
  expect(new Set(ids.slice(1)).size).toBe(3)
})
