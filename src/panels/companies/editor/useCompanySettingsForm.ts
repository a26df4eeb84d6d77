import { useEffect, useRef, type FormEvent } from 'react'
import { mergeSelectionWithLatest, useFlashMessage, useForm } from '../../../kit/data/index.ts'
import { toArrayOrEmpty } from '../../../lib/read.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { loadCompany, type Company } from '../company.ts'
import type { TabProps } from './tabs.ts'

interface SettingsOptions<Values> extends Pick<
  TabProps,
  'detail' | 'onSaved' | 'changeOptimistically'
> {
  read: (company: Company) => Values
  /** Converts the settings to fields of the company's record. */
  serialize: (values: Values) => Partial<Company>
  save: (companyId: number, values: Values) => Promise<unknown>
}

/**
 * Form for settings that are stored in the company's record. Saving it keeps what colleagues have
 * changed in the meantime.
 */
export function useCompanySettingsForm<Values extends object>(options: SettingsOptions<Values>) {
  const { detail, onSaved, changeOptimistically, read, serialize, save } = options
  const { id } = detail.company
  const [savedMessage, flash] = useFlashMessage(2500)
  const savedSettings = read(detail.company)
  /**
   * The value that each field had before the user changed it. It is kept here, because the
   * company's record may be reloaded while there are unsaved changes.
   */
  const valuesBeforeEdits = useRef({ ...savedSettings })
  const form = useForm(savedSettings, async (submitted, changed) => {
    const values = mergeSettingsChanges(
      read((await loadCompany(id)).company),
      valuesBeforeEdits.current,
      changed,
    )
    await changeOptimistically(
      () => save(id, values),
      (latest) => ({ ...latest, company: { ...latest.company, ...serialize(values) } }),
    )
    // The user may have kept editing during the save. Compare these edits with the submitted
    // values, because the merged values can contain changes by colleagues that the form didn't
    // show.
    valuesBeforeEdits.current = { ...submitted }
    onSaved()
    return values
  })
  useEffect(() => {
    // Don't update the values during a save: the company's record already contains the changes, but
    // saving them can still fail.
    if (form.saving) return
    for (const name of Object.keys(savedSettings) as (keyof Values)[]) {
      const isEdited = !sameJsonContent(form.values[name], savedSettings[name])
      if (!isEdited) valuesBeforeEdits.current[name] = savedSettings[name]
    }
  })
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
function mergeSettingsChanges<Values extends object>(
  latest: Values,
  before: Values,
  changed: Partial<Values>,
): Values {
  const changes = Object.entries(changed).map(([name, value]) => {
    if (!Array.isArray(value)) return [name, value]
    const getSelection = (values: Values) => toArrayOrEmpty(values[name as keyof Values])
    return [name, mergeSelectionWithLatest(getSelection(latest), getSelection(before), value)]
  })
  return { ...latest, ...Object.fromEntries(changes) }
}
