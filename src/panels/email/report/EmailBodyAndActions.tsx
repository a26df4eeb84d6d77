/*
 * Shows the expanded part of an email: it loads the text, lists the attachments and offers actions
 * on the email and its sender. The actions on the sender, the read state and leads share one
 * runner and one result message. They send their request first, and those that alter what the row
 * displays then report the change to the parent. The email itself comes from the props, so labels
 * such as "Mark as Read" change only after the parent has applied that report.
 */
import { Paperclip } from 'lucide-react'
import { useState } from 'react'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  HintText,
  Notice,
  RecordOrStatus,
  ActionError,
  Section,
  SelectField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { copyText } from '../../../lib/clipboard.ts'
import type { EmailRowProps } from './EmailRow.tsx'
import { EmailMailboxActions } from './EmailMailboxActions.tsx'
import {
  addEmailToLeads,
  changeReadState,
  runSenderAction,
  type EmailReference,
  type SenderAction,
} from './emailChanges.ts'
import { loadEmailBody, type ReviewedEmail } from './report.ts'
import { CONTACT_TYPES, getEmailDetailsText, formatAttachmentSize } from './reportTexts.ts'

interface EmailBodyProps extends Pick<
  EmailRowProps,
  | 'email'
  | 'canAddLeads'
  | 'canManage'
  | 'completedSenderActions'
  | 'onSenderActionDone'
  | 'onChange'
> {
  /**
   * Identifies the email in requests, whereas the callbacks to the parent use the id of the email
   * object.
   */
  emailReference: EmailReference
}

/** The expanded part of an email: its text, attachments and actions. */
export function EmailBodyAndActions(props: EmailBodyProps) {
  const { email, emailReference, canManage } = props
  // The key contains both ids used by the request, so the text of one email isn't taken for that
  // of another email or review.
  const body = useLoad(
    ['email body', emailReference.reviewUuid, emailReference.emailId],
    (signal) => loadEmailBody(emailReference.reviewUuid, emailReference.emailId, signal),
  )
  return (
    <>
      <RecordOrStatus loadState={body}>
        {(text) => <div className="qv-email-text">{text}</div>}
      </RecordOrStatus>
      <AttachmentDetails email={email} />
      {!email.message_url && <CopyEmailDetailsButton email={email} />}
      {canManage && <EmailMailboxActions emailReference={emailReference} />}
      <EmailAndSenderActions {...props} />
    </>
  )
}

/**
 * A list with files is shown whatever the two flags say. In each line, a missing name or size is
 * left out together with its separator.
 */
function AttachmentDetails({ email: { attachments } }: { email: ReviewedEmail }) {
  const { files, has_attachments: hasAttachments, known: isFileListKnown } = attachments
  if (files.length > 0)
    return (
      <div className="qv-email-attachments">
        <p className="qv-email-files">
          <Paperclip aria-hidden="true" /> Attachments · Not reviewed
        </p>
        <ul>
          {files.map(({ name, size }, index) => (
            <li key={index}>{[name, formatAttachmentSize(size)].filter(Boolean).join(' · ')}</li>
          ))}
        </ul>
      </div>
    )
  // An empty list can mean three things, and the order of the checks matters. Reported attachments
  // come first, even if their names are missing. Only then does a known list mean that there are
  // none; with both flags false, the user is told that the details are missing.
  return (
    <HintText>
      {hasAttachments
        ? 'This email has attachments. Open it in your email app, or use Mailbox actions to select an attachment.'
        : isFileListKnown
          ? 'No file attachments reported.'
          : 'Attachment details were not included in this saved review. Open the original email to check.'}
    </HintText>
  )
}

/**
 * Helps users find an email that has no direct link, by giving them text to search for in their
 * email app.
 */
function CopyEmailDetailsButton({ email }: { email: ReviewedEmail }) {
  const [outcome, setOutcome] = useState<'copied' | 'refused' | null>(null)
  const copyEmailDetails = async () => {
    // Browsers can refuse access to the clipboard, for example without permission. The user is
    // then asked to copy the visible subject and sender by hand.
    try {
      await copyText(getEmailDetailsText(email))
      setOutcome('copied')
    } catch {
      setOutcome('refused')
    }
  }
  return (
    <div className="qv-mailbox-stack">
      <div>
        <Button size="small" icon="clipboard" onClick={() => void copyEmailDetails()}>
          Copy email details
        </Button>
      </div>
      <HintText>
        This connection did not provide a direct message link. Search your email app using the
        subject and sender above.
      </HintText>
      {outcome === 'copied' && (
        <Notice tone="success">
          Email details copied. Paste them into your email application’s search.
        </Notice>
      )}
      {outcome === 'refused' && (
        <Notice tone="error">
          Copy the subject and sender shown above to search in your email application.
        </Notice>
      )}
    </div>
  )
}

