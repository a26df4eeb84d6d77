import { useState } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useForm, type Form, type Loaded } from '../../../kit/data/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import type { CompanyDetail } from '../company.ts'
import { createCompany } from './createCompany.ts'
import { getCompanyProfileValues, getSharedValues, type ProfileValues } from './profile.ts'
import { createNotesConflictChecks, saveProfile } from './saveProfile.ts'
import { useOriginalValues } from './useOriginalValues.ts'

export interface ProfileForm extends Form<ProfileValues> {
  /** Whether the company hasn't been created yet. */
  isNew: boolean
  /** Whether the company was just saved, without any changes since. */
  isSaved: boolean
}

interface ProfileOptions {
  companyLoad: Loaded<CompanyDetail>
  /** The company, or an empty one until it has loaded. */
  detail: CompanyDetail
  /** Whether a company that is created here becomes the account's own company. */
  isOwn: boolean
  /** Called when all input in the profile form is saved. */
  onSaved: () => void
}

/**
 * Returns the profile form of a company. For a new company, the first save creates it, and later
 * ones update it. That's why the fields stay editable during the first save: what the user types
 * then belongs to the same company.
 */
export function useCompanyProfileForm(options: ProfileOptions): ProfileForm {
  const { companyLoad, detail, isOwn, onSaved } = options
  /** Id of the company that this form has created. The id in `detail` stays 0. */
  const [createdId, setCreatedId] = useState(0)
  const companyId = detail.company.id || createdId
  const [isSaved, setSaved] = useState(false)
  const [notesConflictChecks] = useState(createNotesConflictChecks)

  const savedValues = getCompanyProfileValues(detail)
  const form = useForm(savedValues, saveAndUpdatePanel, {
    onSaved,
    checks: companyId ? {} : { company_name: 'Company name is required.' },
  })
  const { getOriginalValues, markSubmitted } = useOriginalValues({
    savedValues: getSharedValues(savedValues),
    formValues: form.values,
  })

  async function saveAndUpdatePanel(
    values: ProfileValues,
    changes: Partial<ProfileValues>,
  ): Promise<ProfileValues> {
    setSaved(false)
    const profile = companyId
      ? await updateCompany(changes)
      : await createCompanyFromForm(values, changes)
    markSubmitted(getSharedValues(values))
    setSaved(true)
    companyLoad.setData((current) => applyProfileToDetail(profile, current))
    emitResourceChanged(['companies'])
    return profile
  }
  function updateCompany(changes: Partial<ProfileValues>) {
    const profile = { ...savedValues, id: companyId }
    return saveProfile(profile, getOriginalValues(), changes, notesConflictChecks)
  }
  async function createCompanyFromForm(values: ProfileValues, changes: Partial<ProfileValues>) {
    const newId = await createCompany(values, getOriginalValues(), changes, isOwn)
    setCreatedId(newId)
    const name = values.company_name.trim()
    emitAppEvent('quorvin:record-made', { resource: 'companies', id: newId, name })
    return values
  }

  return { ...form, isNew: !companyId, isSaved: isSaved && !form.dirty && !form.saving }
}

const applyProfileToDetail = (
  { hours, users, staff_users, ...company }: ProfileValues,
  detail: CompanyDetail,
): CompanyDetail => ({
  ...detail,
  company: {
    ...company,
    business_hours: JSON.stringify(hours),
    // Keep the id 0 of a new company. Otherwise, the panel would show more tabs before it closes.
    id: detail.company.id,
  },
  assigned_user_ids: users,
  assigned_staff_ids: staff_users,
})
