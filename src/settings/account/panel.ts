/*
 * Registers the account settings panel and turns what its callbacks report into changes of the
 * host's session.
 */
import { definePanel } from '../../kit/panels/index.ts'

export const accountSettings = definePanel({
  id: 'account_settings',
  load: () => import('./AccountSettingsPanel.tsx'),
  names: { assistant: 'system_settings' },
  wide: true,
  defaultTarget: { initialTab: null },
  props: (host, { initialTab }) => ({
    initialTab,
    // An empty key leaves `persona` out of the change, so only the profile is passed on.
    onPersonaSaved: (personaProfile) =>
      host.changeSession({
        personaProfile,
        ...(personaProfile.key && { persona: personaProfile.key }),
      }),
    onChatAvatarPreferenceSaved: (chatAvatarEnabled) => host.changeSession({ chatAvatarEnabled }),
    onBrandSaved: host.changeSession,
    ...(host.hasTool('memory') && { onOpenMemory: () => host.open('memory') }),
  }),
  leaveQuestion: 'Discard unsaved System Settings changes?',
})