/**
 * Buttons to mark the email as read or unread, to always show or skip emails from this sender, and
 * to save the sender as a contact or lead.
 */
function EmailAndSenderActions(props: EmailBodyProps) {
  const {
    email,
    emailReference,
    canAddLeads,
    completedSenderActions,
    onSenderActionDone,
    onChange,
  } = props
  const [contactType, setContactType] = useState('client')
  const [message, setMessage] = useState('')
  // One runner for all buttons: busy disables them during any action, while isBusy marks only the
  // button whose action is running.
  const { run, busy, isBusy, error } = useActionRunner()
  // The work returns the message to show when it succeeds. Clearing the old message first prevents
  // an earlier success from standing next to the error of a later action.
  const runAndShowResultMessage = (actionName: string, work: () => Promise<string>) =>
    void run(actionName, async () => {
      setMessage('')
      setMessage(await work())
    })
  // Tells the parent only after the request has succeeded, so a failed action doesn't mark
  // anything as done in the row.
  const applySenderAction = (action: SenderAction) =>
    runAndShowResultMessage(action, async () => {
      // The contact type goes along with every sender action, not just with the one that saves a
      // contact.
      const resultMessage = await runSenderAction(emailReference, action, contactType)
      onSenderActionDone(email.id, action)
      // A new watch also changes fields of the email itself. An existing reason is kept; an empty
      // one is replaced by the text below.
      if (action === 'priority_watch')
        onChange(email.id, {
          is_priority_watch: true,
          priority_reason: email.priority_reason || 'Priority Watch added from triage',
        })
      return resultMessage
    })
  // Actions on the sender need an address. The buttons for the read state and for leads only check
  // busy, so they also work for an email without one.
  const isDisabled = busy || !email.from_email
  // Spread before a button's own props, so that these can override it: the watch button adds a
  // condition to disabled, and the contact button has another size. The const assertion keeps the
  // size a literal type instead of a plain string.
  const senderButtonProps = { size: 'small', disabled: isDisabled } as const
  // Only changes the button's label. The button stays enabled, so the contact can be sent again,
  // for example with another type.
  const isContactSaved = completedSenderActions.includes('add_contact')

  return (
    <Section
      className="qv-section-quiet"
      icon="person"
      title="Sender preferences & contacts"
      hidesTitleFromAssistant
    >
      <Toolbar>
        {email.can_change_read_state && (
          <Button
            size="small"
            disabled={busy}
            busy={isBusy('read')}
            onClick={() =>
              runAndShowResultMessage('read', async () => {
                // Passes the current state and takes the new one from the result, so the row and
                // the message show what the request returned instead of an assumed flip.
                const is_unread = await changeReadState(emailReference, email.is_unread)
                onChange(email.id, { is_unread })
                return is_unread ? 'Marked as unread.' : 'Marked as read.'
              })
            }
          >
            {email.is_unread ? 'Mark as Read' : 'Mark as Unread'}
          </Button>
        )}
        <Button {...senderButtonProps} icon="view" onClick={() => applySenderAction('always_show')}>
          Always Show
        </Button>
        <Button
          {...senderButtonProps}
          icon="eyeOff"
          onClick={() => applySenderAction('always_skip')}
        >
          Always Skip
        </Button>
        <Button
          {...senderButtonProps}
          icon="star"
          disabled={isDisabled || email.is_priority_watch}
          onClick={() => applySenderAction('priority_watch')}
        >
          {email.is_priority_watch ? 'Priority Watch Active' : 'Add Priority Watch'}
        </Button>
        {canAddLeads && (
          <Button
            size="small"
            icon="person"
            disabled={busy}
            onClick={() => runAndShowResultMessage('lead', () => addEmailToLeads(emailReference))}
          >
            Add to Leads
          </Button>
        )}
      </Toolbar>
      <div className="qv-email-line qv-email-contact">
        <SelectField
          label="Contact type"
          assistantFieldName="contactType"
          value={contactType}
          disabled={isDisabled}
          onChange={setContactType}
          options={CONTACT_TYPES}
        />
        <Button
          {...senderButtonProps}
          size="normal"
          icon="person"
          onClick={() => applySenderAction('add_contact')}
        >
          {isContactSaved ? 'Contact Saved' : 'Add to Contacts'}
        </Button>
      </div>
      {message && <Notice tone="success">{message}</Notice>}
      <ActionError>{error}</ActionError>
    </Section>
  )
}
