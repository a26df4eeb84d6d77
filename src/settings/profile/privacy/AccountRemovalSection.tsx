/*
 * Shows the section for requesting the removal of an account, together with the requests made so
 * far. Whether the user owns the account decides the texts, the scope of the request and whether
 * DELETE must be typed. The form asks for confirmation, sends the request and then takes one of
 * two ways: users who have lost access are sent to the sign-in page, while for others a toast
 * appears and the form closes.
 */
import { useRef, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import {
  alertUser,
  Button,
  confirmAction,
  HintText,
  List,
  NewTabLink,
  ActionError,
  Row,
  SecretField,
  Section,
  TextAreaField,
  TextField,
  Toolbar,
  useToast,
} from '../../../kit/ui/index.ts'
import { goToSignIn } from '../../../lib/session.ts'
import { shellAssetUrl } from '../../../lib/urls.ts'
import {
  hasUserLostAccess,
  replaceUnderscores,
  requestAccountRemoval,
  type PrivacyOptions,
  type PrivacyRequest,
} from './privacy.ts'

interface AccountRemovalProps {
  options: PrivacyOptions
  /**
   * Called after a request has been sent, but not if the user has lost access, because the page is
   * left in that case.
   */
  onSent: () => Promise<unknown>
}

/**
 * Section for leaving Quorvin. Owners can request the deletion of the whole account, and other
 * users ask their company to remove them.
 */
export function AccountRemovalSection({ options, onSent }: AccountRemovalProps) {
  const isOwner = options.account_owner
  const texts = isOwner ? OWNER : MEMBER
  const [isOpen, setOpen] = useState(false)
  const toast = useToast(Infinity)
  // Reports which of the two views is showing, so the value has to follow `isOpen`.
  usePanelAdapter({ view: isOpen ? 'privacy:request' : 'privacy:overview' })
  return (
    <Section toolGroup="pf" collapsible="never" title={texts.title}>
      <HintText>
        {texts.explanation} <NewTabLink href={shellAssetUrl('/delete-account')}>Details</NewTabLink>
      </HintText>
      {isOpen ? (
        <AccountRemovalForm
          isOwner={isOwner}
          onClose={() => setOpen(false)}
          onSent={(message) => {
            toast(message)
            // The promise is returned because the form awaits it: saving isn't finished until the
            // parent's `onSent` has resolved.
            return onSent()
          }}
        />
      ) : (
        <Toolbar>
          <Button
            tone={isOwner ? 'danger' : 'secondary'}
            size="small"
            onClick={() => setOpen(true)}
          >
            {texts.openButton}
          </Button>
        </Toolbar>
      )}
      <List>
        {options.requests.map((request) => (
          <RequestRow key={request.id} {...request} />
        ))}
      </List>
    </Section>
  )
}

const OWNER = {
  title: 'Account deletion',
  explanation:
    'Account deletion requests go to Quorvin’s System Super Admin for completion within 30 days, with email confirmation. Backups may take up to 90 days; required legal records may be retained.',
  openButton: 'Delete my account',
  warning:
    'You own this account. This requests deletion of the entire account, including its users. Access is disabled immediately.',
  question:
    'Request deletion of the entire Quorvin account, including all users? Access will be disabled immediately. Data deletion is completed within 30 days.',
  submitButton: 'Submit deletion request',
}

/**
 * The type makes the compiler require the same texts as for owners, so that the components can use
 * either object without checking.
 */
const MEMBER: typeof OWNER = {
  title: 'Company-managed account',
  explanation:
    'Your company created and manages this account. Request removal through your company administrator, who reviews access and any company records that need to be kept.',
  openButton: 'Request account removal',
  warning:
    'This sends a request to your company administrator. Submitting it does not disable your access or delete company data.',
  question:
    'Send an account removal request to your company administrator? Your access and company records will stay unchanged until your administrator takes action.',
  submitButton: 'Send request to company admin',
}

interface RemovalFormProps {
  isOwner: boolean
  onClose: () => void
  /**
   * Unlike the section's `onSent`, this one receives the message to show.
   */
  onSent: (message: string) => Promise<unknown>
}

function AccountRemovalForm({ isOwner, onClose, onSent }: RemovalFormProps) {
  const texts = isOwner ? OWNER : MEMBER
  // Used both for the request and for deciding from the response whether access has ended, so the
  // two can't disagree.
  const scope = isOwner ? 'account' : 'user'
  // The password isn't part of the form's values, because browsers fill it in automatically, which
  // must not count as an unsaved change.
  const [password, setPassword] = useState('')
  /**
   * Set by the save below, which has two outcomes. If the user has lost access, an alert says so,
   * and `confirmAndRequestAccountRemoval` leaves the page. Otherwise, `onSent` shows a toast, and
   * `onSaved` closes the form.
   */
  const hasAccessEnded = useRef(false)
  const form = useForm(
    { reason: '', confirmation: '' },
    async (values) => {
      const { reason, confirmation } = values
      // Members have no field for the confirmation, so the fixed word is sent for them. For
      // owners, it is what they typed, which the submit button requires to be exactly "DELETE".
      const response = await requestAccountRemoval({
        password,
        confirmation: isOwner ? confirmation : 'DELETE',
        reason,
        scope,
      })
      const message = response.message || 'Your request was sent.'
      // Must be set before the save resolves, because `onSaved` and the code after `submit` both
      // read it. A ref makes the new value available to them at once, whereas state would only
      // change with the next render.
      hasAccessEnded.current = hasUserLostAccess(response, scope)
      // An alert is used here because a toast would belong to a page that is about to be left.
      if (hasAccessEnded.current) alertUser(message)
      else await onSent(message)
      return values
    },
    {
      createsRecord: true,
      onSaved() {
        // Leaves the form open if access has ended, since `goToSignIn` follows.
        if (!hasAccessEnded.current) onClose()
      },
    },
  )
  const confirmAndRequestAccountRemoval = async () => {
    // The check for `saving` is needed in addition to the busy button, so that another submit
    // event can't send a second request or ask the question again.
    if (form.saving || !confirmAction(texts.question)) return
    // Leave the page only after `submit` has resolved. Before that, the browser would ask about
    // unsaved changes.
    if ((await form.submit()) && hasAccessEnded.current) goToSignIn()
  }
  // Closing removes the form from the page, and the password goes with it because it is kept in
  // this component's state. The other values are discarded explicitly first.
  const discardInputAndClose = () => {
    form.discard()
    onClose()
  }
  return (
    <form
      className="qv-profile-part"
      aria-label={texts.title}
      onSubmit={(event) => {
        // Prevents the browser from submitting the form itself, which would load a new page and
        // interrupt the request.
        event.preventDefault()
        void confirmAndRequestAccountRemoval()
      }}
    >
      <p>{texts.warning}</p>
      <TextAreaField
        label="Reason (optional)"
        maxLength={1000}
        {...form.field('reason')}
        assistantFieldName="details"
      />
      <SecretField
        label="Current password"
        autoComplete="current-password"
        readOnly={form.saving}
        value={password}
        onChange={setPassword}
      />
      {isOwner && (
        <TextField
          label="Type DELETE to confirm"
          autoCapitalize="characters"
          autoComplete="off"
          {...form.field('confirmation')}
          // Hides the field from the assistant, as is the case for the password.
          assistantFieldName={undefined}
        />
      )}
      <ActionError>{form.error}</ActionError>
      <Toolbar>
        <Button
          type="submit"
          tone={isOwner ? 'danger' : 'primary'}
          busy={form.saving}
          disabled={!password || (isOwner && form.values.confirmation !== 'DELETE')}
        >
          {form.saving ? 'Submitting…' : texts.submitButton}
        </Button>
        <Button disabled={form.saving} onClick={discardInputAndClose}>
          Cancel
        </Button>
      </Toolbar>
    </form>
  )
}

/**
 * Shows one earlier request. The notes appear whatever the status is, but the due date only while
 * the request is open.
 */
function RequestRow({ id, scope, status, due_at, review_notes: notes }: PrivacyRequest) {
  // A company removal gets its own title and "Review by" instead of "Due". Other scopes are shown
  // by their name.
  const isCompany = scope === 'company_removal'
  // Any status other than these two hides the due date, even if `due_at` is set.
  const isPending = status === 'pending' || status === 'in_progress'
  return (
    <Row
      title={`Request #${id}: ${isCompany ? 'Company account removal' : replaceUnderscores(scope)} — ${replaceUnderscores(status)}.`}
      note={
        <>
          {isPending && due_at && `${isCompany ? 'Review by' : 'Due'} ${due_at} (server time).`}
          {notes && <span className="qv-profile-text">{notes}</span>}
        </>
      }
    />
  )
}
