import { memo, useId, useMemo } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import { LoadMoreAtListEnd, Section } from '../../../kit/ui/index.ts'
import {
  MarkdownBlocks,
  type MarkdownTextPlugin,
} from '../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { parseMarkdown } from '../../../kit/ui/markdown/tree.ts'
import { splitReportAndSources, type ReportIcon } from './splitReportAndSources.ts'
import { splitLongReport } from './splitLongReport.ts'
import { SOURCES_TITLE } from './reportText.ts'
import './report.css'

/** Renders the icons that the text of a report can contain. */
const iconPlugin: MarkdownTextPlugin = {
  appliesTo: () => true,
  render: (node) =>
    'icon' in node ? (
      <UiIcon name={(node as ReportIcon).icon} className="qv-text-icon" />
    ) : (
      node.text
    ),
}

/** A formatted report. Long reports are rendered in parts while the user scrolls. */
export default memo(function ReportText({ text }: { text: string }) {
  const parts = useMemo(() => splitLongReport(text), [text])
  const renderedParts = useIncrementallyRenderedList(parts, text, 1)
  return (
    <div className="qv-md qv-routine-markdown">
      {renderedParts.items.map((part, at) => (
        <ReportPart key={at} text={part} />
      ))}
      <LoadMoreAtListEnd list={renderedParts} />
    </div>
  )
})

const ReportPart = memo(function ReportPart({ text }: { text: string }) {
  const idPrefix = useId()
  const { blocks, sources } = useMemo(
    () => splitReportAndSources(parseMarkdown(text, { name: idPrefix })),
    [text, idPrefix],
  )
  return (
    <>
      <MarkdownBlocks blocks={blocks} plugin={iconPlugin} />
      {sources && (
        <Section title={SOURCES_TITLE} hidesTitleFromAssistant>
          <MarkdownBlocks blocks={sources} plugin={iconPlugin} />
        </Section>
      )}
    </>
  )
})
