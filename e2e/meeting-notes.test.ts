import type { Page } from '@playwright/test'
import { expect, test, type ServiceControl } from './app.ts'
import { getRenders, watchRenders } from './renders.ts'
import { answerDialogs } from './user.ts'

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click()
const panel = (page: Page) => page.getByRole('region', { name: 'Meeting Notes', exact: true })

async function openMeeting(page: Page, title: string | RegExp) {
  await page.goto('/?openMeetingNotes=1')
  await press(page, title)
}

async function create(page: Page, title: string) {
  await page.goto('/?openMeetingNotes=1')
  await press(page, 'New Meeting')
  await page.getByLabel('Meeting title').fill(title)
  await press(page, 'Create Meeting')
  await expect(panel(page).getByRole('button', { name: 'Record' })).toBeVisible()
}

const uploads = async (service: ServiceControl) =>
  (
    await service.request<{ meetings: { audio_path: string; title: string }[] }>(
      'GET /api/meetings',
    )
  ).meetings

test('a meeting can be recorded, uploaded, transcribed and analyzed', async ({ page, service }) => {
  await create(page, 'Roof talk')
  await page.evaluate(() => {
    const { mediaDevices } = navigator
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = () => {
      mediaDevices.getUserMedia = open
      return Promise.reject(new DOMException('Refused', 'NotAllowedError'))
    }
  })
  await press(page, 'Record')
  await expect(panel(page).getByRole('alert')).toContainText('Microphone access was denied.')
  await press(page, 'Record')
  await expect(page.getByRole('button', { name: /^Stop \((?!0:0[01]\))/ })).toBeVisible()
  // The panel's own buttons don't leave it during a recording.
  await press(page, 'Back to Meeting Notes')
  await expect(panel(page).getByRole('alert')).toContainText('Stop recording and finish uploading')
  await press(page, 'Dismiss error')

  await service.stageResponse('POST /api/meetings/*', { drop: true })
  await press(page, /^Stop/)
  await expect(page.getByText('Your recording is still here.')).toBeVisible()
  await press(page, 'Retry upload')
  await expect(panel(page).getByText(/^recording_\d+\.webm/)).toBeVisible()
  await press(page, 'Transcribe')
  await expect(page.getByText('Queued...')).toBeVisible()
  await service.finishJobs()
  await press(page, 'Analyze with AI')
  await expect(page.getByText('Quorvin is analyzing')).toBeVisible()
  await service.finishJobs()
  await expect(
    page.getByText(/^The local service can’t hear.* The Harbor Street roof begins/),
  ).toBeVisible()
  await expect(panel(page).getByRole('link', { name: 'Export' })).toBeVisible()
})

test('a recording that is running when the panel closes is kept until it is uploaded', async ({
  page,
  service,
}) => {
  const questions = answerDialogs(page, 'yes')
  await create(page, 'Yard talk')
  await press(page, 'Record')
  await expect(page.getByRole('button', { name: /^Stop \((?!0:0[01]\))/ })).toBeVisible()
  await service.stageResponse('POST /api/meetings/*', {
    status: 503,
    body: { error: 'Storage is full.' },
  })
  // Opening another tool closes the panel as well.
  await press(page, 'Open tools')
  await press(page, 'CLIENT & PROJECT WORK')
  await press(page, 'Service Requests')
  await expect(panel(page)).toBeHidden()
  await expect.poll(() => questions).toHaveLength(2)
  expect(questions).toEqual([
    'Leave Meeting Notes? You’ll lose unsaved edits, and any recording will stop.',
    expect.stringMatching(/^Storage is full\. Your recording is safe/),
  ])
  await press(page, 'Open tools')
  await press(page, 'Meeting Notes')
  await expect(page.getByText('Your recording is still here.')).toBeVisible()
  await press(page, 'Retry upload')
  await expect(panel(page).getByText(/^recording_/)).toBeVisible()
  expect(
    (await uploads(service)).find(({ title }) => title === 'Yard talk')?.audio_path,
  ).toBeTruthy()
})

