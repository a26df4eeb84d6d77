import type { StudioCore } from '../../panel/createStudioCore.ts'
import type { OpenDesign } from './designState.ts'

/**
 * The latest state of the Creatives panel (`studio`) of each user, by `scope`. Each time the panel
 * is opened, it creates a new one. A save that was started before may still be pending then.
 */
const latestStudios = new Map<string, StudioCore>()

/**
 * Registers the state of a newly opened Creatives panel, so that pending saves are applied to it.
 */
export const registerLatestStudio = (studio: StudioCore): void =>
  void latestStudios.set(studio.scope, studio)

/**
 * Returns the design that was open when the user last closed the panel, if the response to a save
 * was still missing then. Call this before the newly opened panel is registered.
 */
export function getDesignWithPendingSave(scope: string): OpenDesign | null {
  const design = latestStudios.get(scope)?.design.getState()
  return design?.dirty && design.unansweredSave ? design : null
}

/** Returns a different studio than the given one if the user has closed and reopened the panel. */
export const getLatestStudio = (studio: StudioCore): StudioCore =>
  latestStudios.get(studio.scope) ?? studio
