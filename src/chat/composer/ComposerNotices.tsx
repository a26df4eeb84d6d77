import { EmojiText, UiIcon } from '../../kit/icons/index.ts'
import { FollowupNotice } from '../tools/followups/FollowupNotice.tsx'
import { AttachmentChips } from './attachments/AttachmentChips.tsx'
import { DismissButton } from './DismissButton.tsx'
import { PromptBuilderNotice } from './prompt-builder/PromptBuilderNotice.tsx'
import type { QuickAction } from '../engine/contract.ts'
import { isNotBlank } from './state/core.ts'
import { isAppWrittenTextUnedited } from './state/stash.ts'
import { useFollowupSendingState, useComposer, useComposerStore } from './useComposer.ts'

/** The notices and attached files above the text field, from top to bottom. */
export function ComposerNotices() {
  const { isFollowupMode } = useFollowupSendingState()
  const hasText = useComposer(({ text }) => isNotBlank(text))
  const hasFilesOrMode = useComposer(({ files, mode }) => files.length > 0 || mode !== null)
  const isDraftedByApp = useComposer(isAppWrittenTextUnedited)
  const promptAdded = useComposer((state) => state.promptAdded)
  return (
    <div className="qv-composer-notices">
      <FollowupNotice isFollowupMode={isFollowupMode} hasText={hasText} />
      {isFollowupMode && hasFilesOrMode && (
        <output className="qv-composer-line">
          Additions during a response are text only. Your attachment or tool selection can be sent
          after this finishes.
        </output>
      )}
      <SelectedModeChip />
      {isDraftedByApp && (
        <output className="qv-composer-line">
          This message was drafted for you. Edit it or send it as is.
        </output>
      )}
      {promptAdded && hasText && (
        <output className="qv-composer-line">
          <span>
            <strong>Prompt added.</strong> Replace every bracketed detail, then send.
          </span>
        </output>
      )}
      <AttachmentChips />
      <PromptBuilderNotice />
    </div>
  )
}

const MODES: Record<QuickAction, { icon: React.ReactNode; label: string; removeLabel: string }> = {
  review_document: {
    icon: <UiIcon name="file" />,
    label: 'Full Document Review · one file',
    removeLabel: 'Remove Document Review routing',
  },
  web_search: {
    icon: <EmojiText text="🌐" />,
    label: 'Web Search · immediate answer',
    removeLabel: 'Remove web mode',
  },
  deep_research: {
    icon: <EmojiText text="🔎" />,
    label: 'Deep Research · background report',
    removeLabel: 'Remove web mode',
  },
}

function SelectedModeChip() {
  const composer = useComposerStore()
  const mode = useComposer((state) => state.mode)
  if (!mode) return null
  const { icon, label, removeLabel } = MODES[mode]
  return (
    <div className="qv-composer-mode qv-shape-row">
      {icon}
      <span>{label}</span>
      <DismissButton label={removeLabel} onDismiss={composer.clearQuickAction} />
    </div>
  )
}
