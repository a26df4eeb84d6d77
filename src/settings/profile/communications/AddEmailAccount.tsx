import { Button, Section } from '../../../kit/ui/index.ts'
import type { Connections } from './useConnections.ts'

/** Leads to the sign-in pages of the providers. */
export function AddEmailAccount({ accounts }: { accounts: Connections }) {
  const reply = accounts.list.data
  const count = reply?.manual_imap_connections_count ?? 0
  const limit = reply?.imap_limit ?? 3
  const isFull = reply !== undefined && count >= limit
  const hasMicrosoft = reply?.connections.some(({ provider }) => provider === 'outlook')
  return (
    <Section
      family="pf"
      icon="add"
      title="Add an email account"
      hint="Gmail, Microsoft or another email provider"
    >
      <div className="qv-profile-providers">
        <Button
          disabled={isFull}
          onClick={() => accounts.signIn('/settings/integrations/gmail/connect?add_account=1')}
        >
          Connect Gmail
        </Button>
        {isFull && (
          <p className="qv-profile-note">
            All email spaces are in use. Disconnect an IMAP inbox below to add another.
          </p>
        )}
        {hasMicrosoft ? (
          <p className="qv-profile-note">
            Microsoft: Already connected. Manage it in the account list below.
          </p>
        ) : (
          <Button
            onClick={() =>
              accounts.signIn(
                '/settings/integrations/outlook-email/connect?add_account=1&label=Microsoft',
              )
            }
          >
            Connect Microsoft
          </Button>
        )}
      </div>
      <p className="qv-profile-note">
        {count} of {limit} IMAP inboxes connected. Gmail uses an IMAP space. Microsoft connects
        separately.
      </p>
    </Section>
  )
}
