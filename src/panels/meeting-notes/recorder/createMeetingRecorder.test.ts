/*
 * Tests the meeting recorder from start to upload with a fake microphone, a fake upload and fake
 * timers. Each test builds its own recorder, decides when access to the microphone is granted, and
 * then plays the browser's part by sending slices, mutes or a disconnection. Stopping and
 * uploading finish asynchronously, so tests let pending promises settle before they check the
 * state, the uploads and the alerts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMeetingRecorder, type RecorderEvents } from './createMeetingRecorder.ts'

// The clock is fixed because file names of recordings contain the current time.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-12-22T09:00:00Z') }))
afterEach(() => void vi.useRealTimers())

/** Returns a recorder with a microphone that the test controls. */
function setUp() {
  const alertTexts: string[] = []
  const sent: { meetingId: unknown; size: number; name: string }[] = []
  // Opening adds one and closing subtracts one, so zeros at the end show that everything was
  // released exactly once.
  const open = { microphones: 0, awake: 0 }
  let events: RecorderEvents
  // Does nothing until the recorder asks for the microphone. Each request replaces it.
  let grant = (_refusal?: Error) => {}
  let failure: Error | null = null
  const recorder = createMeetingRecorder({
    device: {
      openMicrophone: () =>
        new Promise((resolve, reject) => {
          grant = (refusal) => {
            if (refusal) return reject(refusal)
            open.microphones++
            return resolve({
              record(heard) {
                events = heard
                // Reports the stop only after `stop` has returned, so the recorder passes through
                // its `stopping` phase as it does in a browser.
                return { stop: () => queueMicrotask(() => heard.onStop('audio/mp4')) }
              },
              close() {
                open.microphones--
              },
            })
          }
        }),
      keepScreenAwake(tell) {
        open.awake++
        tell(true)
        return () => {
          open.awake--
        }
      },
      getMicrophoneError: (refusal) => (refusal as Error).message,
      alert: (text) => void alertTexts.push(text),
    },
    async upload(meetingId, audio, name) {
      if (failure) throw failure
      sent.push({ meetingId, size: audio.size, name })
    },
  })
  // Advancing by 0 ms lets pending promises finish without moving the clock.
  const settle = () => vi.advanceTimersByTimeAsync(0)
  return {
    recorder,
    alertTexts,
    sent,
    open,
    settle,
    grant: async (refusal?: Error) => {
      grant(refusal)
      await settle()
    },
    hear: (bytes: number) => events.onSlice(new Blob([new Uint8Array(bytes)])),
    lose: () => events.onLost(),
    mute: (isMuted: boolean) => events.onMute(isMuted),
    // The upload reads this value on each call, so a test can let the first attempt fail and the
    // retry succeed.
    fail: (next: Error | null) => void (failure = next),
    async record(bytes = 4000) {
      // Not awaited, because the promise stays pending until access is granted below.
      void recorder.start(7)
      await this.grant()
      if (bytes) this.hear(bytes)
    },
  }
}

test('a finished recording is uploaded to its meeting, and the microphone is closed', async () => {
  const it = setUp()
  const stored = vi.fn()
  it.recorder.onStored(stored)
  await it.record()
  // Ignored because a recording is already running. The upload below still belongs to meeting 7.
  void it.recorder.start(8)
  expect(it.recorder.getState()).toMatchObject({ phase: 'recording', isScreenAwake: true })
  it.recorder.stop()
  // The phase is already `stopping`, so the second call has no effect and there is a single
  // upload.
  it.recorder.stop()
  await it.settle()
  const name = `recording_${Date.parse('2026-12-22T09:00:00Z')}.m4a`
  expect(it.sent).toEqual([{ meetingId: 7, size: 4000, name }])
  expect(stored).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ meetingId: 7 }))
  expect([it.open, it.recorder.hasUnfinishedRecording()]).toEqual([
    { microphones: 0, awake: 0 },
    false,
  ])
})

test('a recording is kept after a failed upload and after leaving the panel, and can be uploaded again', async () => {
  const it = setUp()
  it.fail(new Error('No connection.'))
  await it.record()
  // Ends the running recording. No listener is registered here, so the failed upload is also shown
  // as an alert.
  it.recorder.handlePanelClose()
  await it.settle()
  expect(it.alertTexts).toEqual([expect.stringMatching(/^No connection\. Your recording is safe/)])
  expect(it.recorder.getState()).toMatchObject({
    error: 'No connection.',
    pending: { meetingId: 7 },
  })
  expect(it.recorder.hasUnfinishedRecording()).toBe(true)
  // The kept recording blocks a new one, which would otherwise replace it in the state.
  void it.recorder.start(8)
  expect(it.recorder.getState().phase).toBe('idle')
  it.fail(null)
  await it.recorder.retry()
  expect(it.sent).toHaveLength(1)
  expect(it.recorder.hasUnfinishedRecording()).toBe(false)
})

