import type { StudioCore } from '../../panel/createStudioCore.ts'
import type { OpenDesign } from './designState.ts'

/**
 * The latest state of the Creatives panel (`studio`) of each user, by `scope`. Each time the panel
 * is opened, it creates a new one. A save that was started before may still be pending then.
 */
const latestStudios = new Map<string, StudioCore>()

/**
 * Registers the state of a newly opened Creatives panel, so that pending saves are applied to it.
 * If the panel was closed before the response to a save arrived, returns the design that was open
 * then.
 */
export function registerStudioAndGetPendingDesign(studio: StudioCore): OpenDesign | null {
  const previousState = latestStudios.get(studio.scope)?.design.getState()
  latestStudios.set(studio.scope, studio)
  return previousState?.dirty && previousState.unansweredSave ? previousState : null
}

/** Returns a different studio than the given one if the user has closed and reopened the panel. */
export const getLatestStudio = (studio: StudioCore): StudioCore =>
  latestStudios.get(studio.scope) ?? studio
