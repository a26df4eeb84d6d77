import { createContext, use } from 'react'

interface ShownModules {
  names: readonly string[]
  isNarrow: boolean
}

/**
 * The modules that the dashboard shows. A module can use this to leave out what another one already
 * shows.
 */
export const ShownModulesContext = createContext<ShownModules>({ names: [], isNarrow: false })
export const useShownDashboardModules = () => use(ShownModulesContext)
