import { Button, ActionError } from '../../../kit/ui/index.ts'
import type { ProfileForm } from '../editor/useCompanyProfileForm.ts'
import { PROFILE_FORM } from './profileFields.ts'

/**
 * Footer with the save button of a company's profile. It's outside the form, because the form
 * scrolls.
 */
export const ProfileFooter = ({ profile }: { profile: ProfileForm }) => (
  <div className="qv-company-footer">
    <ActionError>{profile.error}</ActionError>
    <span role="status" data-tone="success">
      {profile.isSaved && '✓ Saved'}
    </span>
    <Button type="submit" form={PROFILE_FORM} tone="primary" busy={profile.saving}>
      {profile.saving ? 'Saving…' : profile.isNew ? 'Create Company' : 'Save Changes'}
    </Button>
  </div>
)
