import { useState } from 'react'
import { useActionRunner, useForm, useLoad, usePoll } from '../../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  ErrorNotices,
  HintText,
  Notice,
  ActionError,
  TextAreaField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { anyId, optional, number, object, text, type Read } from '../../../../lib/read.ts'
import { createIdempotentClient } from '../../../../lib/retryIds.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import { path } from '../../../../lib/urls.ts'
import { settingsResponse, requestMailbox, type InboxSettings } from '../mailbox.ts'
import { MailboxSection } from '../MailboxSection.tsx'

interface ReplyStyleProps {
  inboxUuid: string
  /** Version of the mailbox settings. */
  settingsVersion: number
  /** Whether the form around this section has unsaved changes. */
  hasUnsavedSettings: boolean
  onApplied: (settings: InboxSettings) => unknown
}

/**
 * Reads a description of the user's writing style, which the service has derived from a few sent
 * emails.
 */
const readStyle = object({ id: anyId, status: text, text, sample_count: number, error: text })
type StyleRecord = Read<typeof readStyle>

const styleResponse = { read: object({ style: optional(readStyle) }) }

const idempotentRequest = createIdempotentClient(requestMailbox, 'request_id')

/**
 * Suggests how the user's reply drafts should sound. The service only reads sent messages after the
 * user agrees, and only uses the suggestion after the user accepts it.
 */
export function ReplyStyle({
  inboxUuid,
  settingsVersion,
  hasUnsavedSettings,
  onApplied,
}: ReplyStyleProps) {
  const load = useLoad(['reply style', inboxUuid], async (signal) => {
    const answer = await requestMailbox(path`/inbox/${inboxUuid}/style`, {
      signal,
      ...styleResponse,
    })
    return answer.style
  })
  const [hasAgreed, setAgreed] = useState(false)
  const { run, busy, error } = useActionRunner()
  const style = load.data
  const isPreparing = style?.status === 'style_pending' || style?.status === 'style_working'
  usePoll(() => load.reload(), { everyMs: 6000, enabled: isPreparing, whenHidden: 'run' })

  const requestStyleSuggestion = () =>
    void run('ask', async () => {
      const answer = await idempotentRequest.create(path`/inbox/${inboxUuid}/style`, {
        ...styleResponse,
        // The service reads examples from the Sent folder that is selected in the settings. If the
        // settings have changed, this is a new request, not a retry.
        identity: settingsVersion,
      })
      load.setData(() => answer.style)
    })

  return (
    <MailboxSection
      compact
      icon="sparkles"
      title="Suggest my reply style"
      hint="Learn from a small sample, then review before saving."
    >
      <HintText>
        Choosing a Sent folder only enables reply tracking. This separate step reads up to 12 of
        your latest messages from that saved folder to suggest tone and writing preferences. It does
        not import contacts, infer personal facts or send anything.
      </HintText>
      <ErrorNotices loadState={load} />
      {hasUnsavedSettings && (
        <Notice>
          Save your mailbox changes first so the correct Sent folder and style are used.
        </Notice>
      )}
      {isPreparing && (
        <Notice>
          Preparing your suggestion in the background. You can leave and return to this inbox.
        </Notice>
      )}
      {style?.error && <Notice tone="error">{style.error}</Notice>}
      {style?.status === 'style_ready' && (
        <ReplyStyleSuggestion
          key={style.id}
          style={style}
          settingsVersion={settingsVersion}
          hasUnsavedSettings={hasUnsavedSettings}
          onApplied={async (settings) => {
            load.setData((current) => current && { ...current, status: 'style_applied' })
            await onApplied(settings)
          }}
        />
      )}
      {style?.status === 'style_applied' && (
        <p role="status">Reply style saved. You can edit it above at any time.</p>
      )}
      {load.data !== undefined && !isPreparing && style?.status !== 'style_ready' && (
        <>
          <CheckboxField
            label="Use a small sample of my Sent messages to prepare a reply-style suggestion."
            value={hasAgreed}
            onChange={setAgreed}
          />
          <Toolbar>
            <Button
              busy={busy}
              disabled={hasUnsavedSettings || !hasAgreed}
              onClick={requestStyleSuggestion}
            >
              Read sample and suggest style
            </Button>
          </Toolbar>
        </>
      )}
      <ActionError>{error}</ActionError>
    </MailboxSection>
  )
}

interface SuggestionProps extends Pick<
  ReplyStyleProps,
  'settingsVersion' | 'hasUnsavedSettings' | 'onApplied'
> {
  style: StyleRecord
}

function ReplyStyleSuggestion({
  style,
  settingsVersion,
  hasUnsavedSettings,
  onApplied,
}: SuggestionProps) {
  const form = useForm(
    { text: style.text },
    async (values) => {
      const { settings } = await requestMailbox(path`/style/${style.id}/apply`, {
        method: 'POST',
        json: { ...values, version: settingsVersion },
        ...settingsResponse,
      })
      await onApplied(settings)
      return values
    },
    // Makes the text read-only during the save. The form is removed afterwards, so anything that is
    // typed in the meantime would be lost.
    { createsRecord: true },
  )
  return (
    <>
      <TextAreaField
        label="Review and edit the suggestion"
        help={`Based on ${formatCountWithNoun(style.sample_count, 'message')}. This is a draft suggestion, not a fixed assessment of you.`}
        rows={5}
        maxLength={2000}
        {...form.field('text')}
      />
      <ActionError>{form.error}</ActionError>
      <Toolbar>
        <Button
          tone="primary"
          busy={form.saving}
          disabled={hasUnsavedSettings || !form.values.text.trim()}
          onClick={() => void form.submit()}
        >
          Use this reply style
        </Button>
      </Toolbar>
    </>
  )
}
