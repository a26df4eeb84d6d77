import { copyText, copyWithMarkup } from '../../lib/clipboard.ts'
import { useFlash } from './useFlash.ts'

/**
 * Copies a text and says for a moment whether it worked: `const { result, copy } = useCopy()`, then
 * `<Button onClick={() => void copy(link)}>{result ?? 'Copy link'}</Button>`. A button without words
 * shows the icon `resultIcon`.
 */
export function useCopy(saidMs = 2000) {
  const [result, flash] = useFlash(saidMs)
  const icon: 'check' | 'warning' = result === 'Copied' ? 'check' : 'warning'
  return {
    result,
    resultIcon: result === null ? null : icon,
    /** With `markup`, mails and documents take over what is bold, a list or a table. */
    async copy(text: string, markup?: Promise<string>): Promise<boolean> {
      try {
        await (markup ? copyWithMarkup(text, markup) : copyText(text))
        flash('Copied')
        return true
      } catch {
        // The browser doesn't allow it, or has no clipboard.
        flash('Could not copy')
        return false
      }
    },
  }
}
