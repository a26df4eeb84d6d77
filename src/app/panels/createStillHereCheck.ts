import type { App } from '../state/app.ts'

/**
 * Remembers the current conversation and panel. The returned function checks whether the user is
 * still there.
 */
export function createStillHereCheck({ panels, chat }: App): () => boolean {
  const navigation = panels.getNavigationCount()
  const { visitCount } = chat.getState()
  return () =>
    panels.getNavigationCount() === navigation && chat.getState().visitCount === visitCount
}
