import { hasUnsavedEdits } from '../../kit/context/index.ts'
import type { App } from '../state/app.ts'

/** Whether an open panel holds what the user hasn't saved: the assistant then leaves all as it is. */
export const wouldLoseEdits = ({ panels }: App) => panels.hasUnsavedText() || hasUnsavedEdits()
