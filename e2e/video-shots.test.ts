import type { Locator, Page } from '@playwright/test'
import { toObjectOrEmpty } from '../src/lib/read.ts'
import { getAccessibilityViolations } from './accessibility.ts'
import { expect, test, type ServiceControl } from './app.ts'
import { openStudio, getStudioRegion } from './studio.ts'
import { answerBrowserDialogs, clickButton, clickWithoutWaitingForResponse } from './user.ts'

const getVersions = (page: Page) =>
  getStudioRegion(page).getByRole('list', { name: 'Video versions' }).getByRole('listitem')

/** Opens the latest finished movie of Harbor Street and selects its third shot. */
async function openMovie(page: Page) {
  await openStudio(page)
  const panel = getStudioRegion(page)
  await panel.getByRole('tab', { name: 'Video', exact: true }).click()
  await clickButton(panel, 'A new roof for Harbor Street')
  await getVersions(page).nth(1).getByRole('button').click()
  await panel.getByRole('button', { name: /^Shot 3/ }).click()
  return panel
}

const getLastVideoRequest = async (service: ServiceControl) =>
  (await service.getRequests('POST /api/creatives/videos/preview')).at(-1)?.body

test('a single shot of a video can be changed, and is reviewed before it becomes part of the video', async ({
  page,
  service,
}) => {
  const panel = await openMovie(page)
  await clickButton(panel, 'Change this shot')
  const editor = panel.getByRole('region', { name: 'Edit shot 3' })
  // The editor is scrolled into view, but the header of the panel stays visible.
  await expect(editor.getByRole('heading', { name: 'Change shot 3' })).toBeInViewport()
  await expect(panel.getByText('Your ideas, working together')).toBeInViewport({ ratio: 1 })
  const length = editor.getByLabel('Shot duration · seconds')
  await length.fill('9')
  await clickButton(editor, 'Review changes')
  await expect(length).toBeFocused()
  await expect(length).toHaveAccessibleDescription(/Choose 1–8 whole seconds/)
  await length.fill('5')
  await editor.getByLabel('What should change in this shot?').fill('No ladder on the roof')

  for (const step of ['2 · Mark', '3 · Visual', '4 · Captions', '6 · Preview'])
    await editor.getByText(step).click()
  const play = (movie: Locator) => movie.evaluate((video: HTMLVideoElement) => video.play())
  const whole = panel.getByLabel('Final mix of shot 3')
  await play(whole)
  await play(editor.getByLabel('Original shot 3 playback').first())
  expect(await whole.evaluate((video: HTMLVideoElement) => video.paused)).toBe(true)
  await editor.getByRole('button', { name: /^Use a frame from 0–4s/ }).click()
  expect(await getAccessibilityViolations(page, '.qv-shot-editor')).toEqual([])

  // The input is kept while another tab is shown, and opening another version asks before
  // discarding it.
  await panel.getByRole('tab', { name: 'Brief' }).click()
  await panel.getByRole('tab', { name: 'Generated videos' }).click()
  const said = answerBrowserDialogs(page, 'no')
  await getVersions(page).nth(2).getByRole('button').click()
  expect(said).toEqual(['Discard your unsaved changes to this movie?'])
  await expect(editor.getByLabel('What should change in this shot?')).toHaveValue(
    'No ladder on the roof',
  )

  // The input is also kept if the service rejects it.
  await clickButton(editor, 'Review changes')
  await expect(editor.getByText('4s → 5s · 25-second movie').last()).toBeVisible()
  await service.stageResponse('POST /api/creatives/videos/preview', {
    status: 422,
    body: { message: 'Not today.' },
  })
  await clickButton(editor, 'Review clip')
  await expect(panel.getByText(/^Not today\./)).toBeVisible()
  await clickButton(editor, 'Review clip')
  await expect(editor).toHaveCount(0)
  expect(await getLastVideoRequest(service)).toMatchObject({
    clip_review_only: true,
    replace_shots: [3],
    shot_edit: { shot: 3, seconds: 5, direction: 'No ladder on the roof' },
  })
  await clickButton(panel, 'Confirm & generate')
  await expect(getVersions(page).first()).toContainText(/Queued|Rendering/)
  await service.finishJobs()
  await clickButton(panel, 'Refresh')
  await expect(panel.getByText('Review shot 3 before assembling the movie')).toBeVisible()
  await clickButton(panel, 'Edit this shot again')
  await expect(editor).toBeVisible()
})

