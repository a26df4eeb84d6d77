import { useLayoutEffect, useRef, useState } from 'react'
import type { Form } from '../../kit/data/index.ts'
import type { OverridesPatch, ThemeOverrides } from '../appearance/background/background.ts'
import type { AccountSettings } from './accountSettings.ts'

/**
 * Changes to what is being edited. They are the same functions for as long as the panel is open, so
 * that a card or colour which hasn't changed isn't drawn again.
 */
export interface Edits {
  /** As it is at this moment, for what begins with a press and ends later. */
  now: () => AccountSettings
  change: (part: Partial<AccountSettings>) => void
  /** Changes single parts of the theme; null gives them back to it. */
  changeTheme: (patch: OverridesPatch) => void
}

export function useEdits(form: Pick<Form<AccountSettings>, 'values' | 'change'>): Edits {
  const latest = useRef(form)
  useLayoutEffect(() => {
    latest.current = form
  })
  const [edits] = useState<Edits>(() => {
    const now = () => latest.current.values
    const change: Edits['change'] = (part) => latest.current.change(part)
    return {
      now,
      change,
      changeTheme: (patch) =>
        change({ theme_overrides: patchOverrides(now().theme_overrides, patch) }),
    }
  })
  return edits
}

export function patchOverrides(
  overrides: ThemeOverrides | null,
  patch: OverridesPatch,
): ThemeOverrides {
  const patched = Object.entries({ ...overrides, ...patch })
  return Object.fromEntries(patched.filter(([, value]) => value !== null)) as ThemeOverrides
}
