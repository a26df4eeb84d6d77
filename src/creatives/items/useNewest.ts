import { useEffect } from 'react'

const newest = new Map<string, unknown>()

/**
 * For an import that takes minutes: the panel may have been closed and opened again meanwhile. The result
 * gives what is open there by then. All else that comes late belongs to what it was begun for.
 */
export function useNewest<Editor>(name: string, editor: Editor): () => Editor {
  useEffect(() => void newest.set(name, editor), [name, editor])
  return () => (newest.get(name) as Editor | undefined) ?? editor
}
