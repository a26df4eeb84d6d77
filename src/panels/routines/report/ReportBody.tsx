import { lazyComponent } from '../../../kit/ui/index.ts'
import { MarkdownSource } from '../../../kit/ui/markdown/MarkdownSource.tsx'
import { prepareRoutineReportText, stripRunDiagnosticsMarker } from './reportText.ts'
import './report.css'

/**
 * Number of characters to show without formatting until the Markdown formatter has loaded.
 * Displaying all of a long report would freeze the page.
 */
const PREVIEW_LENGTH = 4000
const ReportText = lazyComponent(
  () => import('./ReportText.tsx'),
  // While loading:
  ({ text }) => <MarkdownSource text={text.slice(0, PREVIEW_LENGTH)} />,
  // If loading has failed:
  (_retry, _failure, { text }) => <MarkdownSource text={text} />,
)

/**
 * Preloads the Markdown formatter. Call it when the list of results opens, or else the first report
 * is briefly displayed without formatting.
 */
export const preloadReportFormatter = ReportText.load

interface ReportBodyProps {
  isPlain: boolean
  /**
   * Whether the run stopped early at a cost, time or step limit, but its results can be used
   * without a review.
   */
  isPartial: boolean
  /** The report for the formatted view, as Markdown. */
  text: string
  /** The report as it was saved, for the plain-text view. */
  savedText: string
}

/** A report, either formatted or as plain text. */
export const ReportBody = ({ isPlain, isPartial, text, savedText }: ReportBodyProps) =>
  isPlain ? (
    <pre className="qv-routine-plain">{stripRunDiagnosticsMarker(savedText)}</pre>
  ) : (
    <ReportText text={prepareRoutineReportText(text, isPartial)} />
  )
