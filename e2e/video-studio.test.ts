import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { openStudioWithoutReload } from './studio.ts'
import { answerBrowserDialogs, openToolFromMenu, clickButton, sendMessage } from './user.ts'

const getPanel = (page: Page) => page.getByRole('region', { name: 'Creatives', exact: true })

async function openVideoTab(page: Page) {
  const isAvailable = page.waitForResponse('**/api/creatives/availability')
  await page.goto('/')
  await isAvailable
  await expect(async () => {
    await page.evaluate(() => window.dispatchEvent(new CustomEvent('quorvin:open-creatives')))
    await expect(getPanel(page)).toBeVisible({ timeout: 1000 })
  }).toPass()
  await getPanel(page).getByRole('tab', { name: 'Video', exact: true }).click()
  return getPanel(page)
}

const getVersions = (page: Page) =>
  getPanel(page).getByRole('list', { name: 'Video versions' }).getByRole('listitem')

test('a new video is rendered only once, and only after the user has confirmed its plan', async ({
  page,
  service,
}) => {
  const studio = await openVideoTab(page)
  await clickButton(studio, 'Simple video')
  await studio.getByText('1. Your idea').click()
  await studio.getByLabel('Creative direction').fill('Our van in front of the bakery in the rain.')

  // After this error, the app can't know whether the service has created a plan. Clicking again
  // must result in a single version.
  await service.stageResponse('POST /api/creatives/videos/preview', {
    status: 502,
    body: 'Bad gateway',
  })
  await clickButton(studio, 'Generate video')
  await expect(studio.getByRole('alert')).toContainText('You can click Generate again.')
  await clickButton(studio, 'Generate video')
  await expect(studio.getByText('Ready to render')).not.toHaveCount(0)
  await expect(getVersions(page)).toHaveCount(1)
  await expect(studio.getByText('2 shots · 8s assembled')).toBeVisible()

  await clickButton(studio, 'Confirm & generate')
  await expect(getVersions(page)).toContainText(/Queued|Rendering/)
  await service.finishJobs()
  await clickButton(studio, 'Refresh')
  await expect(getVersions(page)).toContainText('Ready for review')
  await expect(studio.getByLabel('Final video revision 1')).toBeVisible()
})

test('a question of the assistant about a video appears in the studio and links to the conversation', async ({
  page,
}) => {
  const studio = await openVideoTab(page)
  await clickButton(studio, 'Full production')
  await studio.getByLabel('Creative direction').fill('Our new roof, demo question')
  await clickButton(studio, 'Generate video')
  await expect(studio.getByText('Quorvin asks: Which house')).toBeVisible()
  await clickButton(studio, 'Answer in chat')
  await expect(page.getByRole('region', { name: 'Messages' })).toContainText('Which house')
  await expect(studio.getByText('Quorvin asks:')).toHaveCount(0)
})

test('the unsaved description of a video is restored after a reload', async ({ page }) => {
  const studio = await openVideoTab(page)
  await clickButton(studio, 'Full production')
  await studio.getByLabel('Creative direction').fill('Slate, close up')
  await page.reload()
  await openVideoTab(page)
  await expect(studio.getByText('Recovered your video draft.')).toBeVisible()
  await clickButton(studio, 'Continue editing')
  await expect(studio.getByLabel('Creative direction')).toHaveValue('Slate, close up')

  // Opening the saved video again restores its unsaved input, and starting another video asks
  // before discarding it.
  await studio.getByRole('button', { name: 'Save video brief' }).first().click()
  await expect(studio.getByRole('button', { name: 'Brief saved' })).not.toHaveCount(0)
  await studio.getByLabel('Creative direction').fill('Slate, in the rain')
  await clickButton(studio, 'All sessions')
  await clickButton(studio, /^Untitled video/)
  await expect(studio.getByLabel('Creative direction')).toHaveValue('Slate, in the rain')
  const said = answerBrowserDialogs(page, 'no')
  await clickButton(studio, 'New video')
  expect(said).toEqual(['Discard unsaved video changes?'])
  await expect(studio.getByLabel('Creative direction')).toHaveValue('Slate, in the rain')
})

