import type { FormEvent } from 'react'
import { useFlash, useForm } from '../../../kit/data/index.ts'
import { loadCompany, type Company } from '../company.ts'
import type { TabProps } from './tabs.ts'

interface SettingsOptions<Values> extends Pick<TabProps, 'detail' | 'onSaved' | 'changeWhile'> {
  read: (company: Company) => Values
  /** The fields of the record in which they stand. */
  write: (values: Values) => Partial<Company>
  save: (companyId: number, values: Values) => Promise<unknown>
}

/** Settings that stand in the company's record: what others have changed meanwhile stays. */
export function useSettings<Values extends object>(options: SettingsOptions<Values>) {
  const { detail, onSaved, changeWhile, read, write, save } = options
  const { id } = detail.company
  const [saved, flash] = useFlash(2500)
  const form = useForm(read(detail.company), async (_, changed) => {
    const values = { ...read((await loadCompany(id)).company), ...changed }
    await changeWhile(
      () => save(id, values),
      (known) => ({ ...known, company: { ...known.company, ...write(values) } }),
    )
    onSaved()
    return values
  })
  return {
    form,
    saved: form.saving ? null : saved,
    submit: async (event: FormEvent) => {
      if (await form.submit(event)) flash('✓ Saved')
    },
  }
}
