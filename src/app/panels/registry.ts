import type { RegisteredPanel } from '../../kit/panels/index.ts'
import { PANEL_IDS } from '../../lib/panels.ts'

const registrations = import.meta.glob<Record<string, RegisteredPanel | RegisteredPanel[]>>(
  '../../**/panel.ts',
  {
    eager: true,
  },
)

/**
 * All panels that the `panel.ts` files export, alone or in a list. If two are open, the later one
 * is on top.
 */
export const PANELS: readonly RegisteredPanel[] = Object.values(registrations)
  .flatMap((exported) => Object.values(exported).flat())
  .sort((one, other) => PANEL_IDS.indexOf(one.id) - PANEL_IDS.indexOf(other.id))
