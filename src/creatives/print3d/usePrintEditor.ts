import { createRequiredContext, useStore } from '../../kit/data/index.ts'
import type { ItemState } from '../items/createCreativeItemEditor.ts'
import type { PrintSession, PrintEditor } from './create3dPrintEditor.ts'
import { newCadDocument, type PrintBrief, type Prototype } from './prototype.ts'

interface PrintActions extends PrintEditor {
  /**
   * Runs an action, and blocks all other actions of the Creatives panel until it has finished.
   * Errors are shown as a toast.
   */
  run: (work: () => unknown) => Promise<boolean>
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
export const [PrintEditorContext, usePrintEditor] =
  createRequiredContext<PrintActions>('PrintsContext')

/** Returns what isn't part of the open prototype, such as the selected stage. */
export const usePrintSession = <Picked>(pick: (session: PrintSession) => Picked): Picked =>
  useStore(usePrintEditor().session, pick)

/** Returns the open prototype with its unsaved changes, and as it was last saved. */
export const usePrototypeSaveState = <Picked>(
  pick: (state: ItemState<Prototype>) => Picked,
): Picked => useStore(usePrintEditor().itemEditor.store, pick)

/** Returns a part of the open 3D prototype. Example: `usePrototype(({ title }) => title)`. */
export const usePrototype = <Picked>(pick: (prototype: Prototype) => Picked): Picked =>
  usePrototypeSaveState(({ draft }) => pick(draft ?? EMPTY_PROTOTYPE))

/**
 * An empty prototype for the form fields, which stay mounted for a moment after the prototype was
 * closed.
 */
const EMPTY_PROTOTYPE = newCadDocument()

/** Returns one field of the open prototype's design brief, with a function to change it. */
export function usePrintBriefField<Name extends keyof PrintBrief>(name: Name) {
  const { change } = usePrintEditor()
  const value = usePrototype(({ design_brief }) => design_brief[name])
  const setBriefField = (newValue: PrintBrief[Name]) =>
    change(
      (prototype) => ({
        ...prototype,
        design_brief: { ...prototype.design_brief, [name]: newValue },
      }),
      name,
    )
  return [value ?? undefined, setBriefField] as const
}