test('the preview image of a shot can be requested again after a colleague has changed the video’s brief', async ({
  page,
  service,
}) => {
  const panel = await openMovie(page)
  await clickButton(panel, 'Change this shot')
  const editor = panel.getByRole('region', { name: 'Edit shot 3' })
  await editor.getByText('6 · Preview').click()
  const { items } = await service.request<{ items: { id: number; name: string }[] }>(
    'GET /api/creatives/workspace',
  )
  const id = items.find(({ name }) => name === 'A new roof for Harbor Street')?.id
  const brief = await service.request<{ revision: number; data: object }>(
    `GET /api/creatives/workspace/${id}`,
  )
  await service.request('POST /api/creatives/workspace', {
    ...{ kind: 'video', id, expected_revision: brief.revision, editor_version: 7 },
    data: { ...brief.data, notes: 'Ask Dana for the drone.' },
    client_request_id: 'from a colleague',
  })
  await clickButton(editor, 'Generate still preview')
  await expect(editor.getByText('Someone else has changed this since you opened it.')).toBeVisible()
  await clickButton(editor, 'Generate still preview')
  await expect(editor.getByRole('button', { name: 'Still preview in progress…' })).toBeVisible()
})

test('a shot made from an image in My Files can be added to a video', async ({ page, service }) => {
  const panel = await openMovie(page)
  await clickButton(panel, 'Add shot after')
  const editor = panel.getByRole('region', { name: 'Timeline edit' })
  await editor.getByLabel('Visual for the new shot').selectOption('Use an image · still')
  await clickButton(editor, 'Review change')
  await expect(editor.getByRole('alert')).toHaveText('Choose the image or video first.')
  await clickButton(editor, 'Choose from My Files')
  const picker = page.getByRole('dialog', { name: 'Choose an image for the new shot' })
  await clickButton(picker, 'Use image: harbor-street.svg')
  await expect(picker).toContainText('Choose a PNG, JPEG or WebP image.')
  await clickButton(picker, 'Use image: harbor-street.webp')
  await expect(picker).toHaveCount(0)
  expect(await getAccessibilityViolations(page, '.qv-shot-editor')).toEqual([])
  await clickButton(editor, 'Review change')
  await clickButton(editor, 'Add shot and assemble')
  await expect(editor).toHaveCount(0)
  await expect(panel.getByText('7 shots · 28s assembled')).toBeVisible()
  expect(await getLastVideoRequest(service)).toMatchObject({
    timeline_edit: { action: 'insert', shot: 3, position: 4, kind: 'image', source_file_id: null },
  })
})

test('a video can get another soundtrack, and saving it again after a lost response creates no duplicate', async ({
  page,
  service,
}) => {
  const panel = await openMovie(page)
  await panel.getByText('Soundtrack · music and effects').click()
  await panel.getByLabel('Style starter').selectOption('Jazz')
  const clickAgain = await clickWithoutWaitingForResponse(
    panel.getByRole('button', { name: 'Generate music' }),
  )
  await expect(panel.getByText('Your music request was sent.')).toBeVisible()
  // This second click must be ignored. Another request would be charged again and create a second
  // track.
  await clickAgain()
  await service.finishJobs()
  const movie = panel.getByRole('article', { name: 'Chosen version' })
  await clickButton(movie, 'Refresh')
  await clickButton(panel, 'Use as music')
  await clickButton(panel, 'Add timed effect')
  expect(await getAccessibilityViolations(page, '.qv-soundtrack-step')).toEqual([])

  await service.stageResponse('POST /api/creatives/videos/*', { with: { kind: 'mix' }, lose: true })
  await clickButton(panel, 'Save soundtrack version')
  await expect(panel.getByRole('alert')).toBeVisible()
  await clickButton(panel, 'Save soundtrack version')
  await expect(panel.getByText('Creating a new version of your movie.')).toBeVisible()
  await expect(panel.getByText(/^Movie with soundtrack/)).toHaveCount(1)
})

test('music for a video is charged only once if it is requested again after a lost response', async ({
  page,
  service,
}) => {
  answerBrowserDialogs(page, 'yes')
  const path = 'POST /api/creatives/videos/*/soundtrack'
  await service.stageResponse(path, { drop: true })
  await service.stageResponse(path, { lose: true })
  for (const orders of [1, 2, 3]) {
    const panel = await openMovie(page)
    await panel.getByText('Soundtrack · music and effects').click()
    await panel.getByLabel('Style starter').selectOption('Jazz')
    await clickButton(panel, 'Generate music')
    await expect.poll(() => service.getRequests(path)).toHaveLength(orders)
    await service.finishJobs()
  }
  const ids = (await service.getRequests(path)).map(
    ({ body }) => toObjectOrEmpty(body)['client_request_id'],
  )
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 2])
})
