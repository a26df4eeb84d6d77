import { expect, test } from 'vitest'
import {
  advanceTimers,
  setUpFakeServiceForTests,
  type ReceivedRequest,
} from '../../engine/fakeService.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import { createFakeVoice } from './fakeVoice.ts'

const context = setUpFakeServiceForTests()

const createSoundResponse = ({ json }: ReceivedRequest) =>
  new Response(String(json['text']), { headers: { 'Content-Type': 'audio/wav' } })
const getSpeechRequests = () => context.service.getRequests('POST /api/voice/speak')

/** Lets the test respond to each speech request separately, in any order. */
function holdSpeechRequests() {
  const waiting: { text: string; answer: () => void; fail: () => void }[] = []
  context.service.on(
    'POST /api/voice/speak',
    (request) =>
      new Promise((resolve) =>
        waiting.push({
          text: String(request.json['text']),
          answer: () => resolve(createSoundResponse(request)),
          fail: () => resolve(new Response('<html>', { headers: { 'Content-Type': 'text/html' } })),
        }),
      ),
  )
  return waiting
}

const createSentence = (name: string) => `${name} ${'word '.repeat(20)}ends. `

/** Starts an answer that will be read aloud. */
function startAnswer(setting = createFakeVoice()) {
  setting.voice.setVoiceResponse(true)
  setting.voice.port.begin('m-a', 'turn-1')
  return setting
}

test('speech is requested for three parts at a time and played in the order of the text', async () => {
  const speechRequests = holdSpeechRequests()
  const { voice, getPlayedTexts, playLastToEnd } = startAnswer()
  for (const name of ['One', 'Two', 'Three', 'Four']) voice.port.feed(createSentence(name), false)
  voice.port.feed('', true)
  await advanceTimers(0)
  expect(speechRequests.map(({ text }) => text.split(' ')[0])).toEqual(['One', 'Two', 'Three'])
  speechRequests[2]!.answer()
  await advanceTimers(0)
  expect(speechRequests).toHaveLength(4)
  expect(await getPlayedTexts()).toEqual([])
  speechRequests[1]!.fail()
  speechRequests[0]!.answer()
  speechRequests[3]!.answer()
  await advanceTimers(0)
  for (let count = 0; count < 3; count++) playLastToEnd()
  expect((await getPlayedTexts()).map((text) => text.split(' ')[0])).toEqual([
    'One',
    'Three',
    'Four',
  ])
  expect(voice.status.phase).toBe('playing')
  expect(voice.getState().isSpeaking).toBe(false)
  expect(context.service.getRequests('POST /api/voice/timing')).toHaveLength(1)
  expect(getSpeechRequests()[0]!.json).toMatchObject({ voice_turn_id: 'turn-1', thread_id: 7 })
})

test('after speech was stopped, audio that arrives later isn’t played', async () => {
  const speechRequests = holdSpeechRequests()
  const { voice, sounds } = startAnswer()
  voice.port.feed(createSentence('One'), false)
  await advanceTimers(0)
  speechRequests[0]!.answer()
  await advanceTimers(0)
  voice.port.feed(createSentence('Two'), false)
  await advanceTimers(0)
  voice.stopSpeech()
  speechRequests[1]!.answer()
  voice.port.feed(createSentence('Three'), true)
  await advanceTimers(60_000)
  expect(sounds.map(({ isStopped }) => isStopped)).toEqual([true])
  expect(speechRequests).toHaveLength(2)
  expect(voice.status.phase).toBe('idle')
})

test('if no part of an answer can be spoken, the voice status shows why', async () => {
  context.service.on('POST /api/voice/speak', () => new Response('', { status: 500 }))
  const { voice } = startAnswer()
  voice.port.feed('Yes.', true)
  await advanceTimers(0)
  expect(voice.status.getPresentation(Date.now())).toEqual({
    status:
      'The voice response could not be prepared. Continue in text, then try Read Aloud again.',
    notice: null,
    failed: true,
  })
  voice.port.begin('m-a', null)
  voice.port.feed('', true)
  expect(voice.status.error).toContain('No playable voice response was received.')
})

test('while an answer is read aloud, a sound that doesn’t start playing is skipped after 30 seconds', async () => {
  context.service.on('POST /api/voice/speak', createSoundResponse)
  const { voice, sounds } = startAnswer()
  voice.port.feed(createSentence('One'), false)
  voice.port.feed(createSentence('Two'), true)
  await advanceTimers(29_000)
  expect(sounds).toHaveLength(1)
  await advanceTimers(1000)
  expect(sounds.map(({ isStopped }) => isStopped)).toEqual([true, false])
})

