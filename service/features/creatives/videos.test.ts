/*
 * Runs the studio code of the app against an in-memory world, with requests going straight to the
 * simulated endpoints. The setup can drop a response after the server has handled it and finishes
 * timed jobs without real waiting. The tests follow a brief through planning, confirmation and
 * rendering, and check what happens when responses are lost, when the user types during a request,
 * and when a clip finishes while a shot is being edited.
 */
import { expect, test } from 'vitest'
import type { CreativesRequest } from '../../../src/creatives/api.ts'
import { getRenderPlan, getSelectedOrFirstRender } from '../../../src/creatives/video/renders.ts'
import { openShotEdit } from '../../../src/creatives/video/shots/openEdits.ts'
import { loadVideoOptions } from '../../../src/creatives/video/studio/handleVideoTabShown.ts'
import { attachApprovedRecording } from '../../../src/creatives/video/studio/attachApprovedRecording.ts'
import { selectRender } from '../../../src/creatives/video/studio/selectRenderOrShot.ts'
import { saveBriefAndGetConversationId } from '../../../src/creatives/video/studio/conversation.ts'
import { createVideoStudio } from '../../../src/creatives/video/studio/createVideoStudio.ts'
import { decideRender } from '../../../src/creatives/video/studio/decideRender.ts'
import { loadRendersIntoStudio } from '../../../src/creatives/video/studio/loadRendersIntoStudio.ts'
import { openVideo, startNewVideoBrief } from '../../../src/creatives/video/studio/openVideo.ts'
import { requestRenderPlan } from '../../../src/creatives/video/studio/requestRenderPlan.ts'
import { RequestError } from '../../../src/lib/http.ts'
import { createStorageWithMemoryFallback } from '../../../src/lib/storage.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import sampleVideos from './sampleVideos.ts'
import videoAudio from './videoAudio.ts'
import videos from './videos.ts'

/**
 * Each test gets its own world and studio, so tables, jobs and messages aren't shared between
 * tests.
 */
async function setUp() {
  const world = createWorld([sampleVideos, videoAudio])
  const sent: string[] = []
  let isLost = false
  // Imitates the app's request function: a body makes it a POST, no body a GET, and the optional
  // reader converts the answer.
  const request = (async (
    path: string,
    json?: object | null,
    options?: { read?: (answer: unknown) => unknown },
  ) => {
    const method = json ? 'POST' : 'GET'
    sent.push(`${method} ${path}`)
    const answering = sendRequest(
      world,
      `${method} /api/creatives/${path}`,
      json ? { ...json, editor_version: 7 } : undefined,
    )
    // Finish all pending jobs immediately.
    for (let turn = 0; turn < 5; turn++) await Promise.resolve()
    // The microtask turns above give the handler time to schedule its job. Endpoints such as the
    // plan preview answer only after a job has run, so the jobs have to be finished while the
    // answer is still pending.
    setTimeout(world.jobs.finishAll)
    const { status, body } = await answering
    // Checked after the answer has arrived, so the server has already acted and only the client
    // believes that the request failed. Throwing earlier would test a request that was never sent.
    if (isLost) throw new RequestError('The connection broke off.', 'network')
    if (status >= 400) throw new RequestError(String(body['message']), 'http', status, body)
    return options?.read ? options.read(body) : body
  }) as CreativesRequest
  // Collects both chat replies and notices, in order, so the tests can look at the latest message.
  const said: string[] = []
  const studio = createVideoStudio({
    scope: '1:11',
    request,
    storage: createStorageWithMemoryFallback(() => null as unknown as Storage),
    environment: {
      threadId: null,
      model: 'auto',
      deliver: ({ response }) => said.push(response),
      ask: () => {},
      showNotice: (words) => said.push(words),
      setTabStatus: () => {},
    },
  })
  await loadVideoOptions(studio)
  return {
    studio,
    said,
    sent,
    world,
    made: () => world.use(videos).renders.all(),
    lose: (lost: boolean) => (isLost = lost),
  }
}

test('a video is planned, confirmed and rendered, and retrying after a lost response doesn’t render it twice', async () => {
  const { studio, said, made, lose, world } = await setUp()
  // The world may already contain sample renders, so the test compares counts with this one and
  // not with zero.
  const before = made().length
  startNewVideoBrief(studio)
  studio.changeDraft({ title: 'Gutters', brief: 'Clean gutters in the rain' })
  expect(await requestRenderPlan(studio)).toBe(true)
  const planned = getSelectedOrFirstRender(studio.getState())!
  expect(planned.status).toBe('awaiting_confirmation')
  // Asking again while a plan is waiting for confirmation must not create a second render, which
  // the unchanged count below confirms.
  expect(await requestRenderPlan(studio)).toBe(false)
  expect(said.at(-1)).toContain('Nothing new has started.')
  expect(made()).toHaveLength(before + 1)

  lose(true)
  // The server queues the render here although the client sees a network error.
  await decideRender(studio, planned, 'confirm')
  expect(said.at(-1)).toContain('retrying this decision uses the same preview')
  lose(false)
  // By now the render no longer awaits confirmation, so the server returns it as it is and doesn't
  // queue it a second time.
  await decideRender(studio, planned, 'confirm')
  world.jobs.finishAll()
  await loadRendersIntoStudio(studio)
  // The delivered length is copied from the plan's total when the movie is completed.
  expect(getSelectedOrFirstRender(studio.getState())).toMatchObject({
    status: 'completed',
    delivered_seconds: 8,
  })
  // One planned render in total, despite the repeated plan request and the repeated decision.
  expect(made()).toHaveLength(before + 1)
})

