/*
 * Saves the changed account settings and passes the result on, first to the shared record, then to
 * the callbacks, and finally to the theme's style sheet, which is reloaded. How that reload ends
 * decides whether the form reports a plain success or a theme error.
 */
import { useState } from 'react'
import { useForm } from '../../kit/data/index.ts'
import {
  THEME_RELOAD_FAILED,
  reloadThemeStyleSheet,
} from '../appearance/theme/reloadThemeStyleSheet.ts'
import type { AccountSettingsPanelProps } from './AccountSettingsPanel.tsx'
import { saveAccountSettings, type AccountRecord } from './accountRequests.ts'
import type { AccountSettings } from './accountSettings.ts'

interface AccountFormOptions extends Pick<
  AccountSettingsPanelProps,
  'onPersonaSaved' | 'onChatAvatarPreferenceSaved' | 'onBrandSaved'
> {
  settings: AccountSettings
  changeRecord: (update: (record: AccountRecord) => AccountRecord) => void
}

/** Form for all tabs of the settings. Saving it saves the changes in every tab. */
export function useAccountForm({ settings, changeRecord, ...callbacks }: AccountFormOptions) {
  const [outcome, setOutcome] = useState<'saved' | 'saved, theme not applied' | null>(null)
  const form = useForm(settings, async (values, changed) => {
    setOutcome(null)
    const saved = await saveAccountSettings(changed)
    // Settings from the response win. Without them, the changes are laid over the record's
    // settings. Returned lists replace only those of the same name.
    changeRecord((record) => {
      const editedSettings = record.settings && { ...record.settings, ...changed }
      return {
        ...record,
        settings: saved.settings ?? editedSettings,
        lists: { ...record.lists, ...saved.lists },
      }
    })
    if (saved.personaProfile) callbacks.onPersonaSaved(saved.personaProfile)
    // Compared with null because `false` must reach the callback, too.
    if (saved.chatAvatarEnabled !== null)
      callbacks.onChatAvatarPreferenceSaved(saved.chatAvatarEnabled)
    if (saved.settings) callbacks.onBrandSaved({ displayName: saved.settings.display_name })
    // The settings are already saved here, so a failed reload is caught and doesn't make the save
    // fail.
    try {
      await reloadThemeStyleSheet()
      setOutcome('saved')
    } catch {
      setOutcome('saved, theme not applied')
    }
    return saved.settings ?? values
  })
  // A new edit makes the form dirty, which hides both the success and the theme error.
  const isSaved = outcome !== null && !form.dirty && !form.saving
  const themeError = isSaved && outcome === 'saved, theme not applied' ? THEME_RELOAD_FAILED : null
  return { ...form, isSaved, error: form.error ?? themeError }
}
