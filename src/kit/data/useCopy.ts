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
    async copy(text: string): Promise<boolean> {
      try {
        await navigator.clipboard.writeText(text)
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
