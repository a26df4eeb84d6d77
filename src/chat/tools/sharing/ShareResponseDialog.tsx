import { useState } from 'react'
import { useActionRunner, useFailureAlertAfterLeaving, useLoad } from '../../../kit/data/index.ts'
import type { DialogProps } from '../../../kit/panels/index.ts'
import {
  alertAfterTyping,
  Button,
  HeaderNote,
  ModalDialog,
  Notice,
  Spinner,
} from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { SharePeoplePicker } from './SharePeoplePicker.tsx'
import {
  loadPeopleToShareWith,
  generateShareDraft,
  shareResponseWithUsers,
  type ResponseDraft,
} from './requests.ts'
import { SharingFooter } from './SharingFooter.tsx'

const UNCONFIRMED =
  'We couldn’t confirm that the response was shared. Check with the recipients before you send it again.'

/** Sends one answer to other people, without its conversation. */
export default function ShareResponseDialog({ dialog, onClose }: DialogProps<'share_response'>) {
  const { assistantMessageId: answerId } = dialog
  const people = useLoad(['shareable-people'], loadPeopleToShareWith)
  const prepared = useLoad(['shared-response', answerId], (signal) =>
    generateShareDraft(answerId, signal),
  )
  const [selectedIds, setSelectedIds] = useState<readonly number[]>([])
  const { run, busy, error, clearError } = useActionRunner()
  const [mayHaveArrived, setMayHaveArrived] = useState(false)
  const errorMessage = error ?? prepared.error ?? people.error
  const alertIfLeft = useFailureAlertAfterLeaving()
  const token = prepared.refreshing ? '' : prepared.data?.token

  const sendToSelectedPeople = () =>
    run('send', async () => {
      if (!token) return
      try {
        alertAfterTyping(await shareResponseWithUsers(token, selectedIds))
        onClose()
      } catch (failure) {
        const isUnconfirmed = isRequestOutcomeUnknown(failure)
        setMayHaveArrived(isUnconfirmed)
        // If the user has closed the dialog in the meantime, show the error in an alert. They can't
        // retry, because reopening the dialog prepares a new message instead of repeating this one.
        alertIfLeft(
          isUnconfirmed ? UNCONFIRMED : `Share this response: ${getErrorMessage(failure)}`,
        )
        throw failure
      }
    })
  const retryFailedRequest = () => {
    // Send the same text again, because it's unknown whether the response was shared. If it was,
    // this doesn't create a second message.
    if (error && mayHaveArrived) return void sendToSelectedPeople()
    if (people.error) void people.reload()
    // A text that was rejected can't be sent again, so prepare a new one.
    if (error ?? prepared.error) void prepared.reload()
    clearError()
  }

  return (
    <ModalDialog
      title="Share this response"
      note={
        <HeaderNote>
          Choose who should receive a private bell message, then review exactly what Quorvin will
          send.
        </HeaderNote>
      }
      className="qv-share-response"
      closeLabel="Close response sharing dialog"
      backdropCloses={false}
      busy={busy}
      onClose={onClose}
    >
      <Notice>
        This sends the response content only. It does not share or link to the source conversation.
      </Notice>
      <div className="qv-share-response-columns">
        <section>
          <h3>Share with</h3>
          <SharePeoplePicker
            people={people.data}
            isLoading={people.loading}
            selectedIds={selectedIds}
            isSending={busy}
            onChange={setSelectedIds}
          />
        </section>
        <section>
          <h3>Message preview</h3>
          <SharedMessagePreview draft={prepared.data?.draft} isPreparing={prepared.refreshing} />
        </section>
      </div>
      <SharingFooter
        count={selectedIds.length}
        errorMessage={errorMessage}
        onRetry={retryFailedRequest}
        busy={busy}
        onCancel={onClose}
      >
        <Button
          tone="primary"
          busy={busy}
          disabled={!token || !people.data || selectedIds.length === 0 || Boolean(errorMessage)}
          onClick={sendToSelectedPeople}
        >
          {busy ? 'Sharing…' : 'Share response'}
        </Button>
      </SharingFooter>
    </ModalDialog>
  )
}

interface PreviewProps {
  draft: ResponseDraft | undefined
  isPreparing: boolean
}

function SharedMessagePreview({ draft, isPreparing }: PreviewProps) {
  if (isPreparing)
    return (
      <output className="qv-share-preview">
        <Spinner /> Quorvin is preparing the preview…
      </output>
    )
  if (!draft) return <p className="qv-share-preview">The response preview is unavailable.</p>
  const { sender_name: sender, question_summary: question, assistant_response: response } = draft
  return (
    <div className="qv-share-preview">
      <strong>{sender} wanted to share this response from a recent conversation with you.</strong>
      <h4>{sender} asked me:</h4>
      <p>{question}</p>
      <h4>My response:</h4>
      <p>{response}</p>
      <small>
        <em>This shares the response only. The source conversation remains private.</em>
      </small>
    </div>
  )
}
