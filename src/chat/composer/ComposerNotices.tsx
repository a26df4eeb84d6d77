import { EmojiText, UiIcon } from '../../kit/icons/index.ts'
import { FollowupNotice } from '../tools/followups/FollowupNotice.tsx'
import { AttachmentChips } from './attachments/AttachmentChips.tsx'
import { DismissButton } from './DismissButton.tsx'
import { PromptBuilderNotice } from './prompt-builder/PromptBuilderNotice.tsx'
import type { QuickAction } from '../engine/contract.ts'
import { hasWords } from './state/core.ts'
import { isUntouched } from './state/text.ts'
import { useAdditions, useComposer, useComposerStore } from './useComposer.ts'

/** Everything that is displayed above the text field, from top to bottom. */
export function ComposerNotices() {
  const { isAdding } = useAdditions()
  const hasText = useComposer(({ text }) => hasWords(text))
  const hasMore = useComposer(({ files, mode }) => files.length > 0 || mode !== null)
  const isPrepared = useComposer(isUntouched)
  const promptAdded = useComposer((state) => state.promptAdded)
  return (
    <div className="qv-composer-notices">
      <FollowupNotice busy={isAdding} hasText={hasText} />
      {isAdding && hasMore && (
        <output className="qv-composer-line">
          Additions during a response are text only. Your attachment or tool selection can be sent
          after this finishes.
        </output>
      )}
      <ModeChip />
      {isPrepared && (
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

const MODES: Record<QuickAction, { icon: React.ReactNode; label: string; remove: string }> = {
  review_document: {
    icon: <UiIcon name="file" />,
    label: 'Full Document Review · one file',
    remove: 'Remove Document Review routing',
  },
  web_search: {
    icon: <EmojiText text="🌐" />,
    label: 'Web Search · immediate answer',
    remove: 'Remove web mode',
  },
  deep_research: {
    icon: <EmojiText text="🔎" />,
    label: 'Deep Research · background report',
    remove: 'Remove web mode',
  },
}

function ModeChip() {
  const composer = useComposerStore()
  const mode = useComposer((state) => state.mode)
  if (!mode) return null
  const { icon, label, remove } = MODES[mode]
  return (
    <div className="qv-composer-mode qv-shape-row">
      {icon}
      <span>{label}</span>
      <DismissButton label={remove} onDismiss={composer.clearQuickAction} />
    </div>
  )
}
