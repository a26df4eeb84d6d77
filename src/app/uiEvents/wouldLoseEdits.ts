import { hasUnsavedEdits } from '../../kit/context/index.ts'
import type { App } from '../state/app.ts'

/** Returns whether an open panel has unsaved edits. The assistant then changes nothing. */
export const wouldLoseEdits = ({ panels }: App) => panels.hasUnsavedText() || hasUnsavedEdits()