test('reading aloud ends with a notice if the last part of the speech can’t be loaded', async () => {
  const speechRequests = holdSpeechRequests()
  const { voice, alerts, playLastToEnd } = createFakeVoice()
  const message = { id: 'a', content: `${'x'.repeat(4400)}${'y'.repeat(4400)}zzz` }
  voice.readAloud(message)
  await advanceTimers(0)
  speechRequests[0]!.answer()
  await advanceTimers(0)
  expect(speechRequests).toHaveLength(2)
  playLastToEnd()
  speechRequests[1]!.fail()
  await advanceTimers(0)
  expect(alerts).toEqual([
    'Part of this answer could not be read aloud. The full text is available; try Read Aloud again.',
  ])
  expect(speechRequests).toHaveLength(2)
  expect(voice.getState().readingMessageId).toBeNull()
})

test('“Read Aloud” on another message switches to that message, and on the same message stops the reading', async () => {
  context.service.on('POST /api/voice/speak', createSoundResponse)
  const { voice, getPlayedTexts } = createFakeVoice()
  voice.readAloud({ id: 'a', content: 'First.' })
  voice.readAloud({ id: 'b', content: 'Second.' })
  await advanceTimers(0)
  expect(await getPlayedTexts()).toEqual(['Second.'])
  expect(voice.getState().readingMessageId).toBe('b')
  voice.readAloud({ id: 'b', content: 'Second.' })
  expect(voice.getState().readingMessageId).toBeNull()
})

test('a new answer isn’t spoken while another message is being read aloud', async () => {
  context.service.on('POST /api/voice/speak', createSoundResponse)
  const { voice, getPlayedTexts, playLastToEnd } = startAnswer()
  voice.readAloud({ id: 'a', content: 'Old.' })
  voice.port.feed('New.', true)
  voice.port.disconnected()
  voice.port.fail('The new one broke off.')
  await advanceTimers(0)
  playLastToEnd()
  expect(await getPlayedTexts()).toEqual(['Old.'])
  expect(voice.getState().readingMessageId).toBeNull()
})

test('“Stop response” stops the answer, unless an earlier message is being read aloud', async () => {
  const { voice, chat, state } = startAnswer()
  state.isSending = true
  voice.readAloud({ id: 'a', content: 'Old.' })
  voice.stopVoiceReply()
  expect(chat.stop).not.toHaveBeenCalled()
  voice.setVoiceResponse(true)
  voice.stopVoiceReply()
  expect(chat.stop).toHaveBeenCalledOnce()
  expect(voice.port.isOn()).toBe(false)
})

const createStep = (status: string, more: Partial<ActivityEntry> = {}): ActivityEntry => ({
  status,
  ts: Date.now(),
  ...more,
})

test('on phones, progress messages are spoken until the answer itself can be spoken', async () => {
  context.service.on('POST /api/voice/speak', createSoundResponse)
  const { voice, getPlayedTexts, sounds, playLastToEnd } = startAnswer(
    createFakeVoice({ isPhone: true }),
  )
  const { port } = voice
  port.progress(createStep('One moment.', { category: 'acknowledgement' }))
  await advanceTimers(0)
  expect(await getPlayedTexts()).toEqual(['One moment.'])
  sounds[0]!.events.onPlaying()
  port.progress(createStep('Thinking.', { category: 'acknowledgement' }))
  expect(voice.getState().lastSpokenStatusAt).toBe(Infinity)
  port.progress(createStep('Reading A.'))
  await advanceTimers(300)
  port.progress(createStep('Reading B.'))
  port.progress(createStep('Fetching', { toolName: 'web.fetch' }))
  port.progress(createStep('Reading B.'))
  await advanceTimers(800)
  port.progress(createStep('Reading B.', { sequence: 2 }))
  port.progress(createStep('Reading C.'))
  await advanceTimers(0)
  playLastToEnd()
  await advanceTimers(0)
  expect(await getPlayedTexts()).toEqual(['One moment.', 'Thinking.'])
  playLastToEnd()
  await advanceTimers(0)
  expect(await getPlayedTexts()).toEqual(['One moment.', 'Thinking.', 'Reading B.'])

  port.feed('Here it is.', true)
  await advanceTimers(0)
  expect(await getPlayedTexts()).toHaveLength(3)
  playLastToEnd()
  await advanceTimers(0)
  expect((await getPlayedTexts()).at(-1)).toBe('Here it is.')
})

test('at most four spoken progress messages are queued, and none are spoken on wide screens', async () => {
  context.service.on('POST /api/voice/speak', createSoundResponse)
  const phone = startAnswer(createFakeVoice({ isPhone: true }))
  const wide = startAnswer()
  await advanceTimers(800)
  for (const name of ['A', 'B', 'C', 'D', 'E', 'F']) {
    phone.voice.port.progress(createStep(name))
    wide.voice.port.progress(createStep(name))
    await advanceTimers(0)
  }
  for (let count = 0; count < 6; count++) {
    phone.playLastToEnd()
    await advanceTimers(0)
  }
  expect(await phone.getPlayedTexts()).toEqual(['A', 'C', 'D', 'E', 'F'])
  expect(await wide.getPlayedTexts()).toEqual([])
})
