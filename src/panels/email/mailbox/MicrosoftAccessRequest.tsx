import { useState } from 'react'
import { useActionRunner, useProviderSignIn } from '../../../kit/data/index.ts'
import { Button, ActionError, Toolbar } from '../../../kit/ui/index.ts'
import { object, text } from '../../../lib/read.ts'
import { isWebAddress, path } from '../../../lib/urls.ts'
import { requestMailbox } from './mailbox.ts'

interface MicrosoftAccessProps {
  inboxUuid: string
  onReturn: () => unknown
}

/**
 * Asks the user to allow the app to change emails in Outlook. Connecting the inbox only gave the
 * app read access.
 */
export function MicrosoftAccessRequest({ inboxUuid, onReturn }: MicrosoftAccessProps) {
  const { run, busy: isRequestingLink, error } = useActionRunner()
  /** Whether the sign-in page is open. */
  const [isSigningIn, setSigningIn] = useState(false)
  // Only the phone app calls this function, once the user has returned from the sign-in page. In a
  // browser, the sign-in page replaces this one, which then loads again.
  const openSignInPage = useProviderSignIn(() => {
    setSigningIn(false)
    return onReturn()
  })
  const requestMailboxAccess = () =>
    void run('connect', async () => {
      const { url } = await requestMailbox(path`/inbox/${inboxUuid}/connect`, {
        method: 'POST',
        read: object({ url: text }),
      })
      if (!isWebAddress(url)) throw new Error('That link cannot be opened securely.')
      await openSignInPage(url)
      setSigningIn(true)
    })
  const isOpening = isRequestingLink || isSigningIn
  return (
    <div className="qv-mailbox-consent">
      <strong className="qv-mailbox-consent-title">Enable Microsoft mailbox actions</strong>
      <p>
        This inbox currently has read-only access. Authorize mailbox changes with Microsoft, then
        choose what Quorvin may do below. Your calendar and OneDrive connection stay available.
      </p>
      <p>
        Microsoft’s permission covers reading and changing mail. Quorvin applies your separate Off /
        Ask me first / Automatic choices. Work or school administrators may need to approve access.
      </p>
      <Toolbar>
        <Button tone="primary" icon="shield" busy={isOpening} onClick={requestMailboxAccess}>
          {isOpening ? 'Opening Microsoft…' : 'Continue to Microsoft'}
        </Button>
      </Toolbar>
      <ActionError>{error}</ActionError>
    </div>
  )
}
