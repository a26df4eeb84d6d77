import { createContext } from 'react'

/** The id of the heading that names the slide panel. Dialogs on top of it have their own. */
export const PanelHeadingContext = createContext<string | undefined>(undefined)
