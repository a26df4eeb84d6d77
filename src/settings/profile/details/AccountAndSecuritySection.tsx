import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  ButtonLink,
  confirmAction,
  FieldGrid,
  HelpPopover,
  HintText,
  SecretField,
  Section,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { flag } from '../../../lib/read.ts'
import { formatDate } from '../../../lib/time.ts'
import type { ProfileRecord } from '../profile.ts'
import type { Profile } from '../useUserProfileForm.ts'
import { getProfileFieldProps } from './ProfileDetailsForm.tsx'

interface SecuritySectionProps {
  profile: Profile
  record: ProfileRecord
}

/** Section for the user's name, email address, password and two-factor authentication. */
export function AccountAndSecuritySection({ profile, record }: SecuritySectionProps) {
  const { form, passwords, setPasswords, passwordErrors: errors } = profile
  return (
    <Section toolGroup="pf" icon="lock" title="Account & Security">
      <FieldGrid columns={2}>
        <TextField label="Full Name" required {...getProfileFieldProps(form, 'name')} />
        <TextField
          label="Preferred Name / Nickname"
          placeholder="What should I call you?"
          {...getProfileFieldProps(form, 'preferred_name')}
        />
        <TextField
          className="qv-field-wide"
          label="Login & Notification Email"
          type="email"
          required
          help="Used for login, password resets, and Quorvin notifications. Configure your inbox below if it's different."
          {...getProfileFieldProps(form, 'email')}
        />
        <SecretField
          label="Current Password"
          placeholder="Required to change password"
          autoComplete="current-password"
          error={errors['current_password']}
          readOnly={form.saving}
          value={passwords.current}
          onChange={(current) => setPasswords((previous) => ({ ...previous, current }))}
        />
        <SecretField
          label="New Password"
          placeholder="Leave blank to keep current"
          autoComplete="new-password"
          error={errors['new_password']}
          readOnly={form.saving}
          value={passwords.next}
          onChange={(next) => setPasswords((previous) => ({ ...previous, next }))}
        />
      </FieldGrid>
      <TwoFactorSettings record={record} onDisabled={profile.load.reload} />
    </Section>
  )
}

interface TwoFactorProps {
  record: ProfileRecord
  onDisabled: () => Promise<unknown>
}

function TwoFactorSettings({ record, onDisabled }: TwoFactorProps) {
  const isOn = flag(record['mfa_enabled'])
  const isRequired = flag(record['account_requires_mfa'])
  const since = formatDate(record['mfa_verified_at'])
  return (
    <div className="qv-profile-part">
      <h4 className="qv-profile-heading">
        Two-Factor Authentication {isOn && <Badge tone="success">Enabled</Badge>}{' '}
        {isRequired && <Badge tone="warning">Required</Badge>}
      </h4>
      {isOn && since && <HintText>Enabled since {since}.</HintText>}
      {isOn && isRequired && (
        <HintText>
          Your account requires two-factor authentication — it cannot be disabled.
        </HintText>
      )}
      {isOn && !isRequired && <DisableTwoFactorForm onDisabled={onDisabled} />}
      {!isOn && (
        <>
          <HelpPopover title="Two-Factor Authentication">
            <HintText>
              Add an extra layer of security by requiring a code from your authenticator app at
              login.
            </HintText>
          </HelpPopover>
          <ButtonLink size="small" href="/mfa/setup">
            Set Up Two-Factor Authentication
          </ButtonLink>
        </>
      )}
    </div>
  )
}

const DISABLE_QUESTION = 'Disable two-factor authentication? This makes your account less secure.'

const requestMfa = createHttpClient({
  sendsXhrHeader: true,
  errorMessageSources: [],
  ...getDefaultErrorMessageOptions('Failed to disable MFA'),
})

function DisableTwoFactorForm({ onDisabled }: Pick<TwoFactorProps, 'onDisabled'>) {
  const [password, setPassword] = useState('')
  const { run, busy, error, clearError } = useActionRunner()
  const disableMfa = () =>
    run('disable', async () => {
      if (!password) throw new Error('Enter your password to disable MFA.')
      if (!confirmAction(DISABLE_QUESTION)) return
      await requestMfa('/mfa/disable', { method: 'POST', json: { password }, read: 'response' })
      setPassword('')
      await onDisabled()
    })
  return (
    <>
      <SecretField
        label="Password"
        placeholder="Current password to disable"
        autoComplete="current-password"
        error={error}
        value={password}
        onChange={(newPassword) => {
          clearError()
          setPassword(newPassword)
        }}
      />
      <Toolbar>
        <Button tone="danger" size="small" busy={busy} onClick={() => void disableMfa()}>
          Disable MFA
        </Button>
      </Toolbar>
    </>
  )
}
