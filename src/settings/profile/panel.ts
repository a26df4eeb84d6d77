/*
 * Defines the profile panel, whose component is imported on demand. The `role` picked from the
 * app's facts is combined with the target and host into its props.
 */
import { definePanel } from '../../kit/panels/index.ts'
import type { ProfilePanelProps } from './ProfilePanel.tsx'

export const profile = definePanel<'profile', ProfilePanelProps, Pick<ProfilePanelProps, 'role'>>({
  id: 'profile',
  load: () => import('./ProfilePanel.tsx'),
  names: { dashboard: 'profile' },
  defaultTarget: { initialTab: 'profile', initialSection: null, initialStatus: null },
  selectAppFacts: ({ role }) => ({ role }),
  props: (host, target, { role }) => ({ ...target, host, role }),
  leaveQuestion: 'Discard unsaved Profile changes?',
})
