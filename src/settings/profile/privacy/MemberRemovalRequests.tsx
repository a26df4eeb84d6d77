import { useForm, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  HintText,
  ActionError,
  Section,
  TextAreaField,
  Toolbar,
  useToast,
} from '../../../kit/ui/index.ts'
import {
  loadMemberRemovalRequests,
  answerMemberRemovalRequest,
  type MemberRemovalRequest,
} from './privacy.ts'

/**
 * List of requests from users who want to be removed from the company's account. Administrators
 * answer them here.
 */
export function MemberRemovalRequests() {
  const list = useLoad(['company requests'], loadMemberRemovalRequests, {
    reloadOnPageReturn: true,
  })
  // Create the toast here and not in `RemovalRequestReviewForm`, which is unmounted once its
  // request has been reviewed.
  const toast = useToast(Infinity)
  const requests = list.data ?? []
  return (
    <>
      <ErrorNotices loadState={list} />
      {requests.length > 0 && (
        <Section
          toolGroup="pf"
          icon="clipboard"
          title={`Company removal requests (${requests.length})`}
        >
          <HintText>
            Review company records and use User Manager to remove access when appropriate. Then
            record your response here, including any records retained and why. Saving a review does
            not disable access or delete data.
          </HintText>
          {requests.map((request) => (
            <RemovalRequestReviewForm
              key={request.id}
              request={request}
              showToast={toast}
              onReviewed={() =>
                list.setData((current) => current.filter(({ id }) => id !== request.id))
              }
            />
          ))}
        </Section>
      )}
    </>
  )
}

interface RequestReviewProps {
  request: MemberRemovalRequest
  showToast: (message: string) => void
  onReviewed: () => void
}

const MIN_RESPONSE_LENGTH = 10

function RemovalRequestReviewForm({ request, showToast, onReviewed }: RequestReviewProps) {
  const form = useForm(
    { notes: '' },
    async ({ notes }) => {
      const { message } = await answerMemberRemovalRequest(request.id, notes)
      showToast(message || 'Your review was saved.')
      return { notes }
    },
    { createsRecord: true, onSaved: onReviewed },
  )
  return (
    <form className="qv-profile-part" onSubmit={form.submit}>
      <h4 className="qv-profile-heading">
        {[`Request #${request.id}`, request.email, request.user_id && `User #${request.user_id}`]
          .filter(Boolean)
          .join(' · ')}
      </h4>
      <HintText>
        {request.created_at && `Requested ${request.created_at}. `}
        {request.due_at && `Review by ${request.due_at} (server time).`}
      </HintText>
      {request.details && <p className="qv-profile-text">{request.details}</p>}
      <TextAreaField
        label="Response to the requester"
        maxLength={2000}
        {...form.field('notes')}
        // The assistant knows the field by exactly this name, although it looks like code.
        assistantFieldName="reviewNotes[item.id] || ''"
      />
      <ActionError>{form.error}</ActionError>
      <Toolbar>
        <Button
          type="submit"
          size="small"
          busy={form.saving}
          disabled={form.values.notes.trim().length < MIN_RESPONSE_LENGTH}
        >
          Save review and notify
        </Button>
      </Toolbar>
    </form>
  )
}
