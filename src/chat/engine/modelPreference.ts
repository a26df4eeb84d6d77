import { alertAfterTyping } from '../../kit/page/browserDialogs.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { pollUntilStopped } from '../../lib/poll.ts'
import { createLatestRequestTracker } from '../../lib/requestSequence.ts'
import { localStore, STORAGE_KEYS } from '../../lib/storage.ts'
import type { ModelPort } from './ports.ts'
import { createSendError } from './sending/admissionError.ts'

/** The part of the page's state that contains the selected AI model. */
interface ModelStore {
  getState(): { model: string }
  setState(change: { model: string }): void
  subscribe(listener: () => void): () => void
}

const UNSAVED_MODEL_MESSAGE = 'Model selection could not be saved. Please try selecting it again.'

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
  /** Resolves to an error message if the user's last choice couldn't be saved, otherwise to null. */
  let lastSave: Promise<string | null> = Promise.resolve(null)

  async function loadSavedModel(): Promise<string> {
    const isNewest = modelLoads.start()
    const { model } = await request('/api/user/model-preference', {
      cache: 'no-store',
      timeoutMs: 5000,
    })
    if (isNewest() && typeof model === 'string' && model) store.setState({ model })
    return getSelectedModel()
  }

  /** Returns an error message if the model couldn't be saved, otherwise null. */
  async function savePreferredModel(model: string): Promise<string | null> {
    try {
      await request('/api/user/preference', {
        method: 'POST',
        json: { field: 'preferred_model', value: model, explicit_model_selection: true },
        timeoutMs: 10_000,
        ...getDefaultErrorMessageOptions(UNSAVED_MODEL_MESSAGE),
      })
      localStore.write(STORAGE_KEYS.model, model)
      return null
    } catch (error) {
      return getErrorMessage(error)
    }
  }

  /** Loads the stored model, which the user may have changed on another device. */
  async function refreshSelectedModel() {
    const save = lastSave
    const saveError = await save
    // While the service doesn't have the user's last choice, the stored model must not replace it.
    if (saveError || save !== lastSave) return
    await loadSavedModel()
  }

  /** Waits until the user's last choice is saved. If saving it has failed, tries again. */
  async function ensureChoiceIsSaved() {
    const save = lastSave
    const saveError = await save
    if (saveError) {
      modelLoads.invalidate()
      lastSave = savePreferredModel(getSelectedModel())
      const retryError = await lastSave
      if (retryError) throw createSendError('UnsavedModelError', UNSAVED_MODEL_MESSAGE)
    }
    // The user may have chosen another model in the meantime.
    if (save !== lastSave) await ensureChoiceIsSaved()
  }

  return {
    getSelected: getSelectedModel,
    subscribe: store.subscribe,

    choose(model) {
      modelLoads.invalidate()
      store.setState({ model })
      // Save one choice after the other, so that the service ends up with the last one.
      lastSave = lastSave.then(() => savePreferredModel(model))
      void lastSave.then((saveError) => saveError && alertAfterTyping(saveError))
    },

    /** Returns the model for the next message. Rejects if the user's choice can't be saved. */
    async forSend() {
      // If a refresh is waiting for the same save, it sends its request first, because only the
      // response to the newest request is used.
      await ensureChoiceIsSaved()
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
