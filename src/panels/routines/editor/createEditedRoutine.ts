import { createStore } from 'zustand/vanilla'
import { changedFields } from '../../../kit/data/changedFields.ts'
import { useStore } from '../../../kit/data/index.ts'
import { patchLatest } from '../../../kit/data/patchLatest.ts'
import { isAborted } from '../../../kit/data/useAction.ts'
import { fieldErrors } from '../../../lib/http.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import {
  addDraft,
  draftRoutine,
  fieldsOfDraft,
  NO_DRAFT,
  withoutDrafts,
  type Drafted,
  type Drafting,
  type RoutineDraft,
} from './drafting/draft.ts'
import { mergeApplied, mergeTyped } from './drift/drift.ts'
import {
  loadRoutineEditForm,
  newRoutineForm,
  type RoutineEditForm,
  type RoutineContext,
} from './form.ts'
import { FIELDS_REFUSED, openErrors, saveRoutine, slugifyRoutineName } from './save.ts'
import { addPhrases } from './schedule/schedule.ts'

interface EditedState {
  /** Null for one that isn't saved yet. */
  id: number | null
  /** Null until the service has answered. */
  context: RoutineContext | null
  loadError: string | null
  /** As the service has it. */
  saved: RoutineEditForm
  form: RoutineEditForm
  /** A trigger phrase that is still being typed. */
  phrase: string
  /** The slug was typed, and doesn't follow the name any more. */
  hasOwnSlug: boolean
  drafting: Drafting
  /** What drafts have put into the form, and what the user had there before. */
  drafted: Drafted | null
  /** The task for which the steps were looked at, until it is saved. */
  reviewedTask: string | null
  /** A changed plan was applied, and its steps aren't here yet. */
  isBehind: boolean
  /** Files that are on their way to a step. */
  uploads: readonly AbortController[]
  /** Words that are being spoken count as typed, and saving waits for them. */
  isSpeaking: boolean
  saving: boolean
  /** Ends a few seconds after a save. */
  savedAt: number
  error: string | null
  /** By the fields of the save request. */
  errors: Readonly<Record<string, string>>
}

export type EditedRoutine = ReturnType<typeof createEditedRoutine>

/**
 * One routine that is open in the editor: what the service has, and what is typed. Whatever comes
 * late lands here and nowhere else.
 */
