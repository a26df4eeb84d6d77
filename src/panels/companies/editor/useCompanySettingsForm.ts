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
  const current = read(detail.company)
  /**
   * The value that each field had before the user changed it. It is kept here, because the
   * company's record may be reloaded while there are unsaved changes.
   */
  const base = useRef({ ...current })
  const form = useForm(current, async (submitted, changed) => {
    const values = mergeSettingsChanges(
      read((await loadCompany(id)).company),
      base.current,
      changed,
    )
    await changeOptimistically(
      () => save(id, values),
      (current) => ({ ...current, company: { ...current.company, ...serialize(values) } }),
    )
    // The user may have kept editing during the save. Compare these edits with the submitted
    // values, because the merged values can contain changes by colleagues that the form didn't
    // show.
    base.current = { ...submitted }
    onSaved()
    return values
  })
  useEffect(() => {
    // Don't update `base` during a save: the company's record already contains the changes, but
    // saving them can still fail.
    if (form.saving) return
    for (const name of Object.keys(current) as (keyof Values)[])
      if (sameJsonContent(form.values[name], current[name])) base.current[name] = current[name]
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
    const getSelectedFieldChoices = (values: Values) => toArrayOrEmpty(values[name as keyof Values])
    return [
      name,
      Array.isArray(value)
        ? mergeSelectionWithLatest(
            getSelectedFieldChoices(latest),
            getSelectedFieldChoices(before),
            value,
          )
        : value,
    ]
  })
  return { ...latest, ...Object.fromEntries(changes) }
}
