import { createContext, use, useSyncExternalStore } from 'react'
import { useShallow } from 'zustand/react/shallow'
import type { PanelHost } from '../kit/panels/index.ts'
import type { Dashboard, DashboardState } from './dashboard/createDashboard.ts'

/** What all of the start page works with. */
interface Home {
  dashboard: Dashboard
  host: PanelHost
  /** Opens the dialog that arranges the dashboard. */
  configure: () => void
}

export const HomeContext = createContext<Home | null>(null)

export function useHome(): Home {
  const home = use(HomeContext)
  if (!home) throw new Error('Put a HomeContext around this component.')
  return home
}

/** A part of what is known of the dashboard; the component draws again when this part changes. */
export function useDashboard<Part>(
  read: (state: DashboardState) => Part,
  { dashboard } = useHome(),
): Part {
  const select = useShallow(read)
  return useSyncExternalStore(dashboard.subscribe, () => select(dashboard.getState()))
}