export function createEditedRoutine(id: number | null, isComparing = false) {
  const form = newRoutineForm(isComparing)
  const store = createStore<EditedState>(() => ({
    id,
    context: null,
    loadError: null,
    saved: form,
    form,
    phrase: '',
    hasOwnSlug: id !== null,
    drafting: NO_DRAFT,
    drafted: null,
    reviewedTask: null,
    isBehind: false,
    uploads: [],
    isSpeaking: false,
    saving: false,
    savedAt: 0,
    error: null,
    errors: {},
  }))
  const { getState, setState } = store
  const setDrafting = (part: Partial<Drafting>) =>
    setState(({ drafting }) => ({ drafting: { ...drafting, ...part } }))

  function change(part: Partial<RoutineEditForm>) {
    setState(({ form: known, hasOwnSlug, errors }) => {
      const next = { ...known, ...part }
      if (part.name !== undefined && !hasOwnSlug) next.slug = slugifyRoutineName(part.name)
      if (Object.keys(errors).length === 0) return { form: next }
      const open = openErrors(errors, known, next)
      const left = Object.keys(open).length
      if (left === Object.keys(errors).length) return { form: next }
      // The sentence may have told of what is mended.
      return { form: next, errors: open, error: left > 0 ? FIELDS_REFUSED : null }
    })
  }

  function fail(failure: unknown) {
    if (!isAborted(failure)) setState({ error: messageOf(failure), errors: fieldErrors(failure) })
  }

  return {
    getState,
    subscribe: store.subscribe,
    change,
    /** For what follows from what is there. */
    update: (next: (known: RoutineEditForm) => Partial<RoutineEditForm>) =>
      change(next(getState().form)),

    async load() {
      setState({ loadError: null })
      try {
        const loaded = await loadRoutineEditForm(id, isComparing)
        setState(({ form: typed, saved }) => ({
          context: loaded.context,
          saved: loaded.form,
          form: { ...loaded.form, ...changedFields(typed, saved) },
        }))
      } catch (failure) {
        setState({ loadError: messageOf(failure) })
      }
    },

    setSlug(text: string) {
      setState({ hasOwnSlug: true })
      change({ slug: text.toLowerCase().replaceAll(/[^a-z0-9_-]/g, '') })
    },

    typePhrase: (phrase: string) => setState({ phrase }),
    addPhrase() {
      const { form: known, phrase } = getState()
      if (phrase.trim()) change({ trigger_aliases: addPhrases(known.trigger_aliases, phrase) })
      setState({ phrase: '' })
    },

    isDirty(): boolean {
      const { form: typed, saved, phrase, uploads, isSpeaking } = getState()
      if (phrase.trim() || uploads.length > 0 || isSpeaking) return true
      return typed !== saved && Object.keys(changedFields(typed, saved)).length > 0
    },
    discard() {
      for (const upload of getState().uploads) upload.abort()
      setState(({ saved }) => ({ form: saved, phrase: '', uploads: [], isSpeaking: false }))
    },

    setSpeaking: (isSpeaking: boolean) => setState({ isSpeaking }),

    /** A file on its way counts as typed, and saving waits for it. */
    async upload(work: (signal: AbortSignal) => Promise<void>) {
      const upload = new AbortController()
      setState(({ uploads }) => ({ uploads: [...uploads, upload] }))
      try {
        await work(upload.signal)
      } finally {
        setState(({ uploads }) => ({ uploads: uploads.filter((other) => other !== upload) }))
      }
    },

    /** Shows what has to be mended before it can be saved. */
    showErrors: (error: string, errors: EditedState['errors'] = {}) => setState({ error, errors }),
    clearError: () => setState({ error: null, errors: {} }),

    /** Runs one save, preview or creation at a time. */
    async whileSaving(work: () => Promise<unknown>): Promise<boolean> {
      if (getState().saving) return false
      setState({ saving: true, error: null, errors: {} })
      try {
        await work()
        return true
      } catch (failure) {
        fail(failure)
        return false
      } finally {
        setState({ saving: false })
      }
    },

    /** Over what others have saved meanwhile. Whoever has typed on keeps it. */
    async save() {
      const { form: sent, saved: before, id: known, context } = getState()
      const now = await patchLatest(
        async () => (known === null ? sent : (await loadRoutineEditForm(known)).form),
        (latest) => mergeTyped(sent, before, latest),
        async (form) => ({ form, id: await saveRoutine(known, form, context?.isAdmin ?? false) }),
      )
      setState(({ form: typed }) => ({
        saved: now.form,
        form: typed === sent ? now.form : { ...now.form, ...changedFields(typed, sent) },
        id: now.id,
        savedAt: Date.now(),
        reviewedTask: null,
      }))
    },

    /** The steps fit this task now, at the service where they had to change. */
    setReviewed: (reviewedTask: string, hasChanges: boolean) =>
      setState(({ isBehind }) => ({ reviewedTask, isBehind: isBehind || hasChanges })),
    /** Takes over what was applied, which anything saved before would take back. */
    async reloadApplied() {
      const loaded = await loadRoutineEditForm(getState().id)
      setState(({ form: typed, saved }) => ({
        saved: loaded.form,
        form: mergeApplied(typed, saved, loaded.form),
        isBehind: false,
      }))
    },

    async draft() {
      const { form: asked, drafting } = getState()
      if (!asked.taskDescription.trim() || drafting.state === 'generating') return
      setState({ drafting: { ...NO_DRAFT, state: 'generating' } })
      let draft: RoutineDraft
      try {
        draft = await draftRoutine(asked)
      } catch (failure) {
        setDrafting({ state: 'invalid', reason: messageOf(failure) })
        return
      }
      if (draft.refusal) {
        setDrafting({ state: 'invalid', ...draft.refusal })
        return
      }
      const { form: typed, drafted } = getState()
      // What was changed since the press is the user's own.
      const own = changedFields(typed, asked)
      const fields = Object.fromEntries(
        Object.entries(fieldsOfDraft(draft, typed)).filter(([name]) => !(name in own)),
      ) as Partial<RoutineEditForm>
      setState({ drafted: addDraft(drafted, typed, fields) })
      change(fields)
      setDrafting({
        state: 'generated',
        suggestsSteps: asked.routine_mode === 'auto' && draft.isMulti,
      })
    },
    /** Gives back all that drafts have replaced. */
    revertDraft() {
      const { form: typed, drafted } = getState()
      if (drafted) change(withoutDrafts(drafted, typed))
      setState({ drafted: null, drafting: NO_DRAFT })
    },
    /** What an earlier draft has replaced can still be had back. */
    dismissRefusal: () => setDrafting({ state: getState().drafted ? 'generated' : 'idle' }),
    chooseAlternative(label: string) {
      change({ taskDescription: label })
      setState({ drafting: NO_DRAFT })
    },
    setDrafting,
  }
}

/** The fields that a part of the form shows: it is drawn again only when one of these changes. */
export const useFields = <Name extends keyof RoutineEditForm>(
  edited: EditedRoutine,
  ...names: Name[]
): Pick<RoutineEditForm, Name> =>
  useStore(
    edited,
    ({ form }) =>
      Object.fromEntries(names.map((name) => [name, form[name]])) as Pick<RoutineEditForm, Name>,
  )

export const useRoutineContext = (edited: EditedRoutine) =>
  useStore(edited, ({ context }) => context)

export const useFieldError = (edited: EditedRoutine, field: string) =>
  useStore(edited, ({ errors }) => errors[field])
