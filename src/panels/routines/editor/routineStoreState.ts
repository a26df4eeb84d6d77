import { NO_DRAFT, type DraftingStatus } from './drafting/draft.ts'
import type { DraftChanges } from './drafting/revertDrafts.ts'
import { getDefaultRoutineForm, type RoutineEditorData, type RoutineEditForm } from './form.ts'

/** State of one routine in the editor. */
export interface RoutineStoreState {
  /** Id of the routine. Null until it is saved for the first time. */
  id: number | null
  /**
   * Additional data for the editor, such as connected integrations. Null until the form has loaded.
   */
  editorData: RoutineEditorData | null
  loadError: string | null
  /** The values of the form when the routine was last loaded or saved. */
  savedForm: RoutineEditForm
  /** The current values of the form, with the user's unsaved changes. */
  form: RoutineEditForm
  draftingStatus: DraftingStatus
  /** What the assistant's drafts have changed, so that the user can revert it. Null if nothing. */
  draftChanges: DraftChanges | null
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
  /** Why the form couldn't be saved. Displayed above it. */
  submitError: string | null
  /** Error messages for single fields. The keys are the names of the fields in the save request. */
  fieldErrors: Readonly<Record<string, string>>
}

/** State of a routine that hasn't been loaded yet. `id` is null for a new routine. */
export function getInitialRoutineState(id: number | null, isComparing: boolean): RoutineStoreState {
  const defaultForm = getDefaultRoutineForm(isComparing)
  return {
    id,
    editorData: null,
    loadError: null,
    savedForm: defaultForm,
    form: defaultForm,
    draftingStatus: NO_DRAFT,
    draftChanges: null,
    phraseInput: '',
    hasOwnSlug: id !== null,
    reviewedTask: null,
    hasUnloadedSteps: false,
    uploads: [],
    isDictating: false,
    saving: false,
    savedAt: 0,
    submitError: null,
    fieldErrors: {},
  }
}
