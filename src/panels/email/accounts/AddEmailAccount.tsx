import { useState } from 'react'
import { UnsavedInputContext, useUnsavedInputTracker } from '../../../kit/context/index.ts'
import { useActionRunner, useProviderSignIn } from '../../../kit/data/index.ts'
import {
  Button,
  HintText,
  List,
  Notice,
  ActionError,
  Row,
  usePhoneStylingAttribute,
} from '../../../kit/ui/index.ts'
import '../email.css'
import { ImapAccountForm } from './ImapAccountForm.tsx'

interface AddEmailAccountProps {
  /**
   * Number of connected IMAP inboxes, which is limited for each user. Undefined until it has
   * loaded.
   */
  imapCount: number | undefined
  imapLimit: number
  imapFull: boolean
  microsoftConnected: boolean | undefined
  onSaved: () => unknown
}

const GMAIL = '/settings/integrations/gmail/connect?add_account=1'
const NO_SPACE_HINT = 'All email spaces are in use. Disconnect an IMAP inbox below to add another.'
const MICROSOFT = '/settings/integrations/outlook-email/connect?add_account=1&label=Microsoft'

/**
 * Lets the user connect an email account. They choose the provider first, because each one is
 * connected differently.
 */
export function AddEmailAccount(props: AddEmailAccountProps) {
  const { imapCount, imapLimit, imapFull, microsoftConnected, onSaved } = props
  const [isOtherProvider, setOtherProvider] = useState(false)
  /**
   * Whether an inbox has just been connected. If the user can't add any more, the form is
   * unmounted, so the success message is shown here instead.
   */
  const [isSaved, setSaved] = useState(false)
  const unsavedInput = useUnsavedInputTracker()
  const { run, error } = useActionRunner()
  const signIn = useProviderSignIn(onSaved)
  const mark = usePhoneStylingAttribute('communications')
  const createSignInHandler = (signInUrl: string) => () =>
    void run('sign in', () => signIn(signInUrl))

  if (isOtherProvider && !imapFull)
    return (
      <div className="qv-mailbox-stack" {...mark}>
        <div>
          <Button
            tone="quiet"
            size="small"
            icon="back"
            onClick={() =>
              unsavedInput.confirmLeave(() => setOtherProvider(false), 'Discard unsaved changes?')
            }
          >
            Choose a different provider
          </Button>
        </div>
        <HintText>
          Connect your other email account. Your email provider can supply the secure IMAP server
          and password.
        </HintText>
        <UnsavedInputContext value={unsavedInput}>
          <ImapAccountForm
            initialPreset="other"
            onSaved={() => {
              setSaved(true)
              return onSaved()
            }}
          />
        </UnsavedInputContext>
      </div>
    )
  return (
    <div className="qv-mailbox-stack" {...mark}>
      {isOtherProvider && isSaved && <Notice tone="success">Connection verified and saved.</Notice>}
      <p>Choose your email provider to get started.</p>
      <ActionError>{error}</ActionError>
      <List>
        <Row
          startContent="mail"
          title="Gmail / Google Workspace"
          note={imapFull ? NO_SPACE_HINT : 'Guided setup with a Google app password.'}
          onOpen={imapFull ? undefined : createSignInHandler(GMAIL)}
        />
        <Row
          startContent={microsoftConnected ? 'check' : 'mail'}
          title="Microsoft / Outlook"
          note={
            microsoftConnected
              ? 'Already connected. Manage it in the account list below.'
              : microsoftConnected === false && 'Sign in with your Microsoft account.'
          }
          onOpen={microsoftConnected ? undefined : createSignInHandler(MICROSOFT)}
        />
        <Row
          startContent="mail"
          title="Other email provider"
          note={imapFull ? NO_SPACE_HINT : 'Connect a work or personal inbox using IMAP.'}
          onOpen={imapFull ? undefined : () => setOtherProvider(true)}
        />
      </List>
      <HintText>
        {imapCount !== undefined && `${imapCount} of ${imapLimit} IMAP inboxes connected. `}Gmail
        uses an IMAP space. Microsoft connects separately.
        <br />
        Google Calendar and Drive connect separately in Integrations.
      </HintText>
    </div>
  )
}