test('the recording of a deleted meeting can be saved or discarded, even if the service is unavailable', async ({
  page,
  service,
}) => {
  answerDialogs(page, 'yes')
  await create(page, 'Yard talk')
  await press(page, 'Record')
  await expect(page.getByRole('button', { name: /^Stop \((?!0:0[01]\))/ })).toBeVisible()
  const { meetings } = await service.request<{ meetings: { id: number; title: string }[] }>(
    'GET /api/meetings',
  )
  const { id } = meetings.find(({ title }) => title === 'Yard talk')!
  await service.request(`DELETE /api/meetings/${id}`)
  await press(page, 'Open tools')
  await press(page, 'CLIENT & PROJECT WORK')
  await press(page, 'Service Requests')
  await expect(panel(page)).toBeHidden()
  await service.stageResponse('GET /api/meetings/access', {
    status: 503,
    body: { error: 'Out of order.' },
  })
  await press(page, 'Open tools')
  await press(page, 'Meeting Notes')
  const download = page.waitForEvent('download')
  await press(page, 'Save to device')
  expect((await download).suggestedFilename()).toMatch(/^recording_/)
  await press(page, 'Discard')
  await press(page, 'Try again')
  await press(page, 'Back to Meeting Notes')
  await expect(page.getByRole('searchbox')).toBeVisible()
})

test('an uploaded file is shown even if the meeting can’t be reloaded', async ({
  page,
  service,
}) => {
  await create(page, 'Yard talk')
  await service.stageResponse('GET /api/meetings/*', { status: 500, times: 20 })
  const chooser = page.waitForEvent('filechooser')
  await press(page, 'Upload File')
  await (
    await chooser
  ).setFiles({ name: 'yard.mp3', mimeType: 'audio/mpeg', buffer: Buffer.alloc(5000, 1) })
  await expect(panel(page).getByText('yard.mp3')).toBeVisible()
  await expect(panel(page).getByRole('button', { name: 'Transcribe' })).toBeEnabled()
})

test('deleting a meeting doesn’t close the form for a new one', async ({ page, service }) => {
  answerDialogs(page, 'yes')
  await openMeeting(page, /Monday round/)
  await service.stageResponse('DELETE /api/meetings/*', { hold: 'deleted' })
  await press(page, 'Delete meeting')
  await press(page, 'Back to Meeting Notes')
  await press(page, 'New Meeting')
  await page.getByLabel('Meeting title').fill('Yard talk')
  await service.release('deleted')
  await press(page, 'Create Meeting')
  await expect(panel(page).getByRole('button', { name: 'Record' })).toBeVisible()
})

test('if a meeting can’t be deleted after the user has left it, a dialog names the meeting', async ({
  page,
  service,
}) => {
  const said = answerDialogs(page, 'yes')
  await openMeeting(page, /^Safety training/)
  await service.stageResponse('DELETE /api/meetings/*', {
    status: 500,
    body: { error: 'Not just now.' },
    hold: 'deletion',
  })
  await press(page, 'Delete meeting')
  await press(page, 'Back to Meeting Notes')
  await press(page, /^Monday round/)
  await expect(panel(page).getByRole('heading', { name: 'Monday round' })).toBeVisible()
  await service.release('deletion')
  await expect.poll(() => said.at(-1)).toBe('Safety training: Not just now.')
  await expect(panel(page).getByRole('alert')).toHaveCount(0)
})

test('renaming a speaker in one line changes the name in all lines', async ({ page, service }) => {
  await watchRenders(page)
  await openMeeting(page, /Monday round/)
  const speakers = page.getByRole('button', { name: 'Rename speaker Speaker 2' })
  await expect(speakers).toHaveCount(3)
  await speakers.nth(1).click()
  const field = page.getByRole('textbox', { name: 'Speaker name' })
  await expect(field).toBeFocused()
  const renders = await getRenders(page, () => field.press('P'))
  expect(renders).not.toContain('qv-meeting-transcript')
  await service.stageResponse('PATCH /api/meetings/*', { status: 500, body: { error: 'Not now.' } })
  await field.fill('Priya')
  await field.press('Enter')
  await expect(page.getByText('Not now.')).toBeVisible()
  await expect(field).toHaveValue('Priya')
  await field.press('Enter')
  const named = page.getByRole('button', { name: 'Rename speaker Priya' })
  await expect(named).toHaveCount(3)

  // Two speakers with the same name couldn't be separated again, so the app asks first.
  const questions = answerDialogs(page, 'no')
  await named.first().click()
  await field.fill('Speaker 1')
  await field.press('Enter')
  await expect(page.getByText('Choose another name.')).toBeVisible()
  await panel(page).getByRole('heading', { name: 'Transcript' }).click()
  await field.press('Escape')
  await expect(named).toHaveCount(3)
  expect(questions).toEqual(['“Speaker 1” is already a speaker here. Merge the two?'])
})

