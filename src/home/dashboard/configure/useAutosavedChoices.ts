import { useEffect, useEffectEvent, useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { Preferences } from '../records.ts'
import { getSavedChoices, type Choices } from './choices.ts'

const AUTOSAVE_DELAY_MS = 900

interface AutosaveOptions {
  preferences: Preferences
  saveChoices: (choices: Choices) => Promise<void>
  /**
   * Whether an action of the dialog is running. It may replace the choices, so they can't be changed
   * or saved until it has ended.
   */
  isActionRunning: boolean
  /** Called before each change. */
  onChange: () => void
}

/**
 * Holds the user's choices in the dialog for configuring the dashboard, and saves them shortly
 * after the last change.
 */
export function useAutosavedChoices(options: AutosaveOptions) {
  const { preferences, saveChoices, isActionRunning, onChange } = options
  const [error, setError] = useState<string | null>(null)
  /** The choices of the last save, as JSON, even if it has failed. */
  const [lastSentJson, setLastSentJson] = useState('')

  /** The form clears its own error when it saves again. This one stays visible in the meantime. */
  async function saveAndKeepError(choices: Choices): Promise<Choices> {
    setLastSentJson(JSON.stringify(choices))
    try {
      await saveChoices(choices)
      setError(null)
    } catch (failure) {
      setError(getErrorMessage(failure))
      throw failure
    }
    return choices
  }
  const form = useForm(getSavedChoices(preferences), saveAndKeepError, {
    canLeaveWhileSaving: true,
  })

  const { values, dirty: isDirty, saving: isSaving } = form
  // The service rejects a dashboard without modules.
  const hasModules = values.modules.length > 0 && values.mobile_modules.length > 0
  const canSave =
    isDirty && !isSaving && !isActionRunning && preferences.storage_ready && hasModules

  // Each render creates a new object with the values, so use JSON to detect changes.
  const currentJson = JSON.stringify(values)
  const save = useEffectEvent(() => void form.submit())
  useEffect(() => {
    if (!canSave) return undefined
    // Each change restarts the delay. If a save fails, `canSave` becomes true again, so the save is
    // repeated after the same delay.
    const timer = setTimeout(save, AUTOSAVE_DELAY_MS)
    return () => clearTimeout(timer)
  }, [canSave, currentJson])

  return {
    values,
    isDirty,
    isSaving,
    canSave,
    /** Whether there are changes that no save has contained yet, not even one that is running. */
    hasUnsentChanges: isDirty && currentJson !== lastSentJson,
    error,
    canChange: !isActionRunning,
    change(changes: Partial<Choices>) {
      if (isActionRunning) return
      onChange()
      setError(null)
      form.change(changes)
    },
    /** Saves the choices without waiting for the automatic save. Resolves to whether it worked. */
    saveNow: form.submit,
    discard: form.discard,
  }
}
