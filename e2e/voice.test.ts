import type { Page } from '@playwright/test'
import { expect, test, type ServiceControl } from './app.ts'
import {
  answerBrowserDialogs,
  getAssistantAnswers,
  openToolFromMenu,
  clickButton,
  getUserMessages,
  sendMessage,
} from './user.ts'

const getMicrophoneButton = (page: Page) => page.getByRole('button', { name: 'Voice input' })

/** Returns the area that shows the status of a spoken answer, and contains its buttons. */
const getVoiceStatus = (page: Page) =>
  page.getByRole('status').filter({ has: page.getByRole('button') })

/** Turns on spoken answers for messages that are sent from now on. */
async function turnVoiceOn(page: Page) {
  await clickButton(page, 'Enable voice response')
  await expect(page.getByRole('button', { name: /^Voice response ON/ })).toBeVisible()
}

/**
 * Records and sends a message. The recording takes a second, because very short ones are ignored.
 */
async function sendVoiceMessage(page: Page, duringRecording = async () => {}) {
  await getMicrophoneButton(page).click()
  const finish = page.getByRole('button', { name: /Stop recording|Finish & Send/ }).last()
  await expect(finish).toBeVisible()
  await duringRecording()
  await page.waitForTimeout(1000)
  await finish.click()
}

test('a spoken message is sent as text, together with the emotion that was detected in the voice', async ({
  page,
  service,
}) => {
  const endpoint = 'wss://emotion.example/stream'
  await service.stageResponse('GET /api/hume/access-token', { body: { api_key: 'k', endpoint } })
  let isConnected = false
  await page.routeWebSocket(/emotion\.example/, (socket) => {
    isConnected = true
    const emotions = [{ name: 'Joy', score: 0.5 }]
    socket.onMessage(() =>
      socket.send(JSON.stringify({ prosody: { predictions: [{ emotions }] } })),
    )
  })
  await page.goto('/')
  await sendVoiceMessage(page, () => expect.poll(() => isConnected).toBe(true))
  await expect(getUserMessages(page)).toHaveText(/can’t hear.* What is on my list for today\?$/)
  await expect(getMicrophoneButton(page)).toBeEnabled()
  await expect(getAssistantAnswers(page)).toContainText('Here’s your list')

  const [transcription] = await service.getRequests('POST /api/transcribe')
  const fields = Object.fromEntries(transcription!.body as [string, unknown][])
  expect(fields['audio']).toMatchObject({ name: 'recording.webm' })
  const getSentFields = async () =>
    (await service.getRequests('POST /api/v2/chat/send')).at(-1)?.body
  await expect.poll(getSentFields).toContainEqual(['voice_turn_id', fields['voice_turn_id']])
  expect(await getSentFields()).toContainEqual(['conversation_mode', 'voice'])
  const emotion = Object.fromEntries((await getSentFields()) as [string, string][])['vocal_emotion']
  expect(JSON.parse(emotion!)).toMatchObject({ prosody: { joy: 0.5 } })
})

test('a voice message that can’t be transcribed isn’t sent, and can be retried', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await service.stageResponse('POST /api/transcribe', { status: 503 })
  await page.goto('/')
  await sendVoiceMessage(page)
  await expect
    .poll(() => dialogTexts)
    .toEqual(['Your message could not be transcribed. Please try again.'])
  await expect(getMicrophoneButton(page)).toBeEnabled()
  await expect(getUserMessages(page)).toHaveCount(0)
  await page.getByRole('button', { name: 'Retry transcription' }).click()
  await expect(getUserMessages(page)).toHaveText(/can’t hear.* What is on my list for today\?$/)
})

test('next to an open panel, a voice recording can be canceled, and a failed one can be retried', async ({
  page,
  service,
}) => {
  await service.stageResponse('POST /api/transcribe', { status: 503 })
  await page.goto('/?openDailyTasks=1')
  await expect(page.getByRole('heading', { name: 'Daily Tasks' })).toBeVisible()
  await turnVoiceOn(page)
  await getMicrophoneButton(page).click()
  await expect(page.getByRole('button', { name: 'Stop recording' })).toBeVisible()
  await page.getByRole('button', { name: 'Cancel recording' }).click()
  await expect(getMicrophoneButton(page)).toBeFocused()
  expect(await service.getRequests('POST /api/transcribe')).toEqual([])

  await sendVoiceMessage(page)
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(getUserMessages(page)).toHaveText(/can’t hear.* What is on my list for today\?$/)
})

