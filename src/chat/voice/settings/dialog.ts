import { defineDialog } from '../../../kit/panels/index.ts'

export const voiceSettings = defineDialog({
  name: 'voice_settings',
  load: () => import('./VoiceSettingsPanel.tsx'),
})
