import { useLoadRecord } from '../../../kit/data/index.ts'
import { useState } from 'react'
import { Button, ModalDialog, Notice, RecordOrStatus, useMediaFile } from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { flag, list, optional, object, text } from '../../../lib/read.ts'
import { path, getSafeRecordingUrl, getUrlIfOnService } from '../../../lib/urls.ts'
import { getMessageSenderLabel, type OriginalRequest } from '../contacts.ts'
import './contact-view.css'

const readTranscript = object({
  messages: list(object({ role: text, content: text })),
  recording_url: getSafeRecordingUrl,
  /**
   * Whether the customer's original message is available. False if the service only stored the
   * details of the request.
   */
  original_available: optional(flag),
})

const request = createHttpClient({
  base: '/api/service-requests',
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'The original message is unavailable.',
  unreachable: 'The original message could not be loaded.',
})

/** Button that shows the customer's message through which the contact was created. */
export function OriginalMessageButton({
  originalRequest,
}: {
  originalRequest: OriginalRequest | null | undefined
}) {
  const [isOpen, setOpen] = useState(false)
  if (!originalRequest) return null
  return (
    <div>
      <Button size="small" icon="chat" onClick={() => setOpen(true)}>
        Original message
      </Button>
      {isOpen && <OriginalMessageDialog {...originalRequest} onClose={() => setOpen(false)} />}
    </div>
  )
}

function OriginalMessageDialog({
  id,
  subject,
  source,
  onClose,
}: OriginalRequest & { onClose: () => void }) {
  const transcript = useLoadRecord(['original message', id], (signal) =>
    request(path`/${id}/transcript`, { signal, read: readTranscript }),
  )
  return (
    <ModalDialog title="Original message" closeLabel="Close original message" onClose={onClose}>
      <div className="qv-contact-source-body">
        {subject && <strong>{subject}</strong>}
        <RecordOrStatus loadState={transcript}>
          {({ messages, recording_url, original_available }) => (
            <>
              {original_available === false && (
                <Notice>
                  The original text wasn’t saved. These are the saved request details.
                </Notice>
              )}
              {recording_url && <OriginalRecordingPlayer recordingUrl={recording_url} />}
              {messages.map(({ role, content }, index) => (
                <p key={index} className="qv-contact-source-turn">
                  <b>{getMessageSenderLabel(role, source)}</b>
                  {content}
                </p>
              ))}
              {messages.length === 0 && <p>No message text is available for this request.</p>}
            </>
          )}
        </RecordOrStatus>
      </div>
    </ModalDialog>
  )
}

function OriginalRecordingPlayer({ recordingUrl }: { recordingUrl: string }) {
  // Empty for recordings on other servers. Their URL is used as it is.
  const serviceUrl = getUrlIfOnService(recordingUrl)
  const { src, error } = useMediaFile(serviceUrl, { accept: 'audio/*' })
  const [isBroken, setBroken] = useState(false)
  if (isBroken || error)
    return <Notice>The recording is unavailable. You can still read the transcript below.</Notice>
  return (
    // oxlint-disable-next-line jsx-a11y/media-has-caption -- The transcript is below.
    <audio
      controls
      preload="none"
      src={serviceUrl ? src : recordingUrl}
      onError={() => setBroken(true)}
    >
      Audio playback is unavailable.
    </audio>
  )
}
