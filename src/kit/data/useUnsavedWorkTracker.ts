import { useSaveTracker, type SaveTrackerOptions } from './useSaveTracker.ts'

interface UnsavedWorkOptions extends SaveTrackerOptions {
  /**
   * Whether the draft is kept when the panel switches views. It is then only lost when the panel
   * closes.
   */
  isKeptBetweenViews?: boolean
}

/** Used as `keptBy` for drafts that the panel itself keeps when it switches views. */
const KEPT_BY_PANEL = {}

/**
 * Tracks unsaved work that isn't in a `useForm`:
 *
 *     const unsaved = useUnsavedWorkTracker(letter !== saved && letter)
 *     const save = () => action.run('save', () => unsaved.trackSave(() => saveLetter(letter)))
 *
 * `draft` is the unsaved input, or something falsy once it is saved. Pass an array if its parts are
 * saved one by one, and a function if it is in a store. While there is a draft, the panel isn't
 * refreshed, and the app asks for confirmation before it closes.
 */
export function useUnsavedWorkTracker(
  draft: unknown,
  { isKeptBetweenViews = false, ...options }: UnsavedWorkOptions = {},
) {
  return useSaveTracker(() => listDraftParts(draft), {
    ...options,
    keptBy: isKeptBetweenViews ? KEPT_BY_PANEL : undefined,
  })
}

/**
 * Returns the parts of a draft that aren't empty: `['Dear Sam']` for "Dear Sam", `['Nails']` for
 * `['Nails', '']`, and `[]` for null.
 */
function listDraftParts(draft: unknown): unknown[] {
  const latestDraft = typeof draft === 'function' ? (draft as () => unknown)() : draft
  return [latestDraft].flat().filter(Boolean)
}

/**
 * For changes that are saved by a click, without any typed text: `backgroundSaves.trackSave(work)`. The
 * user can close the panel during the save. If the save then fails, the panel reopens.
 */
export const useBackgroundSaveTracker = () =>
  useUnsavedWorkTracker(null, { canLeaveWhileSaving: true })
