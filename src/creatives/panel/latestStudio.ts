import type { StudioCore } from './createStudioCore.ts'

/**
 * The latest studio of each user, by `scope`. Each time the Creatives panel is opened, it creates a
 * new studio. A save that was started in the previous one may still be pending then.
 */
const latestStudios = new Map<string, StudioCore>()

/**
 * Sets the studio of a newly opened panel as the latest one, so that pending saves are applied to it.
 * Returns the one that it replaces, if this user has opened the panel before.
 */
export function replaceLatestStudio(studio: StudioCore): StudioCore | undefined {
  const previousStudio = latestStudios.get(studio.scope)
  latestStudios.set(studio.scope, studio)
  return previousStudio
}

/** Returns a different studio than the given one if the user has closed and reopened the panel. */
export const getLatestStudio = (studio: StudioCore): StudioCore =>
  latestStudios.get(studio.scope) ?? studio
