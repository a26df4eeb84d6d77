import { useState } from 'react'
import { useForm, type Form, type Loaded } from '../../../kit/data/index.ts'
import type { CompanyDetail } from '../company.ts'
import { createCompany, profileOf, saveProfile, type ProfileValues } from './profile.ts'

export interface ProfileForm extends Form<ProfileValues> {
  /** A new company was made of it: nothing can be saved twice. */
  isCreated: boolean
  /** It was just saved, and nothing has been typed since. */
  isSaved: boolean
}

interface ProfileOptions {
  record: Loaded<CompanyDetail>
  /** What is shown until the company is there. */
  detail: CompanyDetail
  /** The new company is the account's own. */
  isOwn: boolean
  onSaved: (isCreated: boolean) => void
}

/** The profile of a company, or of one that isn't there yet. */
export function useProfile({ record, detail, isOwn, onSaved }: ProfileOptions): ProfileForm {
  const [isCreated, setCreated] = useState(false)
  const [isSaved, setSaved] = useState(false)
  const shown = profileOf(detail)

  const form = useForm(shown, async (values, changed) => {
    setSaved(false)
    if (shown.id) {
      const saved = await saveProfile(shown, changed)
      record.change(() => saved)
      await record.reload()
    } else {
      if (!values.company_name?.trim()) throw new Error('Company name is required.')
      const company = await createCompany(values, isOwn)
      setCreated(true)
      // It keeps its place as a new one until the panel closes.
      record.change((known) => ({ ...known, company: { ...company, id: 0 } }))
    }
    setSaved(true)
    onSaved(!shown.id)
  })
  return {
    ...form,
    isCreated,
    isSaved: isSaved && !form.dirty && !form.saving,
    submit: (event) => {
      event?.preventDefault()
      return isCreated ? Promise.resolve(false) : form.submit(event)
    },
  }
}
