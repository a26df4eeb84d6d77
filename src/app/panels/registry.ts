import type { RegisteredPanel } from '../../kit/panels/index.ts'
import { PANEL_IDS } from '../../lib/panels.ts'

const registrations = import.meta.glob<Record<string, RegisteredPanel | RegisteredPanel[]>>(
  '../../**/panel.ts',
  {
    eager: true,
  },
)

/**
 * All panels that `panel.ts` files export, one by one or as an array. If two are open, the later
 * one in this list is on top.
 */
export const PANELS: readonly RegisteredPanel[] = Object.values(registrations)
  .flatMap((exported) => Object.values(exported).flat())
  .sort((one, other) => PANEL_IDS.indexOf(one.id) - PANEL_IDS.indexOf(other.id))
