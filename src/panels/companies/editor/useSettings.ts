import type { FormEvent } from 'react'
import { useFlash, useForm } from '../../../kit/data/index.ts'
import { loadCompany, type Company, type CompanyDetail } from '../company.ts'
import type { TabProps } from './tabs.ts'

interface SettingsOptions<Values> extends Pick<TabProps, 'detail' | 'onSaved'> {
  read: (company: Company) => Values
  save: (companyId: number, values: Values) => Promise<unknown>
}

/** Settings that stand in the company's record: what others have changed meanwhile stays. */
export function useSettings<Values extends object>(options: SettingsOptions<Values>) {
  const { detail, onSaved, read, save } = options
  const { company } = detail
  const [saved, flash] = useFlash(2500)
  const form = useForm(read(company), async (_, changed) => {
    const { company: latest }: CompanyDetail = await loadCompany(company.id)
    await save(company.id, { ...read(latest), ...changed })
    onSaved()
  })
  return {
    form,
    saved: form.saving ? null : saved,
    submit: async (event: FormEvent) => {
      if (await form.submit(event)) flash('✓ Saved')
    },
  }
}
