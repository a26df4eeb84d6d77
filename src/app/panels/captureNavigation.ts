import type { App } from '../state/app.ts'

/** Returns a function that returns whether the user is still in the same conversation and panel. */
export function captureNavigation({ panels, chat }: App): () => boolean {
  const navigation = panels.navigation()
  const { visit } = chat.getState()
  return () => panels.navigation() === navigation && chat.getState().visit === visit
}
