import type { AccountRecord } from '../account/accountRequests.ts'
import type { AccountSettings } from '../account/accountSettings.ts'
import { mergeThemeOverrides, type SettingsFormActions } from '../account/useSettingsFormActions.ts'
import { useBackgroundPhoto } from './background/useBackgroundPhoto.ts'
import { useLogoActions } from './branding/useLogoActions.ts'

export type Images = ReturnType<typeof useLogoAndBackgroundSettings>

interface ImagesOptions {
  settings: AccountSettings
  formActions: SettingsFormActions
  changeRecord: (update: (record: AccountRecord) => AccountRecord) => void
  onBrandSaved: (brand: { logoUrl: string }) => void
  isShown: boolean
}

/**
 * Returns the logo and the background photo with their actions. Both are saved immediately, and an
 * upload continues while another tab of the settings is open.
 */
export function useLogoAndBackgroundSettings({
  settings,
  formActions,
  changeRecord,
  onBrandSaved,
  isShown,
}: ImagesOptions) {
  const changeLoadedAccountSettings = (
    getChanges: (saved: AccountSettings) => Partial<AccountSettings>,
  ) =>
    changeRecord((record) => ({
      ...record,
      settings: record.settings && { ...record.settings, ...getChanges(record.settings) },
    }))
  const logo = useLogoActions(isShown, (logo_url) => {
    changeLoadedAccountSettings(() => ({ logo_url }))
    onBrandSaved({ logoUrl: logo_url ?? '' })
  })
  const photo = useBackgroundPhoto(isShown, settings.theme_overrides, (patch) => {
    changeLoadedAccountSettings((saved) => ({
      theme_overrides: mergeThemeOverrides(saved.theme_overrides, patch),
    }))
    formActions.changeTheme(patch)
  })
  return { logo, photo }
}