test('notes that are typed while a video is being planned are kept, and the finished clips of an existing video are loaded', async () => {
  const { studio, said, world } = await setUp()
  const harbor = world
    .use(videos)
    .briefs.all()
    .find(({ name }) => name.includes('Harbor Street') && name.startsWith('A new'))!
  await openVideo(studio, harbor.id)
  await loadRendersIntoStudio(studio)
  // Renders are listed with the highest id first, so the clip is the latest of the four.
  expect(studio.getState().renders.map(({ status }) => status)).toEqual([
    'clip_ready',
    'completed',
    'completed',
    'completed',
  ])
  // Deliberately not awaited: the note on the next line has to be typed while the plan request is
  // still under way.
  const asked = requestRenderPlan(studio, { fresh: true })
  studio.changeDraft({ notes: 'Ask Dana first' })
  expect(await asked).toBe(true)
  // The draft must stay dirty, because the note was typed after the request started and still has
  // to be saved.
  expect(studio.brief.store.getState()).toMatchObject({
    dirty: true,
    draft: { notes: 'Ask Dana first' },
  })
  expect(said.at(-1)).toContain('Your plan is ready')
})

test('a recording is added to its video brief, and a clip that is finished while the user is editing a shot opens only after the shot editor is closed', async () => {
  const { studio, made, said, world } = await setUp()
  startNewVideoBrief(studio, 'full')
  studio.changeDraft({ brief: 'A roof', script: 'Dry by tonight.' })
  const take = await studio.runExclusive(async () => {
    const { saved, threadId } = await saveBriefAndGetConversationId(studio)
    // Sends no file_id, so the endpoint generates speech from the saved script, which therefore
    // has to be saved first.
    const { id } = await studio.request<{ id: number }>('videos/speech', {
      workspace_id: saved.id,
      expected_revision: saved.revision,
      thread_id: threadId,
    })
    // The server would suggest 4 seconds for these three words: 1.3 plus 2, rounded up. Passing 7
    // shows that the duration below comes from the value given here.
    await attachApprovedRecording(studio, { id, suggested_seconds: 7 })
    return id
  })
  // Attaching the take saves the brief again, hence revision 2 and a clean draft.
  expect(studio.brief.store.getState()).toMatchObject({
    dirty: false,
    saved: { revision: 2, data: { duration: 7, production: { speech_id: take } } },
  })

  await requestRenderPlan(studio)
  await decideRender(studio, getSelectedOrFirstRender(studio.getState())!, 'confirm')
  world.jobs.finishAll()
  await loadRendersIntoStudio(studio)
  const movie = getSelectedOrFirstRender(studio.getState())!
  openShotEdit(studio, movie, getRenderPlan(movie)!.shots[0]!)
  const { current: shotEdit } = studio.getState().shotEdit!
  // Builds on the finished movie and asks for only shot 1 again, so the result should be a clip to
  // watch and not a whole movie.
  await requestRenderPlan(studio, {
    reusedRender: movie,
    regeneratedShots: [1],
    shotEdit,
    shotToReview: 1,
  })
  await decideRender(studio, getSelectedOrFirstRender(studio.getState())!, 'confirm')
  // The newest render comes first in the table, so this is the clip that was just confirmed.
  const clip = made()[0]!.id

  // The user has selected the movie again and is editing one of its shots.
  selectRender(studio, movie.id)
  // Marks the clip as awaited by hand, so that loading the renders has a reason to switch to it.
  studio.setState({ awaitedShot: { renderId: clip, shot: 1 } })
  openShotEdit(studio, movie, getRenderPlan(movie)!.shots[0]!)
  const { shotEdit: edit } = studio.getState()
  studio.setState({
    shotEdit: { ...edit!, current: { ...edit!.current, direction: 'A red door' } },
  })
  world.jobs.finishAll()
  await loadRendersIntoStudio(studio)
  // Switching now would interrupt the unsaved edit, so the movie has to stay selected although the
  // clip is finished.
  expect(studio.getState().selectedRenderId).toBe(movie.id)
  studio.setState({ shotEdit: null })
  // With the editor closed, the next load opens the clip and clears the awaited mark, so the
  // switch happens once.
  await loadRendersIntoStudio(studio)
  expect(studio.getState()).toMatchObject({ selectedRenderId: clip, awaitedShot: null })
  expect(said.at(-1)).toContain('Shot 1 is ready to watch.')
})
