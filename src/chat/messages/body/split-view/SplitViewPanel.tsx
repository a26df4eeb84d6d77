import { usePanelAdapter } from '../../../../kit/context/index.ts'
import {
  Badge,
  CopyButton,
  IconButton,
  downloadOrShareBlob,
  Spinner,
  ToolPanelHeader,
} from '../../../../kit/ui/index.ts'
import { InteractivePreview } from '../../../../files/index.ts'
import type { SplitViewContent } from '../../../engine/records.ts'
import { SaveCodeButton } from '../code/SaveCodeButton.tsx'
import { SplitViewCode } from './SplitViewCode.tsx'
import './split-view.css'

interface SplitViewPanelProps {
  content: SplitViewContent
  threadId: number | null
  onClose: () => void
}

/**
 * Shows a code block, or a preview of the web page that it contains, at full height next to the
 * conversation.
 */
export default function SplitViewPanel({ content, threadId, onClose }: SplitViewPanelProps) {
  const { type, content: code, language, title } = content
  usePanelAdapter({ view: 'preview', selected: { title, language, kind: type } })
  const isStreaming = title.includes('generating')

  if (type === 'html') {
    const heading = title || 'Interactive preview'
    return (
      <section className="qv-split-view" aria-label={heading}>
        <ToolPanelHeader title={heading} onClose={onClose} closeLabel="Close preview" />
        <InteractivePreview
          source={code}
          title={heading}
          threadId={threadId}
          streaming={isStreaming}
        />
      </section>
    )
  }

  const downloadCode = () => {
    // Add a byte order mark to CSV files. Without it, spreadsheet apps display "Müller" as
    // "MÃ¼ller".
    const byteOrderMark = language.toLowerCase() === 'csv' ? '\uFEFF' : ''
    const file = new Blob([byteOrderMark, code], { type: 'text/plain' })
    void downloadOrShareBlob(file, `${title || 'code'}.${language || 'txt'}`)
  }
  return (
    <section className="qv-split-view" aria-label={title || 'Code'}>
      <ToolPanelHeader
        title={isStreaming ? <StreamingTitle title={title} /> : <CodeTitle {...content} />}
        actions={
          <>
            <CopyButton text={code} />
            <IconButton icon="download" label="Download" onClick={downloadCode} />
            <SaveCodeButton code={code} language={language} title={title} />
          </>
        }
        onClose={onClose}
        closeLabel="Close (Esc)"
        closeTitle="Close (Esc)"
      />
      <SplitViewCode code={code} language={language} isStreaming={isStreaming} />
    </section>
  )
}

const CodeTitle = ({ type, title, language }: SplitViewContent) => (
  <>
    {title || type.toUpperCase()} {language && <Badge>{language}</Badge>}
  </>
)

/**
 * Title of code that is still being generated. For example, "bash (generating... 42 lines)" is
 * displayed as "bash", with the number of lines in a badge.
 */
const StreamingTitle = ({ title }: { title: string }) => (
  <>
    <Spinner /> {title.replace(/ \(generating.*\)/s, '')}{' '}
    <span className="qv-split-view-growing">
      <Badge tone="accent">{/\d+ lines/.exec(title)?.[0] ?? 'streaming...'}</Badge>
    </span>
  </>
)
