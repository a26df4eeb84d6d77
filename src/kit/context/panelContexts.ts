import { createContext } from 'react'
import type { Workspace } from './workspace.ts'

export const WorkspaceContext = createContext<Workspace | null>(null)

/** Whether the surrounding panel is open. */
export const OpenContext = createContext(true)

/**
 * Whether the surrounding panel is hidden but kept for back navigation. It then only reloads
 * changed data.
 */
export const KeptForBackContext = createContext(false)
