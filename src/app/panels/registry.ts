import type { RegisteredPanel } from '../../kit/panels/index.ts'
import { PANEL_IDS } from '../../lib/panels.ts'

const registrations = import.meta.glob<Record<string, RegisteredPanel | RegisteredPanel[]>>(
  '../../**/panel.ts',
  {
    eager: true,
  },
)

/** Every panel that a `panel.ts` exports, alone or in a list. Of two that are open, the later one lies on top. */
export const PANELS: readonly RegisteredPanel[] = Object.values(registrations)
  .flatMap((exported) => Object.values(exported).flat())
  .sort((one, other) => PANEL_IDS.indexOf(one.id) - PANEL_IDS.indexOf(other.id))
