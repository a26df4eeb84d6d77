import { Button, Refusal } from '../../../kit/ui/index.ts'
import type { ProfileForm } from '../editor/useProfile.ts'
import { PROFILE_FORM } from './profileFields.ts'

interface ProfileFooterProps {
  profile: ProfileForm
  isNew: boolean
}

/** Saves the profile from outside its form, which scrolls. */
export const ProfileFooter = ({ profile, isNew }: ProfileFooterProps) => (
  <div className="qv-company-footer">
    <Refusal>{profile.error}</Refusal>
    {profile.isSaved && (
      <span role="status" data-tone="success">
        ✓ Saved
      </span>
    )}
    <Button
      type="submit"
      form={PROFILE_FORM}
      tone="primary"
      busy={profile.saving}
      disabled={profile.isCreated}
    >
      {profile.saving ? 'Saving…' : isNew ? 'Create Company' : 'Save Changes'}
    </Button>
  </div>
)
