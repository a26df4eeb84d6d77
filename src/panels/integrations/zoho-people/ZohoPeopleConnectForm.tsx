import { useRef, type FormEvent } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import { CheckboxField, EditForm, SelectField, TextField } from '../../../kit/ui/index.ts'
import type { ZohoPeopleConnection } from './useZohoPeopleConnection.ts'
import { ZOHO_REGIONS, type ZohoPeopleStatus } from './zohoPeople.ts'

interface ConnectFormProps {
  status: ZohoPeopleStatus
  zohoConnection: ZohoPeopleConnection
  onClose: () => void
}

/** Form for connecting the user's own Zoho People account, which continues on Zoho's sign-in page. */
export function ZohoPeopleConnectForm({ status, zohoConnection, onClose }: ConnectFormProps) {
  // `submit` only returns whether it was successful, so the URL is passed on in this ref.
  const signInUrl = useRef('')
  const form = useForm(
    {
      label: status.label || 'My Zoho People',
      region: status.region || 'us',
      attendance: status.scopes.includes('attendance'),
    },
    async (values) => {
      signInUrl.current = await zohoConnection.requestSignInUrl(values)
      return values
    },
    { createsRecord: true },
  )
  /**
   * Saves the form before it opens Zoho's sign-in page. Otherwise, the browser would ask about
   * unsaved input before it leaves this page.
   */
  const submitAndSignInToZoho = async (event?: FormEvent) => {
    const isSaved = await form.submit(event)
    if (isSaved) await zohoConnection.signIn(signInUrl.current)
    return isSaved
  }
  return (
    <EditForm
      form={{ ...form, submit: submitAndSignInToZoho }}
      label="Connect Zoho People"
      saveLabel="Continue to Zoho"
      canSave={form.values.label.trim() !== '' && status.configured !== false}
      onCancel={onClose}
    >
      <TextField label="Account label" required maxLength={100} {...form.field('label')} />
      <SelectField label="Zoho region" options={ZOHO_REGIONS} {...form.field('region')} />
      {status.attendance_available && (
        <CheckboxField label="Include attendance" {...form.field('attendance')} />
      )}
    </EditForm>
  )
}
