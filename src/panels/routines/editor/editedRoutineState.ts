import type { DraftedFormState } from './drafting/createRoutineDrafting.ts'
import { NO_DRAFT } from './drafting/draft.ts'
import { getDefaultRoutineForm, type RoutineContext, type RoutineEditForm } from './form.ts'

/** State of one routine in the editor. */
export interface EditedState extends DraftedFormState {
  /** Id of the routine. Null until it is saved for the first time. */
  id: number | null
  /**
   * Additional data for the editor, such as connected integrations. Null until the form has loaded.
   */
  context: RoutineContext | null
  loadError: string | null
  /** The values of the form when the routine was last loaded or saved. */
  savedForm: RoutineEditForm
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

/** State of a routine that hasn't been loaded yet. `id` is null for a new routine. */
export function getInitialRoutineState(id: number | null, isComparing: boolean): EditedState {
  const defaultForm = getDefaultRoutineForm(isComparing)
  return {
    id,
    context: null,
    loadError: null,
    savedForm: defaultForm,
    form: defaultForm,
    phraseInput: '',
    hasOwnSlug: id !== null,
    drafting: NO_DRAFT,
    revertibleValues: null,
    reviewedTask: null,
    hasUnloadedSteps: false,
    uploads: [],
    isDictating: false,
    saving: false,
    savedAt: 0,
    error: null,
    errors: {},
  }
}
