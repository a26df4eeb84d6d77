import { hasUnsavedEdits } from '../../kit/context/index.ts'
import type { App } from '../state/app.ts'

/**
 * Returns whether there are unsaved edits. If so, the assistant doesn't open another panel.
 * `hasUnsavedInput` checks the input that forms track, and `hasUnsavedEdits` the edits that panels
 * report to the assistant.
 */
export const hasAnyUnsavedEdits = ({ panels }: App) => panels.hasUnsavedInput() || hasUnsavedEdits()
