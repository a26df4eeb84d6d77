import { alertAfterTyping } from '../../kit/page/browserDialogs.ts'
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
  /**
   * The last request to save the user's choice. If it has failed, it stays rejected until the choice
   * is saved: `forSend` tries again, and `loadModelAfterLastSave` fails.
   */
  let lastSave: Promise<unknown> = Promise.resolve()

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
      ...getDefaultErrorMessageOptions(UNSAVED_MODEL_MESSAGE),
    })
    localStore.write(STORAGE_KEYS.model, model)
  }

  /** Rejects while the user's choice is unsaved, so that the stored model doesn't replace it. */
  const loadModelAfterLastSave = async () => {
    const save = lastSave
    await save
    // If the user has chosen another model during the save, the service still has the previous one.
    if (save === lastSave) await loadSavedModel()
  }

  const retrySavingSelectedModel = () => {
    modelLoads.invalidate()
    lastSave = savePreferredModel(getSelectedModel())
    return lastSave.catch(() => {
      throw createSendError('UnsavedModelError', UNSAVED_MODEL_MESSAGE)
    })
  }

  return {
    getSelected: getSelectedModel,
    subscribe: store.subscribe,

    choose(model) {
      modelLoads.invalidate()
      store.setState({ model })
      // Save one choice after the other, so that the service ends up with the last one.
      const newSave = lastSave.catch(() => {}).then(() => savePreferredModel(model))
      lastSave = newSave
      newSave.catch((error: Error) => alertAfterTyping(error.message))
    },

    /**
     * Returns the model for the next message. If saving the user's choice has failed, tries again
     * first, because the message can't be sent otherwise.
     */
    async forSend() {
      // `loadModelAfterLastSave` may be waiting for the same save. `catch` lets it send its request
      // first, because only the response to the newest request is used.
      let save
      do {
        save = lastSave
        await save.catch(retrySavingSelectedModel)
        // If the user has chosen another model during the save, wait until that one is saved, too.
      } while (save !== lastSave)
      return loadSavedModel()
    },

    startAutoRefresh() {
      const refreshSelectedModel = () => void loadModelAfterLastSave().catch(() => {})
      const stop = pollUntilStopped(loadModelAfterLastSave, { everyMs: 30_000 })
      window.addEventListener('focus', refreshSelectedModel)
      return () => {
        window.removeEventListener('focus', refreshSelectedModel)
        stop()
      }
    },
  }
}
