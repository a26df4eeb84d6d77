import type { SettingsFormActions } from '../../account/useSettingsFormActions.ts'
import type { ActiveTheme } from '../theme/themeVariables.ts'
import type { ThemeBackground, ThemeOverrides } from './background.ts'
import type { BackgroundPhoto } from './useBackgroundPhoto.ts'

export interface ChatBackgroundPickerProps {
  overrides: ThemeOverrides
  catalog: readonly ThemeBackground[]
  assetBase: string
  theme: ActiveTheme
  formActions: SettingsFormActions
  photo: BackgroundPhoto
}

/** Props of the options for one type of background, such as a color or a photo. */
export type BackgroundOptionsProps = ChatBackgroundPickerProps & { baseColor: string }
