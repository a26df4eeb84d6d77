import { useEffect, useEffectEvent, useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { Preferences } from '../records.ts'
import { getDashboardSettings, type Choices } from './choices.ts'

const AUTOSAVE_DELAY_MS = 900

interface AutosaveOptions {
  preferences: Preferences
  /** Whether another action of the dialog is running. Automatic saves wait until it has ended. */
  isActionRunning: boolean
  saveChoices: (choices: Choices) => Promise<void>
}

/**
 * Holds the user's choices in the dialog for configuring the dashboard, and saves them shortly
 * after the last change.
 */
export function useAutosavedChoices(options: AutosaveOptions) {
  const { preferences, isActionRunning, saveChoices } = options
  /** Error of the last save. It stays visible while the next attempt is running. */
  const [error, setError] = useState<string | null>(null)
  /** The choices that were last sent to the service, as JSON. */
  const [lastSentChoices, setLastSentChoices] = useState('')
  const form = useForm(
    getDashboardSettings(preferences),
    async (choices) => {
      setLastSentChoices(JSON.stringify(choices))
      try {
        await saveChoices(choices)
        setError(null)
      } catch (failure) {
        setError(getErrorMessage(failure))
        throw failure
      }
      return choices
    },
    { savesInBackground: true },
  )

  const { values, dirty: isDirty } = form
  const isBusy = form.saving || isActionRunning
  // The service rejects a dashboard without modules.
  const hasModules = values.modules.length > 0 && values.mobile_modules.length > 0
  const canSaveNow = isDirty && !isBusy && preferences.storage_ready && hasModules
  // Each render creates a new object with the values, so use JSON to detect changes.
  const choicesAsJson = JSON.stringify(values)
  useDebouncedSave(canSaveNow, choicesAsJson, () => void form.submit())

  return {
    values,
    isDirty,
    /** Whether the choices are being saved, or another action of the dialog is running. */
    isBusy,
    /**
     * Whether there are changes that can't be saved yet, because the dialog is busy. Choices that
     * are already being saved don't count.
     */
    hasChangesToSaveLater: isBusy && isDirty && choicesAsJson !== lastSentChoices,
    error,
    change(choices: Partial<Choices>) {
      setError(null)
      form.change(choices)
    },
    saveNow: form.submit,
    discard: form.discard,
    /**
     * Call this when the dialog closes. Saves the choices immediately instead of waiting for the
     * automatic save, or discards them if they can't be saved.
     */
    saveOrDiscard() {
      if (canSaveNow) void form.submit()
      else if (!isBusy) form.discard()
    },
  }
}

/** Calls `save` shortly after the last change of `choices`. */
function useDebouncedSave(canSave: boolean, choices: string, save: () => void) {
  const saveLatest = useEffectEvent(save)
  useEffect(() => {
    if (!canSave) return undefined
    const timer = setTimeout(saveLatest, AUTOSAVE_DELAY_MS)
    return () => clearTimeout(timer)
  }, [canSave, choices])
}
