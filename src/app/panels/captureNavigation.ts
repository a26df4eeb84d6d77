import type { App } from '../state/app.ts'

/** Tells later whether the user has neither gone to another conversation nor to another panel. */
export function captureNavigation({ panels, chat }: App): () => boolean {
  const navigation = panels.navigation()
  const { visit } = chat.getState()
  return () => panels.navigation() === navigation && chat.getState().visit === visit
}
