/*
 * Defines the integrations panel: its names, its default target without filters, and the props for
 * its component, whose code is imported when `load` is called.
 */
import { definePanel } from '../../kit/panels/index.ts'
import type { IntegrationsPanelProps } from './IntegrationsPanel.tsx'

export const integrations = definePanel<'integrations', IntegrationsPanelProps>({
  id: 'integrations',
  load: () => import('./IntegrationsPanel.tsx'),
  names: { assistant: 'integrations', dashboard: 'integrations' },
  wide: true,
  defaultTarget: { initialCategory: null, initialStatus: null },
  props: (host, target) => ({ ...target, host }),
  leaveQuestion: 'Discard unsaved Integrations changes?',
})