test('the controls of a voice recording stay visible until it ends, whatever else the user does', async ({
  page,
  service,
}) => {
  await page.setViewportSize({ width: 960, height: 800 })
  await page.goto('/?openDailyTasks=1')
  await turnVoiceOn(page)
  await getMicrophoneButton(page).click()
  const finish = page.getByRole('button', { name: 'Stop recording' })
  await expect(finish).toBeVisible()
  await sendMessage(page, 'demo json')
  await expect(getAssistantAnswers(page)).toContainText('Oak Lane')
  await page.getByRole('textbox', { name: 'Message' }).fill('Meanwhile')
  await expect(finish).toBeVisible()
  expect(
    await service.getRequests('POST /api/voice/speak'),
    'requests for speech during the recording',
  ).toEqual([])

  await clickButton(page, 'Open conversations')
  await clickButton(page, /^MY FOLDERS/)
  await clickButton(page, /^Marketing/)
  await expect(page.locator('main')).toHaveAttribute('data-view', 'folder')
  await clickButton(page, 'Cancel recording')
  await expect(page.getByRole('textbox', { name: 'Message' })).toBeHidden()
})

const getStopSpeakingButton = (page: Page) =>
  page.getByRole('button', { name: 'Stop speaking' }).first()

test('an answer is read aloud while it streams in, and can be read aloud again', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await turnVoiceOn(page)
  await service.stageResponse('POST /api/voice/speak', { hold: 'speech' })
  await sendMessage(page, 'demo stream')
  await expect(page.getByText('Preparing')).toBeVisible()
  await service.release('speech')
  await expect(getStopSpeakingButton(page)).toBeVisible()
  await expect(getStopSpeakingButton(page)).toBeHidden()
  const parts = (await service.getRequests('POST /api/voice/speak')).map(
    ({ body }) => body as SpeechOrder,
  )
  expect(parts.length).toBeGreaterThan(1)
  expect(parts.map(({ text }) => text).join(' ')).toContain('call back before two. The shingles')
  expect(await service.getRequests('POST /api/voice/timing')).toHaveLength(1)

  const badge = page.getByText('Speaking', { exact: true })
  await sendMessage(page, 'demo json')
  await expect(badge).toBeVisible()
  await page.getByRole('button', { name: 'Read Aloud' }).first().click()
  await expect(badge).toBeHidden()
  await expect(getStopSpeakingButton(page)).toBeVisible()
  await expect(badge).toBeHidden()
  await page.getByRole('button', { name: 'Stop Reading' }).click()
  await expect(getStopSpeakingButton(page)).toBeHidden()
  await expect(page.getByRole('button', { name: 'Read Aloud' })).toHaveCount(2)
})

interface SpeechOrder {
  text: string
}

const PHONE = { width: 390, height: 800 }
const getSpokenTexts = async (service: ServiceControl) =>
  (await service.getRequests('POST /api/voice/speak')).map(({ body }) => (body as SpeechOrder).text)

