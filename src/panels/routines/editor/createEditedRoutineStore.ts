import { createStore } from 'zustand/vanilla'
import { getChangedFields } from '../../../kit/data/changedFields.ts'
import { useStore } from '../../../kit/data/index.ts'
import { patchLatestRecord } from '../../../kit/data/patchLatestRecord.ts'
import { isAbortedRequest } from '../../../kit/data/useActionRunner.ts'
import { getFieldErrorMessages } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createRoutineDrafting, type DraftedFormState } from './drafting/createRoutineDrafting.ts'
import { NO_DRAFT } from './drafting/draft.ts'
import { mergeEditsAfterStepReview, mergeRoutineEdits } from './drift/drift.ts'
import {
  loadRoutineEditForm,
  getDefaultRoutineForm,
  type RoutineEditForm,
  type RoutineContext,
} from './form.ts'
import {
  FIELDS_REFUSED,
  getErrorsOfUnchangedFields,
  saveRoutine,
  slugifyRoutineName,
} from './save.ts'
import { mergeTriggerPhrases } from './schedule/schedule.ts'

interface EditedState extends DraftedFormState {
  /** Id of the routine. Null until it is saved for the first time. */
  id: number | null
  /**
   * Additional data for the editor, such as connected integrations. Null until the form has loaded.
   */
  context: RoutineContext | null
  loadError: string | null
  /** The values of the form when the routine was last loaded or saved. */
  saved: RoutineEditForm
  /** A trigger phrase that the user is typing and hasn't added yet. */
  phraseInput: string
  /**
   * Whether the slug (readable ID) no longer changes with the name, because the user has edited the
   * slug or the routine already exists.
   */
  hasOwnSlug: boolean
  /**
   * The task description for which the user has confirmed that the steps still fit. Null again
   * after a save.
   */
  reviewedTask: string | null
  /**
   * Whether the service has changed the steps of the routine, and the new ones haven't been loaded
   * yet.
   */
  hasUnloadedSteps: boolean
  /** Abort controllers of the pending file uploads. */
  uploads: readonly AbortController[]
  /**
   * Whether the user is dictating the task. That counts as an unsaved change, and saving has to
   * wait for it.
   */
  isDictating: boolean
  saving: boolean
  /** When the routine was last saved, in milliseconds since 1970, or 0. */
  savedAt: number
  error: string | null
  /** Error messages for single fields. The keys are the names of the fields in the save request. */
  errors: Readonly<Record<string, string>>
}

export type EditedRoutine = ReturnType<typeof createEditedRoutineStore>

/**
 * State of one routine in the editor: the saved form, the edited form and all pending work. Late
 * responses change only this routine, even if the user has opened another one.
 */
