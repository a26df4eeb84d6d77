import { useState } from 'react'
import { useSessionDraft } from '../../../kit/data/index.ts'
import { Button, rowFocusProps } from '../../../kit/ui/index.ts'
import type { FollowupEntry } from '../../engine/records.ts'
import { useChatStore } from '../../useChatState.tsx'
import { FollowupEditor } from './FollowupEditor.tsx'
import { getContinuationPrompt } from './getContinuationPrompt.ts'
import { isFollowupRunning } from './runs.ts'
import './followups.css'

const LABELS: Record<string, string> = {
  pending: 'Received',
  considering: 'Checking your addition',
}
const EDITABLE_STATUSES = ['pending', 'deferred', 'held']

/** A follow-up (text that the user has sent during a run), with its status and actions. */
export const FollowupAdditionItem = (props: FollowupProps) => (
  <div {...rowFocusProps}>
    <FollowupContent {...props} />
  </div>
)

interface FollowupProps {
  entry: FollowupEntry
}

function FollowupContent({ entry }: FollowupProps) {
  const { run, item } = entry
  const { followups, prefill } = useChatStore()
  const [isSaving, setSaving] = useState(false)
  // Store the edited text, because the list unmounts messages that are scrolled out of view.
  const draft = useSessionDraft<string | null>(`qv.chat.addition.${item.id}`, null, isString)
  const canChange = EDITABLE_STATUSES.includes(item.status)
  const isEditing = canChange && draft.value !== null

  const saveText = (text: string) => waitForChange(followups.changeFollowup(run, item, text))
  // Without a text, the follow-up is removed.
  const removeFollowup = () => waitForChange(followups.changeFollowup(run, item))
  const waitForChange = async (change: Promise<boolean>) => {
    setSaving(true)
    if (await change) draft.clear()
    setSaving(false)
  }

  return (
    <div className="qv-chat-question">
      <div
        className="qv-chat-said"
        data-qv-chat-role="user"
        data-qv-followup-message={item.id}
        data-editing={isEditing || undefined}
      >
        {isEditing ? (
          <FollowupEditor
            text={draft.value ?? ''}
            isSaving={isSaving}
            onChange={draft.change}
            onSave={(text) => void saveText(text)}
            onCancel={draft.clear}
          />
        ) : (
          <div className="qv-chat-bubble qv-shape-bubble">{item.text}</div>
        )}
      </div>
      {item.status !== 'applied' && !isEditing && (
        <div className="qv-followup-notes">
          <span role="status">{LABELS[item.status] ?? 'Saved · not applied'}</span>
          {canChange && (
            <>
              <Button
                tone="quiet"
                size="small"
                disabled={isSaving}
                onClick={() => draft.change(item.text)}
              >
                Edit
              </Button>
              <Button
                tone="quiet"
                size="small"
                busy={isSaving}
                onClick={() => void removeFollowup()}
              >
                Remove
              </Button>
              {!isFollowupRunning(run) && (
                <Button
                  tone="quiet"
                  size="small"
                  onClick={() => prefill(getContinuationPrompt(entry))}
                >
                  Continue with these details
                </Button>
              )}
            </>
          )}
        </div>
      )}
    </div>
  )
}

const isString = (value: unknown): value is string => typeof value === 'string'
