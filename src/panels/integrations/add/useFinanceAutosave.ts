import { useEffect, useRef } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import type { FinanceChange } from '../finance.ts'
import type { IntegrationsState } from '../useIntegrations.ts'

/**
 * Saves each change of a finance setting immediately, even while an earlier change is still being
 * saved. `buildChange` describes what to save.
 */
export function useFinanceAutosave<Values>(
  saveChange: IntegrationsState['changeFinanceSettings'],
  buildChange: (changedValues: Values) => FinanceChange,
) {
  // The settings show their errors themselves. If the user has left them, `saveChange` does it.
  const areSettingsVisible = useRef(false)
  useEffect(() => {
    areSettingsVisible.current = true
    return () => {
      areSettingsVisible.current = false
    }
  }, [])
  const { runAlways, busy, error, clearError } = useActionRunner()
  return {
    busy,
    error,
    clearError,
    change: (changedValues: Values) =>
      runAlways('change', () =>
        saveChange(buildChange(changedValues), () => areSettingsVisible.current),
      ),
  }
}
