import { UiIcon } from '../../kit/icons/index.ts'
import type { WorkspacePanelId } from '../../lib/panels.ts'
import { SLOTS } from '../layout/slots.ts'

/** The sign of a connected service. */
export function ServiceIcon({ panel }: { panel: WorkspacePanelId }) {
  const Sign = SLOTS.serviceIcon
  return Sign ? <Sign provider={panel.replace('_workspace', '')} /> : <UiIcon name="link" />
}
