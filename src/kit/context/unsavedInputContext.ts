import { createContext } from 'react'
import { createUnsavedInputTracker } from './unsavedInputTracker.ts'

/** Tracks the unsaved input of the surrounding panel, or of the page if there is no panel. */
export const UnsavedInputContext = createContext(createUnsavedInputTracker(() => true))
