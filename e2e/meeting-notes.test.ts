/*
 * Drives the Meeting Notes panel in a browser and checks that recordings, edits and open forms
 * survive requests that fail, stall or finish after the user has moved on. The tests load the
 * panel by URL, act on it through accessible roles, labels and texts, and use the service fixture
 * to decide how a request is answered. A response has to be staged before the click that sends its
 * request. A held one stays pending until release is called with the same name, which lets a test
 * fit user actions between request and answer.
 */
import type { Page } from '@playwright/test'
import { expect, test, type ServiceControl } from './app.ts'
import { getReactRendersDuring, startRecordingComponentRenders } from './renders.ts'
import { answerBrowserDialogs } from './user.ts'

/**
 * A string matches every button whose accessible name contains it, ignoring case, and the click
 * throws if several buttons match. Callers therefore pass an anchored pattern where a name has a
 * changing part or could be ambiguous.
 */
const clickMatchingButton = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).click()
const getPanel = (page: Page) => page.getByRole('region', { name: 'Meeting Notes', exact: true })

/**
 * Resolves as soon as the click is done, without waiting for the meeting to appear, so a caller
 * must wait for an element of the meeting itself.
 */
async function openMeeting(page: Page, title: string | RegExp) {
  await page.goto('/?openMeetingNotes=1')
  await clickMatchingButton(page, title)
}

async function createMeeting(page: Page, title: string) {
  await page.goto('/?openMeetingNotes=1')
  await clickMatchingButton(page, 'New Meeting')
  await page.getByLabel('Meeting title').fill(title)
  await clickMatchingButton(page, 'Create Meeting')
  // The Record button is the sign that the meeting exists and is open. Callers go on to record,
  // upload or look the meeting up by title, which would be too early without this wait.
  await expect(getPanel(page).getByRole('button', { name: 'Record' })).toBeVisible()
}

/**
 * Asks the service instead of reading the page, so a test can check what was stored and not just
 * what is displayed.
 */
const getMeetings = async (service: ServiceControl) =>
  (
    await service.request<{ meetings: { audio_path: string; title: string }[] }>(
      'GET /api/meetings',
    )
  ).meetings

test('a meeting can be recorded, uploaded, transcribed and analyzed', async ({ page, service }) => {
  await createMeeting(page, 'Roof talk')
  // Refuses the microphone exactly once: the replacement puts the original function back before it
  // rejects, so the second click on Record gets a real stream. It has to be installed after
  // createMeeting, because the page load in there would wipe it out. The bind keeps mediaDevices
  // as the receiver, which the browser's function insists on.
  await page.evaluate(() => {
    const { mediaDevices } = navigator
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = () => {
      mediaDevices.getUserMedia = open
      return Promise.reject(new DOMException('Refused', 'NotAllowedError'))
    }
  })
  await clickMatchingButton(page, 'Record')
  await expect(getPanel(page).getByRole('alert')).toContainText('Microphone access was denied.')
  await clickMatchingButton(page, 'Record')
  // The lookahead rejects 0:00 and 0:01, so “Stop (0:01)” doesn't match but “Stop (0:02)” does.
  // The test thereby waits until about two seconds have been recorded before it goes on.
  await expect(page.getByRole('button', { name: /^Stop \((?!0:0[01]\))/ })).toBeVisible()
  // During a recording, going back within the panel is rejected.
  await clickMatchingButton(page, 'Back to Meeting Notes')
  await expect(getPanel(page).getByRole('alert')).toContainText(
    'Stop recording and finish uploading',
  )
  await clickMatchingButton(page, 'Dismiss error')

  // Only the first upload is meant to fail. The recording must outlast that failure, because
  // “Retry upload” has nothing else to send.
  await service.stageResponse('POST /api/meetings/*', { drop: true })
  await clickMatchingButton(page, /^Stop/)
  await expect(page.getByText('Your recording is still here.')).toBeVisible()
  await clickMatchingButton(page, 'Retry upload')
  await expect(getPanel(page).getByText(/^recording_\d+\.webm/)).toBeVisible()
  await clickMatchingButton(page, 'Transcribe')
  // The waiting text is checked before finishJobs is called, so the job can't complete first and
  // make the text vanish unseen. The analysis below follows the same order.
  await expect(page.getByText('Queued...')).toBeVisible()
  await service.finishJobs()
  await clickMatchingButton(page, 'Analyze with AI')
  await expect(page.getByText('Quorvin is analyzing')).toBeVisible()
  await service.finishJobs()
  await expect(
    page.getByText(/^The local service can’t hear.* Work on the Harbor Street roof starts/),
  ).toBeVisible()
  await expect(getPanel(page).getByRole('link', { name: 'Export' })).toBeVisible()
})

