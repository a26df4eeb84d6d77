import type { FormEvent } from 'react'
import { mergeSelectionWithLatest, useFlashMessage, useForm } from '../../../kit/data/index.ts'
import { toArrayOrEmpty } from '../../../lib/read.ts'
import type { Company } from '../company.ts'
import { loadCompany } from '../companyRequests.ts'
import type { TabProps } from './tabs.ts'
import { useOriginalValues } from './useOriginalValues.ts'

interface SettingsOptions<Settings> extends Pick<
  TabProps,
  'detail' | 'onSaved' | 'changeOptimistically'
> {
  read: (company: Company) => Settings
  /** Converts the settings to fields of the company's record. */
  serialize: (settings: Settings) => Partial<Company>
  save: (companyId: number, settings: Settings) => Promise<unknown>
}

/**
 * Form for settings that are stored in the company's record. Saving it keeps what colleagues have
 * changed in the meantime.
 */
export function useCompanySettingsForm<Settings extends object>(
  options: SettingsOptions<Settings>,
) {
  const { detail, onSaved, changeOptimistically, read, serialize, save } = options
  const { id } = detail.company
  const [savedMessage, flash] = useFlashMessage(2500)
  const savedSettings = read(detail.company)
  const form = useForm(savedSettings, mergeAndSave)
  /**
   * The settings before the user edited them. For example, the user has selected Texas in addition
   * to Ohio. If a colleague has saved Ohio and Utah since, comparing with the original Ohio shows
   * that only Texas has to be added.
   */
  const { getOriginalValues, markSubmitted } = useOriginalValues({
    savedValues: savedSettings,
    formValues: form.values,
    // During a save, `savedSettings` already contains the changes, but saving them can still fail.
    isPaused: form.saving,
  })

  async function mergeAndSave(
    submittedSettings: Settings,
    changes: Partial<Settings>,
  ): Promise<Settings> {
    const latestSettings = read((await loadCompany(id)).company)
    const mergedSettings = mergeSettingsChanges(latestSettings, getOriginalValues(), changes)
    await changeOptimistically({
      update: (latest) => ({
        ...latest,
        company: { ...latest.company, ...serialize(mergedSettings) },
      }),
      save: () => save(id, mergedSettings),
    })
    markSubmitted(submittedSettings)
    onSaved()
    return mergedSettings
  }

  return {
    form,
    savedMessage: form.saving || form.dirty ? null : savedMessage,
    submit: async (event: FormEvent) => {
      if (await form.submit(event)) flash('✓ Saved')
    },
  }
}

/**
 * Applies the user's changes to the latest settings of the company. Lists are merged, because two
 * people may have selected different items.
 */
function mergeSettingsChanges<Settings extends object>(
  latestSettings: Settings,
  originalSettings: Settings,
  changes: Partial<Settings>,
): Settings {
  const mergedChanges = Object.entries(changes).map(([name, value]) => {
    if (!Array.isArray(value)) return [name, value]
    const getSelection = (settings: Settings) => toArrayOrEmpty(settings[name as keyof Settings])
    return [
      name,
      mergeSelectionWithLatest(getSelection(latestSettings), getSelection(originalSettings), value),
    ]
  })
  return { ...latestSettings, ...Object.fromEntries(mergedChanges) }
}
