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

/** The user's choices, which save themselves a moment after the last one. */
export function useConfiguration() {
  const { dashboard } = useHome()
  const preferences = useSection('preferences')
  const [notice, setNotice] = useState('')
  /** Stays while the next attempt runs, which begins by itself. */
  const [problem, setProblem] = useState<string | null>(null)
  const { run, busy, error, clearError } = useAction()
  const preset = activePreset(preferences)
  const [naming, setNaming] = useState<{ id: number | string; name: string } | null>(null)
  // Another preset isn't given the name that was meant for this one.
  const typedName = naming && naming.id === preset?.id ? naming.name : null
  const newName = typedName?.trim() ?? ''
  const hasNewName = newName !== '' && newName !== preset?.name
  /** The choices that were sent last. */
  const [sent, setSent] = useState('')

  async function write(
    body: Record<string, unknown>,
    told: (saved: Preferences | undefined) => string,
    why?: string,
  ) {
    const saved = await savePreferences(dashboard, body, why)
    await loadLayout(dashboard)
    setNotice(told(saved))
    // What is newly chosen may need sections that aren't there yet.
    void dashboard.refresh()
  }
  /** With all presets in use and none of them chosen, a change has none to be saved in. */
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
      // Unless another one is typed by now.
      setNaming((now) => (now === naming ? null : now))
    })
  const isFree = !isSaving && !dirty
  const pressNext = useQueuedClick<'save name'>(!isFree, () => void rename())

  /** One write at a time, and none over choices that aren't saved yet. */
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
    /** While they save themselves, more can be chosen. */
    rests: busy,
    /** Something was chosen since the save began that is on its way. */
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
    /** Says why something can't be chosen. */
    refuse: (reason: string) =>
      run('refuse', () => {
        throw new Error(reason)
      }),
    apply,
    discard: form.discard,
    /** Whoever leaves now has chosen too. What fails then is told by the browser. */
    saveWaiting() {
      if (mayRest) void form.submit()
      else if (!isSaving) form.discard()
    },
    /** With the name that is still being typed. */
    save: async () => !isSaving && (await form.submit()) && (!hasNewName || (await rename())),
    /** The new name of the preset, while it is being typed. */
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
