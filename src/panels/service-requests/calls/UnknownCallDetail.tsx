import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { Badge, Button, Notice, ActionError, useMediaFile } from '../../../kit/ui/index.ts'
import { displayNameOrNotAvailable } from '../../../lib/names.ts'
import { RequestResponseStatus, type ClaimAlert } from '../inbox/RequestResponseStatus.tsx'
import type { ReceptionAlert } from '../settings.ts'
import { AddCallerAsContactForm } from './AddCallerAsContactForm.tsx'
import {
  getCallerNumber,
  describeCall,
  dismissUnknownCaller,
  getCallOutcomeBadge,
  refreshRecordingUrl,
  explainMissingCallContent,
  type UnknownCall,
} from './calls.ts'
import '../request/request-detail.css'

interface CallDetailProps {
  call: UnknownCall
  /** Set if someone has to respond to this call, or already does. */
  alert: ReceptionAlert | null
  onClaim: ClaimAlert
  /** Called with the new link to the recording. */
  onRecordingRefreshed: (address: string) => void
  /** Called when the caller was dismissed or added to the contacts. */
  onRemoved: () => void
}

export function UnknownCallDetail({
  call,
  alert,
  onClaim,
  onRecordingRefreshed,
  onRemoved,
}: CallDetailProps) {
  const { caller_name, caller_email, summary, transcript, recording_url: recordingUrl } = call
  const [isAdding, setAdding] = useState(false)
  const [refreshCount, setRefreshCount] = useState(0)
  const action = useActionRunner()
  const { label, tone } = getCallOutcomeBadge(call)
  const number = getCallerNumber(call, 'Unknown caller')
  return (
    <article className="qv-request-detail" data-tone={tone}>
      <RequestResponseStatus name={number} alert={alert} onClaim={onClaim} />
      <header>
        <h3>
          {number} <Badge tone={tone}>{label}</Badge>
        </h3>
        <p>Name: {displayNameOrNotAvailable(caller_name)}</p>
        {caller_email && <p>Email: {caller_email}</p>}
        <p>
          <small>{describeCall(call)}</small>
        </p>
      </header>
      {isAdding ? (
        <AddCallerAsContactForm call={call} onClose={() => setAdding(false)} onAdded={onRemoved} />
      ) : (
        <div className="qv-request-actions" role="group" aria-label="Actions">
          <Button icon="add" onClick={() => setAdding(true)}>
            Add to Contacts
          </Button>
          <Button
            tone="quiet"
            busy={action.isBusy('dismiss')}
            onClick={() =>
              void action.run('dismiss', number, async () => {
                await dismissUnknownCaller(call.id)
                onRemoved()
              })
            }
          >
            Dismiss
          </Button>
        </div>
      )}
      <ActionError>{action.getError('dismiss')}</ActionError>
      {summary && (
        <section>
          <h4>Summary</h4>
          <p>{summary}</p>
        </section>
      )}
      {transcript && (
        <section>
          <h4>Transcript</h4>
          <p className="qv-call-transcript qv-shape-container">{transcript}</p>
        </section>
      )}
      {recordingUrl && (
        <CallRecording key={`${recordingUrl} ${refreshCount}`} audioUrl={recordingUrl} />
      )}
      {!summary && !transcript && !recordingUrl && (
        <p className="qv-call-transcript qv-shape-container">
          No transcript, summary, or recording was captured.
          {`\n${explainMissingCallContent(call)}`}
        </p>
      )}
      <div className="qv-request-actions">
        <Button
          size="small"
          icon="refresh"
          busy={action.isBusy('recording')}
          onClick={() =>
            void action.run('recording', async () => {
              onRecordingRefreshed(await refreshRecordingUrl(call.id))
              // Remount the player even if the link is the same, because it may work now.
              setRefreshCount((count) => count + 1)
            })
          }
        >
          {action.isBusy('recording') ? 'Refreshing…' : 'Refresh recording'}
        </Button>
      </div>
      <ActionError>{action.getError('recording')}</ActionError>
    </article>
  )
}

const PLAYBACK_FAILED = 'The recording could not play. Refresh it to try a current link.'

function CallRecording({ audioUrl }: { audioUrl: string }) {
  const isServiceUrl = audioUrl.startsWith('/api/')
  const media = useMediaFile(isServiceUrl ? audioUrl : '', { accept: 'audio/*', anyType: true })
  const [hasFailed, setFailed] = useState(false)
  return (
    <section className="qv-request-recording">
      <h4>Recording</h4>
      {/* The recording needs no captions, because its transcript is displayed above. */}
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption */}
      <audio
        controls
        preload="none"
        src={isServiceUrl ? media.src : audioUrl}
        onError={() => setFailed(true)}
      >
        Your browser does not support audio playback.
      </audio>
      {(hasFailed || media.error) && <Notice tone="error">{PLAYBACK_FAILED}</Notice>}
    </section>
  )
}
