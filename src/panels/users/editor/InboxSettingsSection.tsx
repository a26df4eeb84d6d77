import { useActionRunner } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  confirmAction,
  FieldGrid,
  HintText,
  List,
  NumberField,
  ActionError,
  Row,
  SecretField,
  Section,
  TextField,
} from '../../../kit/ui/index.ts'
import { toTextOrEmpty } from '../../../lib/read.ts'
import { disconnectEmailProvider, type Provider } from '../userRequests.ts'
import { getPasswordFieldProps } from './UserProfileSections.tsx'
import type { SectionProps } from './section.ts'

interface InboxSectionProps extends SectionProps {
  onDisconnected: (provider: Provider) => Promise<unknown>
}

export function InboxSettingsSection({ form, data, userId, onDisconnected }: InboxSectionProps) {
  const { field } = form
  const { has_imap_config: hasImap } = data.email_providers
  return (
    <Section collapsible="phone" title="Email Inbox Settings">
      <HintText>How Quorvin reads this user’s email inbox.</HintText>
      {userId !== null && (
        <EmailProviderConnections data={data} userId={userId} onDisconnected={onDisconnected} />
      )}
      <p>
        <b>Admin Override:</b> Set IMAP credentials for this user
      </p>
      <FieldGrid columns={2}>
        <TextField label="IMAP Server" placeholder="imap.example.com" {...field('imap_host')} />
        <NumberField isTextValue label="IMAP Port" {...field('imap_port')} />
        <TextField
          label="Email Address"
          type="email"
          placeholder="name@example.com"
          {...field('imap_email')}
        />
        <SecretField
          label="Password / App Password"
          help="Leave blank to keep existing"
          placeholder={userId !== null && hasImap ? '********' : undefined}
          {...getPasswordFieldProps(form, 'imap_password')}
        />
      </FieldGrid>
      <HintText>
        Common servers: outlook.office365.com (Outlook), imap.mail.yahoo.com (Yahoo)
      </HintText>
    </Section>
  )
}

interface EmailProviderRow {
  key: string
  name: string
  isConnected: boolean
  /** Address of the connected account, if it's known. */
  detail: string
  note: string
  /** The provider that an administrator can disconnect, or null. */
  provider: Provider | null
  /** Name of the provider in the question before it's disconnected. */
  account: string
}

type EmailProvidersProps = Pick<InboxSectionProps, 'data' | 'onDisconnected'> & { userId: number }

function EmailProviderConnections({ data, userId, onDisconnected }: EmailProvidersProps) {
  const action = useActionRunner()
  const emailProviders = data.email_providers
  const rows: EmailProviderRow[] = [
    {
      key: 'gmail',
      name: 'Gmail',
      isConnected: emailProviders.has_google_token,
      detail: '',
      note: 'User connects Gmail from their profile page',
      provider: 'google',
      account: 'Google',
    },
    {
      key: 'outlook',
      name: 'Outlook',
      isConnected: emailProviders.has_outlook_token,
      detail: emailProviders.outlook_email,
      note: 'User connects Outlook from their profile page',
      provider: 'microsoft',
      account: 'Microsoft',
    },
    {
      key: 'imap',
      name: 'Manual IMAP',
      isConnected: emailProviders.has_imap_config,
      detail: toTextOrEmpty(data.user['imap_email']),
      note: '',
      provider: null,
      account: '',
    },
  ]
  return (
    <>
      <List>
        {rows.map(({ key, name, isConnected, provider, account, detail, note }) => (
          <Row
            key={key}
            title={
              <>
                {name}{' '}
                {emailProviders.current_provider === key && <Badge tone="accent">Active</Badge>}
              </>
            }
            note={note}
            endContent={
              <>
                {isConnected ? `✓ ${detail || 'Connected'}` : 'Not Connected'}
                {isConnected && provider && (
                  <Button
                    size="small"
                    busy={action.isBusy(provider)}
                    onClick={() => {
                      if (!confirmAction(`Disconnect this user's ${account} account?`)) return
                      void action.run(provider, name, async () => {
                        await disconnectEmailProvider(userId, provider)
                        await onDisconnected(provider)
                      })
                    }}
                  >
                    Disconnect
                  </Button>
                )}
              </>
            }
          />
        ))}
      </List>
      <ActionError>{action.error}</ActionError>
    </>
  )
}
