import { createContext } from 'react'
import type { Workspace } from './workspace.ts'

export const WorkspaceContext = createContext<Workspace | null>(null)

/** Whether the panel around is open. */
export const OpenContext = createContext(true)

/** Whether the panel around waits out of sight for a way back: then it loads only what changes. */
export const BehindContext = createContext(false)
