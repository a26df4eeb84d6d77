import { useState } from 'react'
import { useLoad, usePoll } from '../../kit/data/index.ts'
import { getSession } from '../../lib/session.ts'
import {
  loadServiceRequestSettings,
  saveServiceRequestSettings,
  type ReceptionAlert,
  type ServiceRequestSettings,
  type SettingsChange,
} from './settings.ts'

export type Settings = ReturnType<typeof useServiceRequestSettings>

const RELOAD_FAILED =
  'Your change was saved, but the refreshed settings could not be loaded. Reopen Settings before editing again.'

interface SettingsOptions {
  /** Whether to reload the settings regularly, so that changes by others appear. */
  pollsForChanges?: boolean
  onSaved?: (() => void) | undefined
}

/**
 * Loads the settings for service requests. All components that use this hook share the loaded
 * settings.
 */
export function useServiceRequestSettings({
  pollsForChanges = false,
  onSaved,
}: SettingsOptions = {}) {
  const load = useLoad<ServiceRequestSettings>(
    ['service request settings'],
    loadServiceRequestSettings,
  )
  const [hasReloadFailed, setReloadFailed] = useState(false)
  const refresh = () => load.refreshInBackground()
  usePoll(refresh, { everyMs: 15_000, enabled: pollsForChanges })

  async function refreshOrWarn() {
    try {
      await refresh()
      setReloadFailed(false)
    } catch {
      setReloadFailed(true)
    }
  }

  return {
    load,
    data: load.data,
    refresh,
    /** Reloads the settings in the background and returns them. */
    async loadLatest(): Promise<ServiceRequestSettings> {
      await refresh()
      return load.waitForData()
    },
    /** Saves one part of the settings. The caller has to show errors. */
    async save(change: SettingsChange) {
      await saveServiceRequestSettings(change)
      await refreshOrWarn()
      onSaved?.()
    },
    /**
     * Records that the current user is taking care of the request or call in this alert. Called
     * after a click on "I’m handling this".
     */
    async claimAlert({ id }: ReceptionAlert) {
      await saveServiceRequestSettings({ acknowledge_reception_alert: id })
      const acknowledgment = {
        acknowledged_at: new Date().toISOString(),
        acknowledged_by: getSession().user?.name ?? '',
      }
      // Update the alert immediately, because the reload may fail.
      load.setData((current) => ({
        ...current,
        reception_alerts: current.reception_alerts.map((alert) =>
          alert.id === id ? { ...alert, ...acknowledgment } : alert,
        ),
      }))
      await refresh().catch(() => {})
    },
    /** Set if the last change was saved but the settings couldn't be reloaded. */
    warning: hasReloadFailed ? RELOAD_FAILED : null,
    refreshOrWarn,
  }
}
