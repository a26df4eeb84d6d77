import { createStore } from 'zustand/vanilla'
import { getChangedFields } from '../../../kit/data/changedFields.ts'
import { patchLatestRecord } from '../../../kit/data/patchLatestRecord.ts'
import { isAbortedRequest } from '../../../kit/data/useActionRunner.ts'
import { getFieldErrorMessages } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createRoutineDrafting } from './drafting/createRoutineDrafting.ts'
import { getInitialRoutineState, type EditedState } from './editedRoutineState.ts'
import { loadRoutineEditForm, type RoutineEditForm } from './form.ts'
import { mergeEditsAfterStepReview, mergeRoutineEdits, reapplyEdits } from './mergeEdits.ts'
import { removeErrorsOfChangedFields, saveRoutine, slugifyRoutineName } from './save.ts'
import { mergeTriggerPhrases } from './schedule/schedule.ts'

export type EditedRoutine = ReturnType<typeof createEditedRoutineStore>

/**
 * State of one routine in the editor: the saved form, the edited form and all pending work. Late
 * responses change only this routine, even if the user has opened another one.
 */
export function createEditedRoutineStore(id: number | null, isComparing = false) {
  const store = createStore<EditedState>(() => getInitialRoutineState(id, isComparing))
  const { getState, setState } = store

  function changeRoutineForm(changes: Partial<RoutineEditForm>) {
    setState(({ form, hasOwnSlug, errors }) => {
      const newForm = { ...form, ...changes }
      if (changes.name !== undefined && !hasOwnSlug) newForm.slug = slugifyRoutineName(changes.name)
      return { form: newForm, ...removeErrorsOfChangedFields(errors, form, newForm) }
    })
  }

  function showSaveErrorUnlessAborted(failure: unknown) {
    if (!isAbortedRequest(failure))
      setState({ error: getErrorMessage(failure), errors: getFieldErrorMessages(failure) })
  }

  return {
    getState,
    subscribe: store.subscribe,

    // Form
    change: changeRoutineForm,
    /** Like `change`, but the changes depend on the current values. */
    update: (getChanges: (form: RoutineEditForm) => Partial<RoutineEditForm>) =>
      changeRoutineForm(getChanges(getState().form)),

    async load() {
      setState({ loadError: null })
      try {
        const loaded = await loadRoutineEditForm(getState().id, isComparing)
        setState(({ form, savedForm }) => ({
          context: loaded.context,
          savedForm: loaded.form,
          form: reapplyEdits(form, savedForm, loaded.form),
        }))
      } catch (failure) {
        setState({ loadError: getErrorMessage(failure) })
      }
    },

    setSlug(text: string) {
      setState({ hasOwnSlug: true })
      changeRoutineForm({ slug: text.toLowerCase().replaceAll(/[^a-z0-9_-]/g, '') })
    },

    // Trigger phrases
    setPhraseInput: (phraseInput: string) => setState({ phraseInput }),
    addPhrase() {
      const { form, phraseInput } = getState()
      if (phraseInput.trim())
        changeRoutineForm({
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

    // Unsaved changes and saving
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

    /** Shows what the user has to correct before saving. */
    showErrors: (error: string, errors: EditedState['errors'] = {}) => setState({ error, errors }),
    clearError: () => setState({ error: null, errors: {} }),

    /**
     * Runs a save, preview or creation, unless another one is still running. Shows errors in the
     * editor, and returns whether it succeeded.
     */
    async runExclusively(work: () => Promise<unknown>): Promise<boolean> {
      if (getState().saving) return false
      setState({ saving: true, error: null, errors: {} })
      try {
        await work()
        return true
      } catch (failure) {
        showSaveErrorUnlessAborted(failure)
        return false
      } finally {
        setState({ saving: false })
      }
    },

    /**
     * Applies the edits to the latest version, so that changes by other users aren't lost. Text
     * typed while the request is pending stays as an unsaved change. Call this within
     * `runExclusively`, which shows errors.
     */
    async save() {
      const { form: sentForm, savedForm, id: routineId, context } = getState()
      const savedRoutine = await patchLatestRecord(
        async () => (routineId === null ? sentForm : (await loadRoutineEditForm(routineId)).form),
        (latestForm) => mergeRoutineEdits(sentForm, savedForm, latestForm),
        async (form) => ({
          form,
          id: await saveRoutine(routineId, form, context?.isAdmin ?? false),
        }),
      )
      setState(({ form }) => ({
        savedForm: savedRoutine.form,
        // Without edits during the save, use the same object for both, so that `isDirty` doesn't have
        // to compare them.
        form:
          form === sentForm ? savedRoutine.form : reapplyEdits(form, sentForm, savedRoutine.form),
        id: savedRoutine.id,
        savedAt: Date.now(),
        reviewedTask: null,
      }))
    },

    // Review of the steps after the task has changed
    /**
     * Remembers that the user has confirmed the steps for this task description. `hasChanges` means
     * that the service has changed the steps, so they must be reloaded before the next save.
     */
    markStepsReviewed: (reviewedTask: string, hasChanges: boolean) =>
      setState(({ hasUnloadedSteps }) => ({
        reviewedTask,
        hasUnloadedSteps: hasUnloadedSteps || hasChanges,
      })),
    /**
     * Loads the steps and prompts that the service has changed for a new task description. Saving
     * the form without them would undo these changes.
     */
    async loadChangedSteps() {
      const loaded = await loadRoutineEditForm(getState().id)
      setState(({ form, savedForm }) => ({
        savedForm: loaded.form,
        form: mergeEditsAfterStepReview(form, savedForm, loaded.form),
        hasUnloadedSteps: false,
      }))
    },

    // Drafts by the assistant
    ...createRoutineDrafting(store, changeRoutineForm),
  }
}