test('a finished video can be played shot by shot, and removing it from the list keeps its files', async ({
  page,
  service,
}) => {
  const studio = await openVideoTab(page)
  await service.stageResponse('GET /api/creatives/workspace/*', { hold: 'reading' })
  await clickButton(studio, 'A new roof for Harbor Street')
  const session = studio.getByRole('button', { name: 'A new roof for Harbor Street', exact: true })
  await expect(session).toHaveAttribute('aria-busy', 'true')
  await service.release('reading')
  await expect(getVersions(page)).toHaveCount(4)
  await expect(studio.getByText('Review shot 3 before assembling the movie')).toBeVisible()

  // In a narrow panel, the versions are below the movie, so selecting one must scroll to the movie.
  await page.setViewportSize({ width: 1024, height: 768 })
  await service.stageResponse('GET /api/files/*/preview', { hold: 'movie' })
  await getVersions(page).nth(1).getByRole('button').click()
  const movie = studio.getByLabel('Final video revision 1')
  await expect(movie).toBeInViewport()
  // The space for a movie is reserved, so that the content below it doesn't move when it loads.
  const getHeight = () => movie.evaluate((video: HTMLElement) => video.offsetHeight)
  const reserved = await getHeight()
  await service.release('movie')
  await expect.poll(() => movie.evaluate((video: HTMLVideoElement) => video.readyState)).not.toBe(0)
  expect(await getHeight()).toBe(reserved)
  await studio.getByRole('button', { name: /^Shot 3/ }).click()
  const player = studio.getByLabel('Final mix of shot 3')
  await expect
    .poll(() => player.evaluate((video: HTMLVideoElement) => video.currentTime))
    .toBeCloseTo(8.12)
  await studio.getByRole('radio', { name: 'Raw source' }).click()
  await expect(studio.getByLabel('Raw source shot 3')).toBeVisible()
  await clickButton(studio, 'Play full movie')
  const isPaused = () => movie.evaluate((video: HTMLVideoElement) => video.paused)
  await expect.poll(isPaused).toBe(false)
  await studio.getByRole('button', { name: /^Shot 3/ }).click()
  await getVersions(page).nth(1).getByRole('button').click()
  expect(await isPaused()).toBe(true)

  await clickButton(studio, 'All sessions')
  await clickButton(studio, /^Storm damage/)
  await studio.getByRole('button', { name: /^Shot 2/ }).click()
  await expect(studio.getByLabel('Raw source shot 2')).toBeVisible()

  await clickButton(studio, 'All sessions')
  const meeting = studio
    .getByRole('list', { name: 'Video sessions' })
    .getByRole('listitem')
    .filter({ hasText: 'Meet Tom' })
  answerBrowserDialogs(page, 'yes')
  await meeting.hover()
  await clickButton(meeting, 'Remove session')
  await expect(meeting).toHaveCount(0)
  await clickButton(studio, 'Assets')
  await expect(studio.getByRole('list', { name: 'Assets' })).toContainText('Meet Tom, shot 1')
})

test('a video created by the assistant opens automatically in the studio', async ({ page }) => {
  await openVideoTab(page)
  await sendMessage(page, 'make a video about Harbor Street')
  await expect(getPanel(page).getByLabel('Video title')).toHaveValue('Harbor Street')
  await expect(page.getByText('Quorvin replied')).toBeAttached()
  await sendMessage(page, 'shorten my video to 8 seconds')
  await expect(getPanel(page).getByText('Updated from the saved video brief.')).toBeVisible()

  // While another tab of the studio is shown, a change by the assistant updates the video, too.
  await expect(page.getByRole('button', { name: 'Retry' })).toHaveCount(2)
  await getPanel(page).getByRole('tab', { name: 'Home', exact: true }).click()
  await sendMessage(page, 'shorten my video to 12 seconds')
  await expect(page.getByRole('region', { name: 'Messages' })).toContainText(
    'planned for 12 seconds',
  )
  await getPanel(page).getByRole('tab', { name: 'Video', exact: true }).click()
  await expect(getPanel(page).getByText(/^12s ·/)).toBeVisible()

  // If there is unsaved input, the new video opens only on request.
  const title = getPanel(page).getByLabel('Video title')
  await getPanel(page).getByText('Video setup').click()
  await title.fill('Mine')
  await sendMessage(page, 'make a video about Elm Lane')
  await expect(getPanel(page).getByText('Quorvin saved “Elm Lane”.')).toBeVisible()
  await getPanel(page).getByRole('button', { name: 'Save video brief' }).first().click()
  await expect(getPanel(page).getByText('Your new video is ready.')).toBeVisible()
  await expect(title).toHaveValue('Mine')
  await clickButton(getPanel(page), 'Open new video')
  await expect(title).toHaveValue('Elm Lane')
})

test('a video created by the assistant doesn’t replace an unsaved one in the studio', async ({
  page,
}) => {
  const studio = await openVideoTab(page)
  await clickButton(studio, 'Full production')
  await studio.getByLabel('Creative direction').fill('Slate, close up')
  await openToolFromMenu(page, 'MY WORKSPACE', 'Goals')
  await sendMessage(page, 'make a video about Harbor Street')
  await expect(page.getByRole('region', { name: 'Messages' })).toContainText('is ready: ')
  await openStudioWithoutReload(page)
  await studio.getByRole('tab', { name: 'Video', exact: true }).click()
  await expect(studio.getByText('Quorvin saved “Harbor Street”.')).toBeVisible()
  await clickButton(studio, 'Continue editing')
  await expect(studio.getByLabel('Creative direction')).toHaveValue('Slate, close up')
})