test('if Meeting Notes is closed during a recording, the recording is kept until it is uploaded', async ({
  page,
  service,
}) => {
  // The listener must be in place before the panel is left: Playwright dismisses a dialog nobody
  // listens for, which would answer “no” to leaving. The returned array is filled as dialogs
  // appear, so it can be polled later.
  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await createMeeting(page, 'Yard talk')
  await clickMatchingButton(page, 'Record')
  await expect(page.getByRole('button', { name: /^Stop \((?!0:0[01]\))/ })).toBeVisible()
  // Leaving the panel stops the recording and uploads it, so the failure is staged before the
  // first menu click.
  await service.stageResponse('POST /api/meetings/*', {
    status: 503,
    body: { error: 'Storage is full.' },
  })
  // Opening another tool closes the panel as well.
  await clickMatchingButton(page, 'Open tools')
  await clickMatchingButton(page, 'CLIENT & PROJECT WORK')
  await clickMatchingButton(page, 'Service Requests')
  await expect(getPanel(page)).toBeHidden()
  // The second dialog depends on the failed upload and may come after the panel has gone, hence
  // the poll. The order matters in the comparison below: first the question about leaving, then
  // the report of the failure.
  await expect.poll(() => dialogTexts).toHaveLength(2)
  expect(dialogTexts).toEqual([
    'Leave Meeting Notes? You’ll lose unsaved edits, and any recording will stop.',
    expect.stringMatching(/^Storage is full\. Your recording is safe/),
  ])
  // Reopens the panel through the menu and not by URL, so the page isn't reloaded between the
  // failed upload and the retry.
  await clickMatchingButton(page, 'Open tools')
  await clickMatchingButton(page, 'Meeting Notes')
  await expect(page.getByText('Your recording is still here.')).toBeVisible()
  await clickMatchingButton(page, 'Retry upload')
  await expect(getPanel(page).getByText(/^recording_/)).toBeVisible()
  expect(
    (await getMeetings(service)).find(({ title }) => title === 'Yard talk')?.audio_path,
  ).toBeTruthy()
})

test('if a meeting is deleted during its recording, the recording can still be saved to the device or discarded', async ({
  page,
  service,
}) => {
  answerBrowserDialogs(page, 'yes')
  await createMeeting(page, 'Yard talk')
  await clickMatchingButton(page, 'Record')
  await expect(page.getByRole('button', { name: /^Stop \((?!0:0[01]\))/ })).toBeVisible()
  // Deletes the meeting straight through the service, so the page still shows it as being
  // recorded. The id isn't visible in the page and is looked up by title.
  const { meetings } = await service.request<{ meetings: { id: number; title: string }[] }>(
    'GET /api/meetings',
  )
  const { id } = meetings.find(({ title }) => title === 'Yard talk')!
  await service.request(`DELETE /api/meetings/${id}`)
  await clickMatchingButton(page, 'Open tools')
  await clickMatchingButton(page, 'CLIENT & PROJECT WORK')
  await clickMatchingButton(page, 'Service Requests')
  await expect(getPanel(page)).toBeHidden()
  // Makes the access check fail when the panel is reopened. The kept recording must be offered
  // even then, since it can be saved or discarded without the meeting list.
  await service.stageResponse('GET /api/meetings/access', {
    status: 503,
    body: { error: 'Out of order.' },
  })
  await clickMatchingButton(page, 'Open tools')
  await clickMatchingButton(page, 'Meeting Notes')
  // Starts listening before the click and is awaited after it. Awaiting it here would block
  // forever, and listening after the click could miss the event.
  const download = page.waitForEvent('download')
  await clickMatchingButton(page, 'Save to device')
  expect((await download).suggestedFilename()).toMatch(/^recording_/)
  await clickMatchingButton(page, 'Discard')
  await clickMatchingButton(page, 'Try again')
  await clickMatchingButton(page, 'Back to Meeting Notes')
  await expect(page.getByRole('searchbox')).toBeVisible()
})

test('an uploaded recording of a meeting is shown even if the meeting can’t be reloaded', async ({
  page,
  service,
}) => {
  await createMeeting(page, 'Yard talk')
  // Fails up to 20 reads, so that repeated attempts to reload the meeting fail too. The file name
  // and the enabled Transcribe button then can't depend on a successful reload.
  await service.stageResponse('GET /api/meetings/*', { status: 500, times: 20 })
  const chooser = page.waitForEvent('filechooser')
  await clickMatchingButton(page, 'Upload File')
  // The file is 5000 bytes of the value 1. It isn't playable audio, but the test only needs
  // something to upload.
  await (
    await chooser
  ).setFiles({ name: 'yard.mp3', mimeType: 'audio/mpeg', buffer: Buffer.alloc(5000, 1) })
  await expect(getPanel(page).getByText('yard.mp3')).toBeVisible()
  await expect(getPanel(page).getByRole('button', { name: 'Transcribe' })).toBeEnabled()
})

