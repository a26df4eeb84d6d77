import { createContext } from 'react'
import { createUnsavedInputTracker } from './unsavedInputTracker.ts'

/** Unsaved input of the surrounding panel, or of the page if there is none. */
export const UnsavedInputContext = createContext(createUnsavedInputTracker(() => true))
