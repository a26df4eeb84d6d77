import { createContext } from 'react'

/** The id of the heading that names the slide panel around; a dialog over it has a name of its own. */
export const PanelHeadingContext = createContext<string | undefined>(undefined)
