import { useState } from 'react'
import { useAction, useForm, useLoad, usePoll } from '../../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  Failures,
  Hint,
  Notice,
  Refusal,
  TextAreaField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { anyId, maybe, number, record, text, type Read } from '../../../../lib/read.ts'
import { createOnce } from '../../../../lib/retryIds.ts'
import { plural } from '../../../../lib/text.ts'
import { path } from '../../../../lib/urls.ts'
import { answersSettings, manageEmail, type InboxSettings } from '../mailbox.ts'
import { MailboxSection } from '../MailboxSection.tsx'

interface ReplyStyleProps {
  uuid: string
  version: number
  /** The surrounding settings have unsaved changes. */
  dirty: boolean
  onApplied: (settings: InboxSettings) => unknown
}

/** The user's writing style, derived from a few sent messages. */
const readStyle = record({ id: anyId, status: text, text, sample_count: number, error: text })
type StyleRecord = Read<typeof readStyle>

const answersStyle = { read: record({ style: maybe(readStyle) }) }

const once = createOnce(manageEmail, 'request_id')

/**
 * Suggests a writing style. Messages are only read after the user agrees, and the suggestion is
 * only used after they accept it.
 */
export function ReplyStyle({ uuid, version, dirty, onApplied }: ReplyStyleProps) {
  const load = useLoad(['reply style', uuid], async (signal) => {
    const answer = await manageEmail(path`/inbox/${uuid}/style`, { signal, ...answersStyle })
    return answer.style
  })
  const [agrees, setAgrees] = useState(false)
  const { run, busy, error } = useAction()
  const style = load.data
  const isBeingMade = style?.status === 'style_pending' || style?.status === 'style_working'
  usePoll(() => load.reload(), { everyMs: 6000, when: isBeingMade, whenHidden: 'run' })

  const ask = () =>
    void run('ask', async () => {
      const answer = await once.add(path`/inbox/${uuid}/style`, {
        ...answersStyle,
        // The settings determine which folder is read, so a new version makes this a new request.
        about: version,
      })
      load.change(() => answer.style)
    })

  return (
    <MailboxSection
      compact
      icon="sparkles"
      title="Suggest my reply style"
      hint="Learn from a small sample, then review before saving."
    >
      <Hint>
        Choosing a Sent folder only enables reply tracking. This separate step reads up to 12 of
        your latest messages from that saved folder to suggest tone and writing preferences. It does
        not import contacts, infer personal facts or send anything.
      </Hint>
      <Failures load={load} />
      {dirty && (
        <Notice>
          Save your mailbox changes first so the correct Sent folder and style are used.
        </Notice>
      )}
      {isBeingMade && (
        <Notice>
          Preparing your suggestion in the background. You can leave and return to this inbox.
        </Notice>
      )}
      {style?.error && <Notice tone="error">{style.error}</Notice>}
      {style?.status === 'style_ready' && (
        <Suggestion
          key={style.id}
          style={style}
          version={version}
          dirty={dirty}
          onApplied={async (settings) => {
            load.change((known) => known && { ...known, status: 'style_applied' })
            await onApplied(settings)
          }}
        />
      )}
      {style?.status === 'style_applied' && (
        <p role="status">Reply style saved. You can edit it above at any time.</p>
      )}
      {load.data !== undefined && !isBeingMade && style?.status !== 'style_ready' && (
        <>
          <CheckboxField
            label="Use a small sample of my Sent messages to prepare a reply-style suggestion."
            value={agrees}
            onChange={setAgrees}
          />
          <Toolbar>
            <Button busy={busy} disabled={dirty || !agrees} onClick={ask}>
              Read sample and suggest style
            </Button>
          </Toolbar>
        </>
      )}
      <Refusal>{error}</Refusal>
    </MailboxSection>
  )
}

interface SuggestionProps extends Pick<ReplyStyleProps, 'version' | 'dirty' | 'onApplied'> {
  style: StyleRecord
}

function Suggestion({ style, version, dirty, onApplied }: SuggestionProps) {
  const form = useForm(
    { text: style.text },
    async (typed) => {
      const { settings } = await manageEmail(path`/style/${style.id}/apply`, {
        method: 'POST',
        json: { ...typed, version },
        ...answersSettings,
      })
      await onApplied(settings)
      return typed
    },
    { adds: true },
  )
  return (
    <>
      <TextAreaField
        label="Review and edit the suggestion"
        help={`Based on ${plural(style.sample_count, 'message')}. This is a draft suggestion, not a fixed assessment of you.`}
        rows={5}
        maxLength={2000}
        {...form.field('text')}
      />
      <Refusal>{form.error}</Refusal>
      <Toolbar>
        <Button
          tone="primary"
          busy={form.saving}
          disabled={dirty || !form.values.text.trim()}
          onClick={() => void form.submit()}
        >
          Use this reply style
        </Button>
      </Toolbar>
    </>
  )
}
