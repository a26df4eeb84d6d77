import { createContext } from 'react'
import type { Workspace } from './workspace.ts'

export const WorkspaceContext = createContext<Workspace | null>(null)

/** Whether the surrounding panel is open. */
export const OpenContext = createContext(true)

/**
 * Whether the surrounding panel is hidden, but stays mounted for back navigation. A hidden panel
 * only reloads data that has changed.
 */
export const KeptForBackContext = createContext(false)