test('on a phone, the user can record a message, hear the progress of the answer, and stop the answer', async ({
  page,
  service,
}) => {
  await page.setViewportSize(PHONE)
  await page.clock.install()
  await page.addInitScript(() => {
    const { mediaDevices } = navigator
    const openStream = mediaDevices.getUserMedia.bind(mediaDevices)
    const tracks: MediaStreamTrack[] = []
    mediaDevices.getUserMedia = async (constraints) => {
      const stream = await openStream(constraints)
      tracks.push(...stream.getTracks())
      return stream
    }
    Object.assign(window, {
      isListening: () => tracks.some((track) => track.readyState === 'live'),
    })
  })
  const isListening = () =>
    page.evaluate(() => (window as unknown as { isListening(): boolean }).isListening())
  const voiceDialog = page.getByRole('dialog', { name: 'Voice conversation' })
  await service.stageResponse('POST /api/transcribe', {
    body: { success: true, text: 'demo long' },
  })
  await page.goto('/')
  await turnVoiceOn(page)

  await getMicrophoneButton(page).click()
  await expect(voiceDialog).toContainText(/Recording 0:0\d/)
  expect(await isListening()).toBe(true)
  // Discarding a longer recording asks for confirmation.
  await page.clock.fastForward(10_000)
  const dialogTexts = answerBrowserDialogs(page, ['no', 'yes'])
  await page.keyboard.press('Escape')
  await expect.poll(() => dialogTexts).toEqual(['Discard this recording?'])
  await expect(voiceDialog).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(voiceDialog).toBeHidden()
  expect(await isListening()).toBe(false)
  expect(await service.getRequests('POST /api/transcribe')).toEqual([])

  await getMicrophoneButton(page).click()
  await expect(voiceDialog).toContainText(/Recording 0:0[1-9]/)
  await voiceDialog.getByRole('button', { name: 'Finish & Send' }).click()
  await expect(getVoiceStatus(page)).toContainText('Giving that some thought.')
  await expect.poll(() => getSpokenTexts(service)).toEqual(['Giving that some thought.'])
  await expect(getVoiceStatus(page)).toContainText('Checking your calendar…')
  await expect.poll(() => getSpokenTexts(service)).toHaveLength(2)
  await page.getByRole('button', { name: 'Stop response' }).click()
  await expect(getMicrophoneButton(page)).toBeVisible()
  await expect(page.getByRole('button', { name: 'Enable voice response' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Stop current response' })).toBeHidden()
  expect(await isListening()).toBe(false)
})

test('on a phone, other tools can be used while the audio of a spoken answer is being prepared', async ({
  page,
  service,
}) => {
  await page.setViewportSize(PHONE)
  await service.stageResponse('POST /api/voice/speak', { hold: 'speech', times: 20 })
  await page.goto('/')
  await turnVoiceOn(page)
  await page.getByRole('textbox', { name: 'Message' }).fill('demo json')
  await clickButton(page, 'Send message')
  await expect(getVoiceStatus(page)).toContainText('Your answer is ready.')
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Continue in text' })).toBeFocused()
  await openToolFromMenu(page, 'MY WORKSPACE', 'Daily Tasks')
  await clickButton(page, /^Complete: Call Dana/)
  await clickButton(page, 'Close Daily Tasks')
  await clickButton(page, 'Continue in text')
  await expect(getVoiceStatus(page)).toBeHidden()

  await clickButton(page, 'Read Aloud')
  await clickButton(page, 'Continue in text')
  await expect(page.getByRole('button', { name: 'Read Aloud' })).toBeFocused()
})

for (const size of [PHONE, { width: 1400, height: 800 }])
  test(`if an answer can’t be read aloud, the user can continue in text (${size.width} px)`, async ({
    page,
    service,
  }) => {
    await page.setViewportSize(size)
    await service.stageResponse('POST /api/voice/speak', { status: 503, times: 20 })
    await page.goto('/')
    await turnVoiceOn(page)
    await sendVoiceMessage(page)
    await expect(getVoiceStatus(page)).toContainText('The voice response could not be prepared.')
    await page.getByRole('button', { name: 'Continue in text' }).click()
    await expect(getVoiceStatus(page)).toBeHidden()
    await expect(getAssistantAnswers(page)).toContainText('Here’s your list')
  })

test('an error is shown if the voices for spoken answers can’t be loaded or played', async ({
  page,
  service,
}) => {
  await service.stageResponse('GET /api/voice/voices', { status: 500, times: 2 })
  await service.stageResponse('POST /api/voice/speak', { status: 503 })
  await page.goto('/')
  await turnVoiceOn(page)
  await page.getByRole('button', { name: 'Voice settings' }).click()
  await page.getByRole('button', { name: 'Try again' }).click()
  await page.getByRole('button', { name: 'Test' }).first().click()
  await expect(page.getByRole('alert')).toHaveText('This voice can’t be played right now.')
})

test('another voice for spoken answers can be tested and selected, and is still selected after a reload', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await turnVoiceOn(page)
  await page.getByRole('button', { name: 'Voice settings' }).click()
  const settings = page.getByRole('dialog', { name: 'Voice Settings' })
  const marlow = settings.getByRole('listitem').filter({ hasText: 'Marlow' })

  await service.stageResponse('POST /api/voice/speak', { hold: 'sample' })
  await marlow.getByRole('button', { name: 'Test' }).click()
  await marlow.getByRole('button', { name: 'Stop' }).click()
  await service.release('sample')
  await marlow.getByRole('button', { name: 'Test' }).click()
  await expect(settings.getByRole('button', { name: 'Stop' })).toHaveCount(1)
  await expect(settings.getByRole('button', { name: 'Test' })).toHaveCount(3)

  await marlow.getByRole('button', { name: 'Marlow' }).click()
  await settings.getByRole('button', { name: 'Save' }).click()
  await expect(settings).toBeHidden()
  await page.reload()
  await turnVoiceOn(page)
  await sendMessage(page, 'demo json')
  await expect
    .poll(async () => (await service.getRequests('POST /api/voice/speak')).at(-1)?.body)
    .toMatchObject({ text: expect.stringContaining('Oak Lane'), voice: 'marlow' })
})
