import { formatCountWithNoun } from '../../../../lib/text.ts'
import type { SplitViewContent } from '../../../engine/records.ts'
import { isFullHtmlPage } from './detectCodeLanguage.ts'

/**
 * Code with at least this many lines opens in the split view instead of being displayed in the
 * answer.
 */
export const MIN_LONG_CODE_LINES = 15

/**
 * Minimum window width, in pixels, at which the split view opens automatically. In narrower
 * windows, it would cover the conversation.
 */
const MIN_SIDE_BY_SIDE_WIDTH = 768

export const hasRoomForSplitView = () => window.innerWidth >= MIN_SIDE_BY_SIDE_WIDTH

export function countLines(code: string): number {
  let count = 1
  for (let end = code.indexOf('\n'); end >= 0; end = code.indexOf('\n', end + 1)) count++
  return count
}

/** Whether the code is a web page that can be previewed. */
export const isPreviewable = (code: string, language: string): boolean =>
  isFullHtmlPage(code) || (language === 'html' && code.includes('<body'))

/** Creates the content of the split view for finished code. */
export function createSplitViewContent(
  code: string,
  language: string,
  title = `${language || 'Code'} (${formatCountWithNoun(countLines(code), 'line')})`,
): SplitViewContent {
  if (isPreviewable(code, language))
    return { type: 'html', content: code, language, title: 'Preview' }
  return { type: 'code', content: code, language, title }
}

/** Creates the content of the split view for code that is still being generated. */
export function createStreamingSplitViewContent(code: string, language: string): SplitViewContent {
  const title = `${language || 'code'} (generating... ${countLines(code)} lines)`
  return { type: isFullHtmlPage(code) ? 'html' : 'code', content: code, language, title }
}
