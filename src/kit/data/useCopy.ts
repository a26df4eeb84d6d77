import { useFlash } from './useFlash.ts'

/**
 * Copies a text and says for a moment whether it worked: `const { said, copy } = useCopy()`, then
 * `<Button onClick={() => void copy(link)}>{said ?? 'Copy link'}</Button>`. A button without words
 * shows the icon `sign`.
 */
export function useCopy(saidMs = 2000) {
  const [said, flash] = useFlash(saidMs)
  const sign: 'check' | 'warning' = said === 'Copied' ? 'check' : 'warning'
  return {
    said,
    sign: said === null ? null : sign,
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
