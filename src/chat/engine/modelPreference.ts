import { alertAfterTyping } from '../../kit/page/browserDialogs.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { createLatestRequestTracker } from '../../lib/requestSequence.ts'
import { pollUntilStopped } from '../../lib/poll.ts'
import { localStore, STORAGE_KEYS } from '../../lib/storage.ts'
import type { ModelPort } from './ports.ts'
import { createSendError } from './sending/admissionError.ts'

/** The part of the page's state that contains the selected AI model. */
interface ModelStore {
  getState(): { model: string }
  setState(change: { model: string }): void
  subscribe(listener: () => void): () => void
}

const UNSAVED_MODEL = 'Model selection could not be saved. Please try selecting it again.'

const request = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: 'Could not read the saved model.',
})

/** Syncs the selected model with the service, which stores it for all devices. */
export function createAiModelPreferenceSync(store: ModelStore): ModelPort {
  const getSelectedModel = () => store.getState().model
  /**
   * Detects responses that are outdated, because the user has chosen another model or a newer
   * request was sent.
   */
  const modelLoads = createLatestRequestTracker()
  /**
   * The last request to save the user's choice. Resolves to whether it was saved, and never rejects.
   */
  let lastSave: Promise<boolean> = Promise.resolve(true)

  async function loadSavedModel(): Promise<string> {
    const isNewest = modelLoads.start()
    const { model } = await request('/api/user/model-preference', {
      cache: 'no-store',
      timeoutMs: 5000,
    })
    if (isNewest() && typeof model === 'string' && model) store.setState({ model })
    return getSelectedModel()
  }

  async function savePreferredModel(model: string) {
    await request('/api/user/preference', {
      method: 'POST',
      json: { field: 'preferred_model', value: model, explicit_model_selection: true },
      timeoutMs: 10_000,
      ...getDefaultErrorMessageOptions(UNSAVED_MODEL),
    })
    localStore.write(STORAGE_KEYS.model, model)
  }

  async function saveSelectedModelAgain() {
    modelLoads.invalidate()
    lastSave = savePreferredModel(getSelectedModel()).then(
      () => true,
      () => false,
    )
    if (!(await lastSave)) throw createSendError('UnsavedModelError', UNSAVED_MODEL)
  }

  /** Loads the model that was selected on another device, but keeps a choice that isn't saved. */
  async function refreshSelectedModel() {
    if (await lastSave) await loadSavedModel()
  }

  return {
    getSelected: getSelectedModel,
    subscribe: store.subscribe,

    choose(model) {
      modelLoads.invalidate()
      store.setState({ model })
      // Save one choice after the other, so that the service ends up with the last one.
      lastSave = lastSave
        .then(() => savePreferredModel(model))
        .then(
          () => true,
          (error: Error) => {
            alertAfterTyping(error.message)
            return false
          },
        )
    },

    async forSend() {
      // The message can't be sent with a model that isn't saved.
      if (!(await lastSave)) await saveSelectedModelAgain()
      return loadSavedModel()
    },

    startAutoRefresh() {
      const handleFocus = () => void refreshSelectedModel().catch(() => {})
      const stop = pollUntilStopped(refreshSelectedModel, { everyMs: 30_000 })
      window.addEventListener('focus', handleFocus)
      return () => {
        window.removeEventListener('focus', handleFocus)
        stop()
      }
    },
  }
}