test('deleting a meeting doesn’t close the form for a new meeting that was opened in the meantime', async ({
  page,
  service,
}) => {
  answerBrowserDialogs(page, 'yes')
  await openMeeting(page, /Monday round/)
  // Keeps the deletion pending while the user goes back and starts a new meeting.
  await service.stageResponse('DELETE /api/meetings/*', { hold: 'deleted' })
  await clickMatchingButton(page, 'Delete meeting')
  await clickMatchingButton(page, 'Back to Meeting Notes')
  await clickMatchingButton(page, 'New Meeting')
  await page.getByLabel('Meeting title').fill('Yard talk')
  // The deletion completes while the form is filled in. If that led back to the list, the form
  // would be gone and “Create Meeting” couldn't be clicked.
  await service.release('deleted')
  await clickMatchingButton(page, 'Create Meeting')
  await expect(getPanel(page).getByRole('button', { name: 'Record' })).toBeVisible()
})

test('if deleting a meeting fails after the user has left it, a dialog names the meeting', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await openMeeting(page, /^Safety training/)
  // Combines a failure with a hold: the error reaches the page only on release, when another
  // meeting is already open.
  await service.stageResponse('DELETE /api/meetings/*', {
    status: 500,
    body: { error: 'Not just now.' },
    hold: 'deletion',
  })
  await clickMatchingButton(page, 'Delete meeting')
  await clickMatchingButton(page, 'Back to Meeting Notes')
  await clickMatchingButton(page, /^Monday round/)
  // Waits until the other meeting is shown. Releasing earlier could deliver the error while the
  // first one is still open, which is a different case.
  await expect(getPanel(page).getByRole('heading', { name: 'Monday round' })).toBeVisible()
  await service.release('deletion')
  await expect.poll(() => dialogTexts.at(-1)).toBe('Safety training: Not just now.')
  // The error belongs to the meeting that was left, so the panel of the open one must stay free of
  // it.
  await expect(getPanel(page).getByRole('alert')).toHaveCount(0)
})

test('renaming a speaker in one line of a transcript changes the name in all lines', async ({
  page,
  service,
}) => {
  await startRecordingComponentRenders(page)
  await openMeeting(page, /Monday round/)
  const speakers = page.getByRole('button', { name: 'Rename speaker Speaker 2' })
  await expect(speakers).toHaveCount(3)
  // Counts from zero, so this is the middle one of the three lines. The new name has to reach a
  // line before it and a line after it.
  await speakers.nth(1).click()
  const field = page.getByRole('textbox', { name: 'Speaker name' })
  await expect(field).toBeFocused()
  // Typing in the name field must not render the whole transcript again, so the transcript
  // component may not be among those rendered during this key press.
  const renders = await getReactRendersDuring(page, () => field.press('P'))
  expect(renders).not.toContain('qv-meeting-transcript')
  await service.stageResponse('PATCH /api/meetings/*', { status: 500, body: { error: 'Not now.' } })
  await field.fill('Priya')
  await field.press('Enter')
  await expect(page.getByText('Not now.')).toBeVisible()
  // After the failure the field stays open with the typed name, so a second Enter is enough to
  // send it again.
  await expect(field).toHaveValue('Priya')
  await field.press('Enter')
  const named = page.getByRole('button', { name: 'Rename speaker Priya' })
  await expect(named).toHaveCount(3)

  // Two speakers with the same name can't be separated again, so the app asks for confirmation.
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await named.first().click()
  await field.fill('Speaker 1')
  await field.press('Enter')
  await expect(page.getByText('Choose another name.')).toBeVisible()
  // Clicking the heading takes the focus out of the field while the refused name is still in it.
  // The single entry expected in dialogTexts shows that neither this nor Escape asks about merging
  // a second time.
  await getPanel(page).getByRole('heading', { name: 'Transcript' }).click()
  await field.press('Escape')
  await expect(named).toHaveCount(3)
  expect(dialogTexts).toEqual(['“Speaker 1” is already a speaker here. Merge the two?'])
})

test('if checking the access to Meeting Notes fails, an error is shown instead of “not available”', async ({
  page,
  service,
}) => {
  await service.stageResponse('GET /api/meetings/access', {
    status: 500,
    body: { error: 'Out of order.' },
  })
  await page.goto('/?openMeetingNotes=1')
  await expect(getPanel(page).getByRole('alert')).toContainText('Out of order.')
  await clickMatchingButton(page, 'Try again')
  await page.getByRole('searchbox').fill('nothing')
  await expect(page.getByText('No meetings yet')).toBeVisible()
  // One request is the failed check on loading, the other comes from “Try again”.
  expect(await service.getRequests('GET /api/meetings/access')).toHaveLength(2)

  await service.signIn({ user: { id: 14 } })
  await page.goto('/?openMeetingNotes=1')
  await expect(page.getByText('Meeting Notes is not available here')).toBeVisible()
  // toBeHidden also passes for an element that hasn't been rendered yet, so it's checked after the
  // message has appeared.
  await expect(page.getByText('Import from Zoom, Teams or Meet')).toBeHidden()
})

