import { createRequiredContext, useStore } from '../../kit/data/index.ts'
import type { ItemState } from '../items/createCreativeItemEditor.ts'
import type { PrototypeSession, PrototypeEditor } from './createPrototypeEditor.ts'
import { newCadDocument, type PrototypeBrief, type Prototype } from './prototype.ts'

export interface PrototypeActions extends PrototypeEditor {
  /**
   * Runs an action, and blocks all other actions of the Creatives panel until it has finished.
   * Errors are shown as a toast.
   */
  runExclusive: (work: () => unknown) => Promise<boolean>
  /**
   * Asks whether to discard unsaved changes, for actions that would replace them. Returns whether
   * to continue.
   */
  confirmDiscard: () => boolean
}

/**
 * Functions for the open 3D prototype. The context doesn't contain the prototype's data, so that
 * typing doesn't re-render the components that use it.
 */
export const [PrototypeActionsContext, usePrototypeActions] =
  createRequiredContext<PrototypeActions>('PrototypeActionsContext')

/** Returns what isn't part of the open prototype, such as the selected stage. */
export const usePrototypeSession = <Picked>(pick: (session: PrototypeSession) => Picked): Picked =>
  useStore(usePrototypeActions().session, pick)

/** Returns the open prototype with its unsaved changes, and as it was last saved. */
export const usePrototypeSaveState = <Picked>(
  pick: (state: ItemState<Prototype>) => Picked,
): Picked => useStore(usePrototypeActions().itemEditor.store, pick)

/**
 * Returns a part of the open 3D prototype, including unsaved changes. Example:
 * `usePrototypeDraft(({ title }) => title)`.
 */
export const usePrototypeDraft = <Picked>(pick: (prototype: Prototype) => Picked): Picked =>
  usePrototypeSaveState(({ draft }) => pick(draft ?? EMPTY_PROTOTYPE))

/**
 * An empty prototype for the form fields, which stay mounted for a moment after the prototype was
 * closed.
 */
const EMPTY_PROTOTYPE = newCadDocument()

/** Returns one field of the open prototype's design brief, with a function to change it. */
export function usePrototypeBriefField<Name extends keyof PrototypeBrief>(name: Name) {
  const { change } = usePrototypeActions()
  const value = usePrototypeDraft(({ design_brief }) => design_brief[name])
  const setBriefField = (newValue: PrototypeBrief[Name]) =>
    change(
      (prototype) => ({
        ...prototype,
        design_brief: { ...prototype.design_brief, [name]: newValue },
      }),
      { undoStep: name },
    )
  return [value ?? undefined, setBriefField] as const
}
