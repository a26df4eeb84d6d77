import { useRef, useState } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useForm, type Form, type Loaded } from '../../../kit/data/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import type { CompanyDetail } from '../company.ts'
import { createCompany } from './createCompany.ts'
import { getCompanyProfileValues, getSharedValues, type ProfileValues } from './profile.ts'
import { createNotesConflictChecks, saveProfile } from './saveProfile.ts'
import { useOriginalValuesUpdate } from './useOriginalValuesUpdate.ts'

export interface ProfileForm extends Form<ProfileValues> {
  /** Whether the company hasn't been created yet. */
  isNew: boolean
  /** Whether the company was just saved, without any changes since. */
  isSaved: boolean
}

interface ProfileOptions {
  record: Loaded<CompanyDetail>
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
  const { record, detail, isOwn, onSaved } = options
  const savedValues = getCompanyProfileValues(detail)
  /** Id of the company that this form has created. The id in `detail` stays 0. */
  const [createdId, setCreatedId] = useState(0)
  const companyId = detail.company.id || createdId
  /** The shared fields before the user edited them, to merge the edits with those of colleagues. */
  const originalValues = useRef(getSharedValues(savedValues))
  const [isSaved, setSaved] = useState(false)
  const [notesConflictChecks] = useState(createNotesConflictChecks)

  const createCompanyFromForm = async (values: ProfileValues, changes: Partial<ProfileValues>) => {
    const newId = await createCompany(values, originalValues.current, changes, isOwn)
    setCreatedId(newId)
    const name = values.company_name.trim()
    emitAppEvent('quorvin:record-made', { resource: 'companies', id: newId, name })
    return values
  }
  const updateCompany = (changes: Partial<ProfileValues>) => {
    const profile = { ...savedValues, id: companyId }
    return saveProfile(profile, originalValues.current, changes, notesConflictChecks)
  }

  const form = useForm(
    savedValues,
    async (values, changes) => {
      setSaved(false)
      const profile = companyId
        ? await updateCompany(changes)
        : await createCompanyFromForm(values, changes)
      setSaved(true)
      record.setData((current) => applyProfileToDetail(profile, current))
      emitResourceChanged(['companies'])
      return profile
    },
    {
      onSaved,
      checks: companyId ? {} : { company_name: 'Company name is required.' },
    },
  )
  useOriginalValuesUpdate(originalValues, { formValues: form.values, savedValues })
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
