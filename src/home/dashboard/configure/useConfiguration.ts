import { useEffect, useEffectEvent, useState } from 'react'
import { useAction, useForm, useQueuedClick } from '../../../kit/data/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { isMinimalDashboardTemplate } from '../../isMinimalDashboardTemplate.ts'
import { useHome } from '../../useHome.ts'
import type { Preferences } from '../records.ts'
import { loadLayout, savePreferences } from '../requests.ts'
import { useSection } from '../useSection.ts'
import { activePreset, choicesOf, type Choices } from './choices.ts'

const REST_MS = 900

/** The user's choices. They are saved automatically shortly after the last change. */
export function useConfiguration() {
  const { dashboard } = useHome()
  const preferences = useSection('preferences')
  const [notice, setNotice] = useState('')
  /**
   * Error of the last save. It stays visible while the next attempt, which starts automatically, is
   * running.
   */
  const [problem, setProblem] = useState<string | null>(null)
  const { run, busy, error, clearError } = useAction()
  const preset = activePreset(preferences)
  const [naming, setNaming] = useState<{ id: number | string; name: string } | null>(null)
  // Ignore the typed name if the user has switched to another preset.
  const typedName = naming && naming.id === preset?.id ? naming.name : null
  const newName = typedName?.trim() ?? ''
  const hasNewName = newName !== '' && newName !== preset?.name
  /** The choices that were sent last, as JSON. */
  const [sent, setSent] = useState('')

  async function write(
    body: Record<string, unknown>,
    told: (saved: Preferences | undefined) => string,
    why?: string,
  ) {
    const saved = await savePreferences(dashboard, body, why)
    await loadLayout(dashboard)
    setNotice(told(saved))
    // Newly selected modules may need sections that haven't been loaded yet.
    void dashboard.refresh()
  }
  /**
   * False if all presets are in use and none is selected. A change then can't be saved in a preset.
   */
  const hasPreset =
    preset !== undefined || preferences.custom_presets.length < preferences.max_custom_presets
  const writeChoices = (choices: Choices, isNew: boolean) =>
    write(
      {
        ...choices,
        save_custom_preset: hasPreset,
        create_custom_preset: isNew,
        ...(!isNew && preset && { preset_name: preset.name }),
      },
      (saved) =>
        hasPreset
          ? `Saved as ${(saved && activePreset(saved)?.name) ?? 'User Preset 1'}.`
          : 'Dashboard updated.',
    )
  const form = useForm(
    choicesOf(preferences),
    async (choices) => {
      setSent(JSON.stringify(choices))
      try {
        await writeChoices(choices, false)
        setProblem(null)
      } catch (failure) {
        setProblem(messageOf(failure))
        throw failure
      }
      return choices
    },
    { savesInBackground: true },
  )

  const isSaving = form.saving || busy
  const { values, dirty } = form
  const mayRest =
    dirty &&
    !isSaving &&
    preferences.storage_ready &&
    values.modules.length > 0 &&
    values.mobile_modules.length > 0
  const edits = JSON.stringify(values)
  const submit = useEffectEvent(() => void form.submit())
  useEffect(() => {
    if (!mayRest) return undefined
    const timer = setTimeout(submit, REST_MS)
    return () => clearTimeout(timer)
  }, [mayRest, edits])

  const rename = () =>
    run('apply', async () => {
      const body = { rename_preset_id: preset?.id, preset_name: newName }
      if (hasNewName) await write(body, () => 'Preset renamed.')
      // Keep the name if the user has typed a new one in the meantime.
      setNaming((now) => (now === naming ? null : now))
    })
  const isFree = !isSaving && !dirty
  const pressNext = useQueuedClick<'save name'>(!isFree, () => void rename())

  /** Saves a single change. Does nothing during another save or while there are unsaved choices. */
  const apply = (body: Record<string, unknown>, told = 'Dashboard updated.') =>
    !isSaving &&
    !dirty &&
    run('apply', () => write(body, () => told, 'That Dashboard view could not be applied.'))

  return {
    preferences,
    preset,
    values,
    isMinimal: isMinimalDashboardTemplate(preferences.active_template_key),
    isDirty: dirty,
    isSaving,
    /**
     * The user can't change anything during an explicit action, but can during an automatic save.
     */
    rests: busy,
    /** The user has changed something since the pending save began. */
    hasMore: isSaving && dirty && edits !== sent,
    notice,
    error: error ?? problem,
    change(choices: Partial<Choices>) {
      if (busy) return
      setNotice('')
      setProblem(null)
      clearError()
      form.change(choices)
    },
    /** Shows why something can't be chosen. */
    refuse: (reason: string) =>
      run('refuse', () => {
        throw new Error(reason)
      }),
    apply,
    discard: form.discard,
    /** Saves choices that are still waiting for the automatic save when the dialog closes. */
    saveWaiting() {
      if (mayRest) void form.submit()
      else if (!isSaving) form.discard()
    },
    /** Saves the choices, and the preset's name if the user has typed a new one. */
    save: async () => !isSaving && (await form.submit()) && (!hasNewName || (await rename())),
    /** The preset's new name while the user is typing it, or else null. */
    typedName,
    hasNewName,
    typeName: (name: string | null) =>
      setNaming(preset && name !== null ? { id: preset.id, name } : null),
    saveName() {
      if (isFree) void rename()
      else pressNext('save name')
    },
    createPreset: () => !isSaving && !dirty && run('apply', () => writeChoices(values, true)),
    restoreDefaults: () =>
      !isSaving &&
      run('apply', async () => {
        await write({ use_recommended_defaults: true }, () => 'Recommended defaults restored.')
        form.discard()
      }),
  }
}