test('the microphone doesn’t stay open if the user leaves Meeting Notes before granting access to it', async () => {
  const it = setUp()
  void it.recorder.start(7)
  // Cancels the attempt, so the microphone granted afterwards is closed without recording.
  it.recorder.handlePanelClose()
  await it.grant()
  expect([it.open.microphones, it.recorder.getState().phase]).toEqual([0, 'idle'])
  void it.recorder.start(7)
  await it.grant(new Error('Denied.'))
  expect(it.recorder.getState()).toMatchObject({ phase: 'idle', error: 'Denied.' })
})

test.each([
  [
    'reaching the size limit',
    1000,
    (it: ReturnType<typeof setUp>) => it.hear(950),
    /near the upload-size limit/,
  ],
  ['a disconnected microphone', 0, (it: ReturnType<typeof setUp>) => it.lose(), /disconnected/],
])('%s ends the recording and uploads the captured audio', async (_what, limit, end, notice) => {
  const it = setUp()
  // Recording stops at 95% of the limit: for 1000 bytes that is 950. The first 10 bytes stay below
  // it, and 10 + 950 = 960 reaches it. A limit of 0 turns the check off.
  it.recorder.setLimit(limit)
  await it.record(10)
  expect(it.recorder.getState().phase).toBe('recording')
  end(it)
  await it.settle()
  expect(it.recorder.getState().notice).toMatch(notice)
  expect(it.sent).toHaveLength(1)
  expect(it.open).toEqual({ microphones: 0, awake: 0 })
})

test('if the microphone is muted for long, a warning is shown, and stays until the recording ends even if the sound returns', async () => {
  const it = setUp()
  const getSilenceMessage = () => it.recorder.getState().silenceWarning
  await it.record()
  it.mute(true)
  // Each mute lasts 1900 ms, below the threshold of 2000 ms. Unmuting resets the measurement, so
  // the two don't add up to a warning.
  await vi.advanceTimersByTimeAsync(1900)
  it.mute(false)
  await vi.advanceTimersByTimeAsync(1900)
  expect(getSilenceMessage()).toBeNull()
  it.mute(true)
  // Five minutes also make the start and end differ when shown in minutes. Otherwise the text
  // would name a single time.
  await vi.advanceTimersByTimeAsync(5 * 60_000)
  expect(getSilenceMessage()).toMatch(/^Your microphone isn’t picking up any sound/)
  it.mute(false)
  expect(getSilenceMessage()).toMatch(/^Nothing was recorded from \S+ [AP]M to \S+ [AP]M\.$/)

  // Timers don't run while the page is suspended.
  it.mute(true)
  // Moves the clock without running timers. The period is still listed, because its length is
  // calculated when the sound returns: 60,000 ms is above the threshold.
  vi.setSystemTime(Date.now() + 60_000)
  it.mute(false)
  expect(getSilenceMessage()).toMatch(/[AP]M, and from \S+ [AP]M to \S+ [AP]M\.$/)
  it.recorder.stop()
  await it.settle()
  expect(getSilenceMessage()).toBeNull()
})

test('empty recordings are discarded, and files above the size limit are never sent', async () => {
  const it = setUp()
  // With 0 bytes no slice is sent, so the finished recording is empty and isn't kept for a retry.
  await it.record(0)
  it.recorder.stop()
  await it.settle()
  expect(it.recorder.getState()).toMatchObject({ error: expect.stringMatching(/^No audio/) })
  expect(it.recorder.hasUnfinishedRecording()).toBe(false)

  it.recorder.setLimit(2 * 1024 * 1024)
  // The file has 3 MB against a limit of 2 MB. The size is checked before the upload function is
  // called, so nothing is sent.
  const file = new File([new Uint8Array(3 * 1024 * 1024)], 'long.mp3')
  expect(await it.recorder.uploadFile(file, 7)).toBe(false)
  expect(it.recorder.getState().error).toBe(
    'This recording is 3.0 MB. The current Meeting Notes limit is 2.0 MB.',
  )
  expect([it.sent, it.recorder.hasUnfinishedRecording()]).toEqual([[], false])
  // The panel isn't open, so the error is shown as an alert. It doesn't mention a kept recording.
  expect(it.alertTexts).toEqual([it.recorder.getState().error])
})
