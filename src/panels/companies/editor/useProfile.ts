import { useEffect, useRef, useState } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useForm, type Form, type Loaded } from '../../../kit/data/index.ts'
import { announce } from '../../../lib/events.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { CompanyDetail } from '../company.ts'
import {
  createCompany,
  createNotesChecks,
  profileOf,
  saveProfile,
  type ProfileValues,
  type SharedValues,
} from './profile.ts'

export interface ProfileForm extends Form<ProfileValues> {
  /** The service doesn't have it yet. */
  isNew: boolean
  /** It was just saved, and nothing has been typed since. */
  isSaved: boolean
}

interface ProfileOptions {
  record: Loaded<CompanyDetail>
  /** What is shown until the company is there. */
  detail: CompanyDetail
  /** The new company is the account's own. */
  isOwn: boolean
  /** All that was typed is saved. */
  onSaved: () => void
}

/** The profile of a company, or of one that isn't there yet and is edited from its first save on. */
export function useProfile(options: ProfileOptions): ProfileForm {
  const { record, detail, isOwn, onSaved } = options
  const [createdId, setCreatedId] = useState(0)
  const [isSaved, setSaved] = useState(false)
  const shown = profileOf(detail)
  const id = shown.id || createdId
  const before = useRef<SharedValues>(shown)
  const [checks] = useState(createNotesChecks)

  const form = useForm(
    shown,
    async (values, changed) => {
      setSaved(false)
      const profile = id
        ? await saveProfile({ ...shown, id }, before.current, changed, checks)
        : values
      if (!id) {
        const created = await createCompany(values, before.current, changed, isOwn)
        setCreatedId(created)
        const name = values.company_name.trim()
        announce('quorvin:record-made', { resource: 'companies', id: created, name })
      }
      setSaved(true)
      const { hours, users, staff_users, ...company } = profile
      const business_hours = JSON.stringify(hours)
      record.change((known) => ({
        ...known,
        // A new one keeps its place as such until the panel closes.
        company: { ...company, business_hours, id: known.company.id },
        assigned_user_ids: users,
        assigned_staff_ids: staff_users,
      }))
      emitResourceChanged(['companies'])
      return profile
    },
    {
      onSaved,
      adds: false,
      checks: id ? {} : { company_name: 'Company name is required.' },
    },
  )
  useEffect(() => {
    // What isn't touched follows the service; the rest stays as it was when the user began.
    const latest = <Name extends keyof SharedValues>(name: Name) =>
      sameJsonContent(form.values[name], shown[name]) ? shown[name] : before.current[name]
    before.current = {
      hours: latest('hours'),
      users: latest('users'),
      staff_users: latest('staff_users'),
      staff_notes: latest('staff_notes'),
      admin_notes: latest('admin_notes'),
    }
  })
  return { ...form, isNew: !id, isSaved: isSaved && !form.dirty && !form.saving }
}
