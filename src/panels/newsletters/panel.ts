/*
 * Registers the newsletters panel: its component is imported only when `load` is called, and its
 * props combine the current target with callbacks through which the panel changes that target,
 * opens the integrations or hands over to the assistant.
 */
import { definePanel } from '../../kit/panels/index.ts'

const id = 'newsletters'

export const newsletters = definePanel({
  id,
  load: () => import('./NewslettersPanel.tsx'),
  names: { assistant: id, dashboard: id, address: ['openNewsletters', 'openMailchimp'] },
  wide: true,
  defaultTarget: { audienceId: 'all', draftId: null },
  keptTargets: ['audienceId', 'draftId'],
  leaveQuestion: 'Discard unsaved Newsletter changes?',
  props: (host, target) => ({
    ...target,
    onAudience: (audienceId: string) => host.changeTarget({ audienceId }),
    onDraft: (draftId: number | string) => host.changeTarget({ draftId }),
    onOpenIntegrations: () => host.open('integrations', { initialCategory: 'marketing' }),
    onAskQuorvin: host.closeAndPrefill,
  }),
})
