import { plural } from '../../../../lib/text.ts'
import type { SplitViewContent } from '../../../engine/records.ts'
import { isWholePage } from './detectCodeLanguage.ts'

/** From so many lines on, code has a place of its own beside the conversation. */
export const MANY_LINES = 15

/** Below this width the view would cover the conversation, so it never opens by itself. */
const SIDE_BY_SIDE = 768

export const hasRoomForSplitView = () => window.innerWidth >= SIDE_BY_SIDE

export function countLines(code: string): number {
  let count = 1
  for (let end = code.indexOf('\n'); end >= 0; end = code.indexOf('\n', end + 1)) count++
  return count
}

/** Whether code is a page that can be tried. */
export const isPreviewable = (code: string, language: string): boolean =>
  isWholePage(code) || (language === 'html' && code.includes('<body'))

/** Finished code as the split view shows it. */
export function splitViewContent(
  code: string,
  language: string,
  title = `${language || 'Code'} (${plural(countLines(code), 'line')})`,
): SplitViewContent {
  if (isPreviewable(code, language))
    return { type: 'html', content: code, language, title: 'Preview' }
  return { type: 'code', content: code, language, title }
}

/** The same of code that is still being written. */
export function growingSplitViewContent(code: string, language: string): SplitViewContent {
  const title = `${language || 'code'} (generating... ${countLines(code)} lines)`
  return { type: isWholePage(code) ? 'html' : 'code', content: code, language, title }
}
