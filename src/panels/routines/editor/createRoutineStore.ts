import { createStore } from 'zustand/vanilla'
import { getChangedFields } from '../../../kit/data/changedFields.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createRoutineSaveActions } from './createRoutineSaveActions.ts'
import { createRoutineDrafting } from './drafting/createRoutineDrafting.ts'
import { createStepReviewActions } from './drift/createStepReviewActions.ts'
import { getInitialRoutineState, type RoutineStoreState } from './routineStoreState.ts'
import type { RoutineEditForm } from './form.ts'
import { loadRoutineEditForm } from './loadRoutineEditForm.ts'
import { mergeFieldByField } from './mergeEdits.ts'
import { removeErrorsOfChangedFields } from './saveErrors.ts'
import { mergeTriggerPhrases } from './schedule/triggerPhrases.ts'
import { slugifyRoutineName } from './slug.ts'

export type RoutineStore = ReturnType<typeof createRoutineStore>

type FormChanges = Partial<RoutineEditForm>

/**
 * State of one routine in the editor: the saved form, the edited form and all pending work. Late
 * responses change only this routine, even if the user has opened another one. The actions for
 * saving, for reviewing steps and for drafts by the assistant are in their own files. If
 * `isComparing` is true, a new routine starts with the type "Compare documents".
 */
export function createRoutineStore(id: number | null, isComparing = false) {
  const store = createStore<RoutineStoreState>(() => getInitialRoutineState(id, isComparing))
  const { getState, setState } = store

  /**
   * Changes some fields of the form. If the new values depend on the current ones, pass a function.
   */
  function changeForm(change: FormChanges | ((currentForm: RoutineEditForm) => FormChanges)) {
    setState(({ form, hasOwnSlug, fieldErrors }) => {
      const changes = typeof change === 'function' ? change(form) : change
      const newForm = { ...form, ...changes }
      if (changes.name !== undefined && !hasOwnSlug) newForm.slug = slugifyRoutineName(changes.name)
      return { form: newForm, ...removeErrorsOfChangedFields(fieldErrors, form, newForm) }
    })
  }

  return {
    getState,
    subscribe: store.subscribe,

    /** Returns the current name for headings and links. */
    getName: () => getState().form.name || 'New routine',

    changeForm,

    /** Loads the routine and returns whether it worked. If not, `loadError` says why. */
    async load(): Promise<boolean> {
      setState({ loadError: null })
      try {
        const { editorData, form: loadedForm } = await loadRoutineEditForm(
          getState().id,
          isComparing,
        )
        setState(({ form: editedForm, savedForm }) => ({
          editorData,
          savedForm: loadedForm,
          // Fields that the user has edited keep their values.
          form: mergeFieldByField({ edited: editedForm, base: savedForm, latest: loadedForm }),
        }))
        return true
      } catch (failure) {
        setState({ loadError: getErrorMessage(failure) })
        return false
      }
    },

    setSlug(text: string) {
      setState({ hasOwnSlug: true })
      changeForm({ slug: text.toLowerCase().replaceAll(/[^a-z0-9_-]/g, '') })
    },

    // Trigger phrases
    setPhraseInput: (phraseInput: string) => setState({ phraseInput }),
    addPhrase() {
      const { form, phraseInput } = getState()
      if (phraseInput.trim())
        changeForm({
          trigger_aliases: mergeTriggerPhrases(form.trigger_aliases, phraseInput),
        })
      setState({ phraseInput: '' })
    },

    // Uploads and dictation
    setDictating: (isDictating: boolean) => setState({ isDictating }),
    /**
     * Runs a file upload. While it's pending, it counts as an unsaved change, and saving has to
     * wait for it.
     */
    async trackUpload(work: (signal: AbortSignal) => Promise<void>) {
      const upload = new AbortController()
      setState(({ uploads }) => ({ uploads: [...uploads, upload] }))
      try {
        await work(upload.signal)
      } finally {
        setState(({ uploads }) => ({ uploads: uploads.filter((other) => other !== upload) }))
      }
    },

    // Unsaved changes
    isDirty(): boolean {
      const { form, savedForm, phraseInput, uploads, isDictating } = getState()
      if (phraseInput.trim() || uploads.length > 0 || isDictating) return true
      return form !== savedForm && Object.keys(getChangedFields(form, savedForm)).length > 0
    },
    discard() {
      for (const upload of getState().uploads) upload.abort()
      setState(({ savedForm }) => ({
        form: savedForm,
        phraseInput: '',
        uploads: [],
        isDictating: false,
      }))
    },

    ...createRoutineSaveActions(store),
    ...createStepReviewActions(store),
    ...createRoutineDrafting(store, changeForm),
  }
}
