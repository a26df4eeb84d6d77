import { useFlash } from './useFlash.ts'

/**
 * Copies a text and says for a moment whether it worked: `const { said, copy } = useCopy()`, then
 * `<Button onClick={() => void copy(link)}>{said ?? 'Copy link'}</Button>`.
 */
export function useCopy(saidMs = 2000) {
  const [said, flash] = useFlash(saidMs)
  return {
    said,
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