test('only a response can deny access to Meeting Notes, and a failed check can be repeated', async ({
  page,
  service,
}) => {
  await service.stageResponse('GET /api/meetings/access', {
    status: 500,
    body: { error: 'Out of order.' },
  })
  await page.goto('/?openMeetingNotes=1')
  await expect(panel(page).getByRole('alert')).toContainText('Out of order.')
  await press(page, 'Try again')
  await page.getByRole('searchbox').fill('nothing')
  await expect(page.getByText('No meetings yet')).toBeVisible()
  expect(await service.getRequests('GET /api/meetings/access')).toHaveLength(2)

  await service.signIn({ user: { id: 14 } })
  await page.goto('/?openMeetingNotes=1')
  await expect(page.getByText('Meeting Notes is not available here')).toBeVisible()
  await expect(page.getByText('Import from Zoom, Teams or Meet')).toBeHidden()
})

test('meeting details that couldn’t be saved are kept, and someone else’s notes aren’t overwritten', async ({
  page,
  service,
}) => {
  await openMeeting(page, /Milton Bakery gutters/)
  await press(page, 'Edit')
  const { meetings } = await service.request<{ meetings: { id: number; title: string }[] }>(
    'GET /api/meetings',
  )
  const { id } = meetings.find(({ title }) => title.startsWith('Milton Bakery gutters'))!
  await service.request(`PATCH /api/meetings/${id}`, { notes: 'Copper was fine with her.' })
  const client = page.getByLabel('Client')
  await client.fill('Milton & Sons')
  await service.stageResponse('PATCH /api/meetings/*', { status: 500, body: { error: 'Not now.' } })
  await press(page, 'Save')
  await expect(page.getByRole('alert')).toContainText('Not now.')
  await expect(client).toHaveValue('Milton & Sons')
  await press(page, 'Save')
  await expect(panel(page).getByText('Milton & Sons')).toBeVisible()
  await expect(panel(page).getByText('Copper was fine with her.')).toBeVisible()
  // The list shows the change before it is reloaded.
  await service.stageResponse('GET /api/meetings', { hold: 'late' })
  await press(page, 'Back to Meeting Notes')
  const row = page.getByRole('listitem').filter({ hasText: 'Milton Bakery gutters' })
  await expect(row).toContainText('Milton & Sons')
  await service.release('late')
})

test('completing the title while a meeting is being created doesn’t create a second one', async ({
  page,
  service,
}) => {
  await page.goto('/?openMeetingNotes=1')
  await press(page, 'New Meeting')
  await page.getByLabel('Meeting title').click()
  await service.stageResponse('POST /api/meetings', { hold: 'first' })
  await page.keyboard.type('Roof tal\n')
  await page.keyboard.type('k\n')
  await service.release('first')
  await expect(panel(page).getByRole('button', { name: 'Record' })).toBeVisible()
  const titles = (await uploads(service)).map(({ title }) => title)
  expect(titles.filter((title) => title.startsWith('Roof tal'))).toEqual(['Roof talk'])
})

test('starting a recording cancels leaving the meeting after a pending save', async ({
  page,
  service,
}) => {
  await create(page, 'Roof talk')
  await press(page, 'Edit')
  await page.getByLabel('Client').fill('Milton & Sons')
  await service.stageResponse('PATCH /api/meetings/*', { hold: 'slow' })
  await press(page, 'Save')
  await press(page, 'Back to Meeting Notes')
  await expect(panel(page).getByText('Saving your changes first…')).toBeVisible()
  await press(page, 'Record')
  await expect(page.getByRole('button', { name: /^Stop/ })).toBeVisible()
  await service.release('slow')
  await expect(panel(page).getByText('Milton & Sons')).toBeVisible()
  await expect(page.getByRole('button', { name: /^Stop/ })).toBeVisible()
})

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })

  test('the instructions for importing a recording stay open next to a meeting', async ({
    page,
  }) => {
    await page.goto('/?openMeetingNotes=1')
    await page.getByText('Import from Zoom, Teams or Meet').click()
    await page.getByText('Bring a Zoom recording').click()
    const steps = page.getByRole('heading', { name: 'Choose this file' })
    await expect(steps).toBeVisible()
    await press(page, /^Safety training/)
    await expect(panel(page).getByRole('button', { name: 'Record' })).toBeVisible()
    await expect(steps).toBeVisible()
  })
})
