import { hasUnsavedEdits } from '../../kit/context/index.ts'
import type { App } from '../state/app.ts'

/** Returns whether there are unsaved edits. The assistant then opens no other panel. */
export const wouldLoseEdits = ({ panels }: App) => panels.hasUnsavedText() || hasUnsavedEdits()
