import { alertCodeLoadErrorOrUpdate } from '../../../kit/ui/codeLoadErrors.ts'
import type { VoicePort } from '../../engine/ports.ts'
import { NO_VOICE } from '../../engine/defaultPorts.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import type { ReadableMessage, VoiceComposer, VoicePorts, VoiceState } from './contract.ts'
import { createVoiceBase, onPersonaVoiceChange } from './core.ts'
import type { VoiceEngine } from './createVoiceEngine.ts'
import type { VoiceStatus } from './voiceStatus.ts'

/** The voice features of a page. Components access them through `useVoice`. */
export interface VoiceStore {
  getState(): VoiceState
  subscribe(listener: () => void): () => void
  readonly status: VoiceStatus
  /** Used by the chat to report the progress of its answers. */
  readonly port: VoicePort
  /** Returns a function that rewords the progress steps of a turn, for both display and speech. */
  createStepRewriter(progressId: string): (entry: ActivityEntry) => ActivityEntry
  startVoiceRecording(): void
  /** Ends the recording and sends it. */
  finishVoiceRecording(): void
  cancelVoiceTurn(): void
  /** Sets the composer that sends spoken messages. Null while none is displayed. */
  registerVoiceSubmitHandler(composer: VoiceComposer | null): void
  /** Turns reading answers aloud on or off. */
  setVoiceResponse(isOn: boolean): void
  /** Reads a message aloud, or stops if it's already being read. */
  readAloud(message: ReadableMessage): void
  stopSpeech(): void
  /** Handles "Continue in text": the answer continues, but isn't read aloud. */
  cancelVoiceLoading(): void
  /** Handles "Stop response": also stops the answer. */
  stopVoiceReply(): void
  setSelectedVoice(key: string): void
  loadVoices(): void
  /**
   * Loads the voice engine when the page starts. Returns a function that stops recording and
   * reading aloud.
   */
  start(): () => void
}

export function createVoiceStore(ports: VoicePorts): VoiceStore {
  const base = createVoiceBase(ports)
  const port: VoicePort = { ...NO_VOICE }
  let loadedEngine: VoiceEngine | null = null
  let loading: Promise<VoiceEngine> | null = null

  async function loadVoiceEngine(): Promise<VoiceEngine> {
    const [{ createVoiceEngine }, { browserDevice }] = await Promise.all([
      import('./createVoiceEngine.ts'),
      import('../device/browserDevice.ts'),
    ])
    loadedEngine = createVoiceEngine(base, browserDevice)
    // Replace the functions of `NO_VOICE` in place, because the chat already uses this object.
    Object.assign(port, loadedEngine.port)
    return loadedEngine
  }
  const loadVoiceEngineOnce = () => {
    loading ??= loadVoiceEngine()
    loading.catch(() => {
      loading = null
    })
    return loading
  }
  /** If a button is clicked before the engine has loaded, the operation runs as soon as it has. */
  function runWhenLoaded(operation: (engine: VoiceEngine) => void) {
    if (loadedEngine) operation(loadedEngine)
    else loadVoiceEngineOnce().then(operation, alertCodeLoadErrorOrUpdate)
  }

  return {
    getState: base.getState,
    subscribe: base.subscribe,
    status: base.status,
    port,
    createStepRewriter(progressId) {
      const reword = loadedEngine?.createStepRewriter(progressId)
      return (entry) => reword?.(entry) ?? entry
    },
    registerVoiceSubmitHandler(composer) {
      base.composer = composer
    },
    startVoiceRecording: () => runWhenLoaded((engine) => engine.startVoiceRecording()),
    finishVoiceRecording: () => runWhenLoaded((engine) => engine.finishVoiceRecording()),
    cancelVoiceTurn: () => runWhenLoaded((engine) => engine.cancelVoiceTurn()),
    setVoiceResponse: (isOn) => runWhenLoaded((engine) => engine.setVoiceResponse(isOn)),
    readAloud: (message) => runWhenLoaded((engine) => engine.readAloud(message)),
    stopSpeech: () => runWhenLoaded((engine) => engine.stopSpeech()),
    cancelVoiceLoading: () => runWhenLoaded((engine) => engine.cancelVoiceLoading()),
    stopVoiceReply: () => runWhenLoaded((engine) => engine.stopVoiceReply()),
    setSelectedVoice: (key) => runWhenLoaded((engine) => engine.setSelectedVoice(key)),
    loadVoices: () => runWhenLoaded((engine) => engine.loadVoices()),
    start() {
      loadVoiceEngineOnce().then(
        (engine) => engine.loadVoices(),
        // Ignore the failure. The first click on a voice button tries to load the engine again.
        () => {},
      )
      const unsubscribe = onPersonaVoiceChange((selectedVoice) => base.setState({ selectedVoice }))
      return () => {
        unsubscribe()
        loadedEngine?.cancelVoiceTurn()
      }
    },
  }
}