test('meeting details that couldn’t be saved are kept, and a colleague’s notes aren’t overwritten', async ({
  page,
  service,
}) => {
  await openMeeting(page, /Milton Bakery gutters/)
  await clickMatchingButton(page, 'Edit')
  const { meetings } = await service.request<{ meetings: { id: number; title: string }[] }>(
    'GET /api/meetings',
  )
  const { id } = meetings.find(({ title }) => title.startsWith('Milton Bakery gutters'))!
  // Changes the notes while the edit form is already open with the older ones. If Save sent all
  // fields instead of the edited client, it would put the older notes back.
  await service.request(`PATCH /api/meetings/${id}`, { notes: 'Copper was fine with her.' })
  const client = page.getByLabel('Client')
  await client.fill('Milton & Sons')
  await service.stageResponse('PATCH /api/meetings/*', { status: 500, body: { error: 'Not now.' } })
  await clickMatchingButton(page, 'Save')
  await expect(page.getByRole('alert')).toContainText('Not now.')
  await expect(client).toHaveValue('Milton & Sons')
  await clickMatchingButton(page, 'Save')
  await expect(getPanel(page).getByText('Milton & Sons')).toBeVisible()
  await expect(getPanel(page).getByText('Copper was fine with her.')).toBeVisible()
  // The list must show the change before it is reloaded.
  await service.stageResponse('GET /api/meetings', { hold: 'late' })
  await clickMatchingButton(page, 'Back to Meeting Notes')
  const row = page.getByRole('listitem').filter({ hasText: 'Milton Bakery gutters' })
  await expect(row).toContainText('Milton & Sons')
  await service.release('late')
})

test('typing more of the title while a meeting is being created doesn’t create a second meeting', async ({
  page,
  service,
}) => {
  await page.goto('/?openMeetingNotes=1')
  await clickMatchingButton(page, 'New Meeting')
  // Gives the field the focus, which the keyboard calls below depend on because they name no
  // target.
  await page.getByLabel('Meeting title').click()
  await service.stageResponse('POST /api/meetings', { hold: 'first' })
  // The line break presses Enter and submits “Roof tal” while the answer is held. The next line
  // adds a letter and submits again, now with “Roof talk”.
  await page.keyboard.type('Roof tal\n')
  await page.keyboard.type('k\n')
  await service.release('first')
  await expect(getPanel(page).getByRole('button', { name: 'Record' })).toBeVisible()
  const titles = (await getMeetings(service)).map(({ title }) => title)
  // The shared beginning catches both mistakes: a second meeting would give two titles, and a lost
  // last letter would leave “Roof tal”.
  expect(titles.filter((title) => title.startsWith('Roof tal'))).toEqual(['Roof talk'])
})

test('starting a recording keeps the meeting open, even if the user has clicked “Back” immediately before', async ({
  page,
  service,
}) => {
  await createMeeting(page, 'Roof talk')
  await clickMatchingButton(page, 'Edit')
  await page.getByLabel('Client').fill('Milton & Sons')
  // Holds the save, so that “Back” has to wait for it and Record can be clicked during that wait.
  await service.stageResponse('PATCH /api/meetings/*', { hold: 'slow' })
  await clickMatchingButton(page, 'Save')
  await clickMatchingButton(page, 'Back to Meeting Notes')
  await expect(getPanel(page).getByText('Saving your changes first…')).toBeVisible()
  await clickMatchingButton(page, 'Record')
  await expect(page.getByRole('button', { name: /^Stop/ })).toBeVisible()
  await service.release('slow')
  // Shows that the held save has gone through. Only then does the last check prove that the
  // earlier click on “Back” is no longer carried out.
  await expect(getPanel(page).getByText('Milton & Sons')).toBeVisible()
  await expect(page.getByRole('button', { name: /^Stop/ })).toBeVisible()
})

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })

  test('on a phone, the instructions for importing a recording stay open when a meeting is opened', async ({
    page,
  }) => {
    await page.goto('/?openMeetingNotes=1')
    await page.getByText('Import from Zoom, Teams or Meet').click()
    await page.getByText('Bring a Zoom recording').click()
    // A locator is looked up anew at each use, so the last check examines the page as it is after
    // the meeting has opened.
    const steps = page.getByRole('heading', { name: 'Choose this file' })
    await expect(steps).toBeVisible()
    await clickMatchingButton(page, /^Safety training/)
    await expect(getPanel(page).getByRole('button', { name: 'Record' })).toBeVisible()
    await expect(steps).toBeVisible()
  })
})
