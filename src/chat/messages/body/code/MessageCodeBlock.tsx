/*
 * Renders a code block of a message, either in the text or, if it's long, as a card that opens the
 * split view. The language and the line count are worked out from the code on each render and
 * decide the layout, the labels and what the split view receives. The user's choice to show long
 * code in the chat is held both in state and in a set shared by the whole module. `MessageCodePre`
 * takes `openSplitView` from the chat store, while `MessageCodeBlock` leaves it to the caller.
 */
import { Code, Eye, Maximize2, Minimize2 } from 'lucide-react'
import { useState } from 'react'
import type { MarkdownCodeProps } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { Badge, Button, HighlightedCode, CopyButton, IconButton } from '../../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import type { SplitViewContent } from '../../../engine/records.ts'
import { useChatStore } from '../../../useChatState.tsx'
import { SaveCodeButton } from './SaveCodeButton.tsx'
import { detectCodeLanguage } from './detectCodeLanguage.ts'
import {
  countLines,
  isPreviewable,
  MIN_LONG_CODE_LINES,
  createSplitViewContent,
} from './splitViewContent.ts'
import './code-block.css'

interface MessageCodePreProps extends MarkdownCodeProps {
  /** Whether the code may still be incomplete. */
  mayGrow?: boolean
}

interface MessageCodeBlockProps extends MessageCodePreProps {
  openSplitView: (content: SplitViewContent) => void
}

/** A code block that opens in the chat's split view. */
export function MessageCodePre(props: MessageCodePreProps) {
  // The function is later called without its store, so it must not rely on `this`.
  return <MessageCodeBlock {...props} openSplitView={useChatStore().openSplitView} />
}

/**
 * A code block that opens with `openSplitView`. Short code is displayed in the text. Long code is
 * displayed as a card until the user chooses "Show in chat".
 */
export function MessageCodeBlock({
  code,
  language: statedLanguage,
  openSplitView,
  mayGrow,
}: MessageCodeBlockProps) {
  // An empty language is guessed as well. While code grows, the guess can change, for example from
  // `plaintext` to `javascript` once `const ` has arrived.
  const language = statedLanguage || detectCodeLanguage(code)
  const lines = countLines(code)
  // With the limit of 15, code of 14 lines stays in the text. A line break at the end counts as
  // the start of another line.
  const isLong = lines >= MIN_LONG_CODE_LINES
  const [isShownInChat, setShownInChat] = useIsCodeShownInChat(code)
  const openInSplitView = () => openSplitView(createSplitViewContent(code, language))

  if (isLong && !isShownInChat)
    return (
      <div className="qv-code-card qv-shape-container">
        <button
          type="button"
          className="qv-code-card-open"
          data-qv-shape-preserve=""
          title="Click to open"
          onClick={openInSplitView}
        >
          <Code aria-hidden />
          <b>{language}</b>
          <span>{formatCountWithNoun(lines, 'line')}</span>
        </button>
        <span className="qv-code-actions" data-qv-row-action="">
          <CopyButton text={code} label="Copy code" />
          <SaveCodeButton code={code} language={language} />
          <IconButton icon={<Eye />} label="Show in chat" onClick={() => setShownInChat(true)} />
        </span>
        <Maximize2 className="qv-code-card-sign" aria-hidden />
      </div>
    )

  // Reached by short code and by long code that the user has expanded. Only the latter gets the
  // line count and the button to collapse it again.
  return (
    <div className="qv-code-block qv-shape-container">
      <div className="qv-code-head">
        <span>{language}</span>
        {isLong && <Badge>{formatCountWithNoun(lines, 'line')}</Badge>}
        <span className="qv-code-actions" data-qv-row-action="">
          <CopyButton text={code} label="Copy code" />
          {isPreviewable(code, language) ? (
            <Button tone="quiet" size="small" icon="view" onClick={openInSplitView}>
              Preview
            </Button>
          ) : (
            <IconButton icon={<Maximize2 />} label="Expand code" onClick={openInSplitView} />
          )}
        </span>
      </div>
      <pre>
        <HighlightedCode code={code} language={language} isStreaming={mayGrow} />
      </pre>
      {isLong && (
        <Button
          tone="quiet"
          size="small"
          icon={<Minimize2 />}
          onClick={() => setShownInChat(false)}
        >
          Collapse
        </Button>
      )}
    </div>
  )
}

/**
 * IDs of the long code blocks that the user has shown in the chat. Component state isn't enough,
 * because messages are unmounted when they are scrolled out of view.
 */
const EXPANDED_CODE_BLOCKS = new Set<string>()

/**
 * Works like `useState` for one code block, but also records the choice in `EXPANDED_CODE_BLOCKS`.
 * The state makes the component render again, and the set restores the choice after a remount.
 */
function useIsCodeShownInChat(code: string) {
  // The beginning and the length stand for the code, so that the set needn't hold whole texts:
  // code of 400 characters gets its first 100 plus `_400`. Blocks that agree in both share one
  // entry.
  const id = `${code.slice(0, 100)}_${code.length}`
  // The set is read only when the component mounts. After that, the state decides.
  const [isShown, setShown] = useState(() => EXPANDED_CODE_BLOCKS.has(id))
  const setAndRememberShown = (shouldShow: boolean) => {
    if (shouldShow) EXPANDED_CODE_BLOCKS.add(id)
    else EXPANDED_CODE_BLOCKS.delete(id)
    setShown(shouldShow)
  }
  return [isShown, setAndRememberShown] as const
}
