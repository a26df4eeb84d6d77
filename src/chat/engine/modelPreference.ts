import { alertAfterTyping } from '../../kit/page/ask.ts'
import { createClient, failureMessage } from '../../lib/http.ts'
import { createLatest } from '../../lib/latest.ts'
import { startPoll } from '../../lib/poll.ts'
import { localStore, STORAGE_KEYS } from '../../lib/storage.ts'
import type { ModelPort } from './ports.ts'
import { admissionError } from './sending/admissionError.ts'

/** Where the page stores the selected model. */
interface ModelStore {
  getState(): { model: string }
  setState(change: { model: string }): void
  subscribe(changed: () => void): () => void
}

const UNSAVED_MODEL = 'Model selection could not be saved. Please try selecting it again.'

const request = createClient({ errors: [], fallback: 'Could not read the saved model.' })

/** Syncs the selected model with the service, which stores it for all devices. */
export function createModelPreference(store: ModelStore): ModelPort {
  const selected = () => store.getState().model
  /** Responses are outdated after a new choice or a newer request. */
  const reads = createLatest()
  let saving: Promise<unknown> = Promise.resolve()

  async function read(): Promise<string> {
    const isNewest = reads.start()
    const { model } = await request('/api/user/model-preference', {
      cache: 'no-store',
      timeoutMs: 5000,
    })
    if (isNewest() && typeof model === 'string' && model) store.setState({ model })
    return selected()
  }

  async function save(model: string) {
    await request('/api/user/preference', {
      method: 'POST',
      json: { field: 'preferred_model', value: model, explicit_model_selection: true },
      timeoutMs: 10_000,
      ...failureMessage(UNSAVED_MODEL),
    })
    localStore.write(STORAGE_KEYS.model, model)
  }

  const afterSaving = async () => {
    await saving
    return read()
  }

  const saveOnceMore = () => {
    reads.invalidate()
    saving = save(selected())
    return saving.catch(() => {
      throw admissionError('UnsavedModelError', UNSAVED_MODEL)
    })
  }

  return {
    selected,
    subscribe: store.subscribe,

    choose(model) {
      reads.invalidate()
      store.setState({ model })
      const saved = saving.catch(() => {}).then(() => save(model))
      saving = saved
      saved.catch((error: Error) => alertAfterTyping(error.message))
    },

    /** Saves a failed choice again. Otherwise, it would block all further messages. */
    async forSend() {
      await saving.catch(saveOnceMore)
      return read()
    },

    keepCurrent() {
      const refresh = () => void afterSaving().catch(() => {})
      const stop = startPoll(afterSaving, { everyMs: 30_000 })
      window.addEventListener('focus', refresh)
      return () => {
        window.removeEventListener('focus', refresh)
        stop()
      }
    },
  }
}
