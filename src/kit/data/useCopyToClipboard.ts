import { copyText, copyTextAndHtml } from '../../lib/clipboard.ts'
import { useFlashMessage } from './useFlashMessage.ts'

/**
 * Copies a text and shows for a moment whether it worked:
 * `const { result, copy } = useCopyToClipboard()`, then
 * `<Button onClick={() => void copy(link)}>{result ?? 'Copy link'}</Button>`. Buttons without text
 * can show the icon `resultIcon`.
 */
export function useCopyToClipboard(resultDurationMs = 2000) {
  const [result, flash] = useFlashMessage(resultDurationMs)
  const icon: 'check' | 'warning' = result === 'Copied' ? 'check' : 'warning'
  return {
    result,
    resultIcon: result === null ? null : icon,
    /**
     * Copies the text. `markup` is the same text as HTML, so that bold text, lists and tables are
     * kept when it is pasted into an email or a document.
     */
    async copy(text: string, markup?: Promise<string>): Promise<boolean> {
      try {
        await (markup ? copyTextAndHtml(text, markup) : copyText(text))
        flash('Copied')
        return true
      } catch {
        // The browser denies access to the clipboard, or has none.
        flash('Could not copy')
        return false
      }
    },
  }
}
