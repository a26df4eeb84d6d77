import { useCopyToClipboard } from '../../../kit/data/index.ts'
import { Button } from '../../../kit/ui/index.ts'
import { getIntakeEmailAddress } from '../../../lib/intakeAddress.ts'
import { SettingsCard } from '../../account/SettingsCard.tsx'

/** Shows the email address to which users can forward mail for their account. */
export function IntakeEmailCard({ slug }: { slug: string | null }) {
  const { result, copy } = useCopyToClipboard()
  const address = getIntakeEmailAddress(slug)
  if (!address) return null
  return (
    <SettingsCard title="Your Quorvin Email">
      <p>
        This is your account’s unique inbound email address. Forward emails here and Quorvin will
        process them for your account — morning briefings, support tickets, lead intake, and more.
      </p>
      <div className="qv-settings-address">
        <code>{address}</code>
        {/* Only offer to copy the account's own address. Without a slug, this is a general one. */}
        {slug && (
          <Button size="small" onClick={() => void copy(address)}>
            {result === 'Copied' ? 'Copied!' : (result ?? 'Copy')}
          </Button>
        )}
      </div>
    </SettingsCard>
  )
}
