import { useEffect, useRef, useState } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useForm, type Form, type Loaded } from '../../../kit/data/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { CompanyDetail } from '../company.ts'
import {
  createCompany,
  createNotesConflictChecks,
  getCompanyProfileValues,
  saveProfile,
  type ProfileValues,
  type SharedValues,
} from './profile.ts'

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
 * ones update it.
 */
export function useCompanyProfileForm(options: ProfileOptions): ProfileForm {
  const { record, detail, isOwn, onSaved } = options
  const [createdId, setCreatedId] = useState(0)
  const [isSaved, setSaved] = useState(false)
  const savedValues = getCompanyProfileValues(detail)
  const id = savedValues.id || createdId
  /** Values from before the user's edits, for merging and for detecting conflicts. */
  const baseValues = useRef<SharedValues>(savedValues)
  const [checks] = useState(createNotesConflictChecks)

  const form = useForm(
    savedValues,
    async (values, changed) => {
      setSaved(false)
      let profile = values
      if (id)
        profile = await saveProfile({ ...savedValues, id }, baseValues.current, changed, checks)
      else {
        const newId = await createCompany(values, baseValues.current, changed, isOwn)
        setCreatedId(newId)
        const name = values.company_name.trim()
        emitAppEvent('quorvin:record-made', { resource: 'companies', id: newId, name })
      }
      setSaved(true)
      const { hours, users, staff_users, ...company } = profile
      const business_hours = JSON.stringify(hours)
      record.setData((current) => ({
        ...current,
        // Keep the id 0 for a new company until the panel closes. `createdId` contains the real id.
        company: { ...company, business_hours, id: current.company.id },
        assigned_user_ids: users,
        assigned_staff_ids: staff_users,
      }))
      emitResourceChanged(['companies'])
      return profile
    },
    {
      onSaved,
      createsRecord: false,
      checks: id ? {} : { company_name: 'Company name is required.' },
    },
  )
  useEffect(() => {
    // For untouched fields, use the latest saved value. For edited ones, keep the value from before
    // the edit.
    const getBaseValue = <Name extends keyof SharedValues>(name: Name) =>
      sameJsonContent(form.values[name], savedValues[name])
        ? savedValues[name]
        : baseValues.current[name]
    baseValues.current = {
      hours: getBaseValue('hours'),
      users: getBaseValue('users'),
      staff_users: getBaseValue('staff_users'),
      staff_notes: getBaseValue('staff_notes'),
      admin_notes: getBaseValue('admin_notes'),
    }
  })
  return { ...form, isNew: !id, isSaved: isSaved && !form.dirty && !form.saving }
}
