import { useLayoutEffect, useRef, useState } from 'react'
import type { Form } from '../../kit/data/index.ts'
import type { OverridesPatch, ThemeOverrides } from '../appearance/background/background.ts'
import type { AccountSettings } from './accountSettings.ts'

/**
 * Functions that read and change the edited settings. Their identity never changes, so that cards
 * without changes don't re-render.
 */
export interface SettingsFormActions {
  /**
   * Returns the current values. Use it in callbacks that run some time after a click, such as after
   * an upload.
   */
  getValues: () => AccountSettings
  change: (part: Partial<AccountSettings>) => void
  /** Changes some properties of the theme. Null restores the theme's default. */
  changeTheme: (patch: OverridesPatch) => void
}

export function useSettingsFormActions(
  form: Pick<Form<AccountSettings>, 'values' | 'change'>,
): SettingsFormActions {
  const latestForm = useRef(form)
  useLayoutEffect(() => {
    latestForm.current = form
  })
  const [formActions] = useState<SettingsFormActions>(() => {
    const getLatestFormValues = () => latestForm.current.values
    const change: SettingsFormActions['change'] = (changes) => latestForm.current.change(changes)
    return {
      getValues: getLatestFormValues,
      change,
      changeTheme: (patch) =>
        change({
          theme_overrides: mergeThemeOverrides(getLatestFormValues().theme_overrides, patch),
        }),
    }
  })
  return formActions
}

export function mergeThemeOverrides(
  overrides: ThemeOverrides | null,
  patch: OverridesPatch,
): ThemeOverrides {
  const patched = Object.entries({ ...overrides, ...patch })
  return Object.fromEntries(patched.filter(([, value]) => value !== null)) as ThemeOverrides
}