export function createEditedRoutineStore(id: number | null, isComparing = false) {
  const defaultForm = getDefaultRoutineForm(isComparing)
  const store = createStore<EditedState>(() => ({
    id,
    context: null,
    loadError: null,
    saved: defaultForm,
    form: defaultForm,
    phraseInput: '',
    hasOwnSlug: id !== null,
    drafting: NO_DRAFT,
    draftedValues: null,
    reviewedTask: null,
    hasUnloadedSteps: false,
    uploads: [],
    isDictating: false,
    saving: false,
    savedAt: 0,
    error: null,
    errors: {},
  }))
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
    change: changeRoutineForm,
    /** Like `change`, but the changes depend on the current values. */
    update: (getChanges: (form: RoutineEditForm) => Partial<RoutineEditForm>) =>
      changeRoutineForm(getChanges(getState().form)),

    async load() {
      setState({ loadError: null })
      try {
        const loaded = await loadRoutineEditForm(getState().id, isComparing)
        setState(({ form, saved }) => ({
          context: loaded.context,
          saved: loaded.form,
          form: { ...loaded.form, ...getChangedFields(form, saved) },
        }))
      } catch (failure) {
        setState({ loadError: getErrorMessage(failure) })
      }
    },

    setSlug(text: string) {
      setState({ hasOwnSlug: true })
      changeRoutineForm({ slug: text.toLowerCase().replaceAll(/[^a-z0-9_-]/g, '') })
    },

    setPhraseInput: (phraseInput: string) => setState({ phraseInput }),
    addPhrase() {
      const { form, phraseInput } = getState()
      if (phraseInput.trim())
        changeRoutineForm({
          trigger_aliases: mergeTriggerPhrases(form.trigger_aliases, phraseInput),
        })
      setState({ phraseInput: '' })
    },

    isDirty(): boolean {
      const { form, saved, phraseInput, uploads, isDictating } = getState()
      if (phraseInput.trim() || uploads.length > 0 || isDictating) return true
      return form !== saved && Object.keys(getChangedFields(form, saved)).length > 0
    },
    discard() {
      for (const upload of getState().uploads) upload.abort()
      setState(({ saved }) => ({ form: saved, phraseInput: '', uploads: [], isDictating: false }))
    },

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

    /** Shows what the user has to correct before saving. */
    showErrors: (error: string, errors: EditedState['errors'] = {}) => setState({ error, errors }),
    clearError: () => setState({ error: null, errors: {} }),

    /**
     * Runs a save, preview or creation, unless another one is still running. Returns whether it
     * succeeded.
     */
    async runSave(work: () => Promise<unknown>): Promise<boolean> {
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
     * typed while the request is pending stays as an unsaved change.
     */
    async save() {
      const { form: sentForm, saved: savedForm, id: routineId, context } = getState()
      const savedRoutine = await patchLatestRecord(
        async () => (routineId === null ? sentForm : (await loadRoutineEditForm(routineId)).form),
        (latestForm) => mergeRoutineEdits(sentForm, savedForm, latestForm),
        async (form) => ({
          form,
          id: await saveRoutine(routineId, form, context?.isAdmin ?? false),
        }),
      )
      setState(({ form }) => ({
        saved: savedRoutine.form,
        form:
          form === sentForm
            ? savedRoutine.form
            : { ...savedRoutine.form, ...getChangedFields(form, sentForm) },
        id: savedRoutine.id,
        savedAt: Date.now(),
        reviewedTask: null,
      }))
    },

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
      setState(({ form, saved }) => ({
        saved: loaded.form,
        form: mergeEditsAfterStepReview(form, saved, loaded.form),
        hasUnloadedSteps: false,
      }))
    },

    ...createRoutineDrafting(store, changeRoutineForm),
  }
}

/**
 * Removes the error messages of fields that the user has changed. Also updates the general error
 * message above the form, which may be about one of these fields.
 */
function removeErrorsOfChangedFields(
  errors: EditedState['errors'],
  form: RoutineEditForm,
  newForm: RoutineEditForm,
): Partial<EditedState> {
  const errorCount = Object.keys(errors).length
  if (errorCount === 0) return {}
  const remainingErrors = getErrorsOfUnchangedFields(errors, form, newForm)
  const remainingCount = Object.keys(remainingErrors).length
  if (remainingCount === errorCount) return {}
  return { errors: remainingErrors, error: remainingCount > 0 ? FIELDS_REFUSED : null }
}

/** Selects fields of the form. The component re-renders only when one of them changes. */
export const useFields = <Name extends keyof RoutineEditForm>(
  edited: EditedRoutine,
  ...names: Name[]
): Pick<RoutineEditForm, Name> =>
  useStore(
    edited,
    ({ form }) =>
      Object.fromEntries(names.map((name) => [name, form[name]])) as Pick<RoutineEditForm, Name>,
  )

export const useRoutineEditorData = (editedRoutine: EditedRoutine) =>
  useStore(editedRoutine, ({ context }) => context)

export const useRoutineFieldError = (editedRoutine: EditedRoutine, field: string) =>
  useStore(editedRoutine, ({ errors }) => errors[field])
