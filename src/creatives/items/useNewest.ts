import { useEffect } from 'react'

const newest = new Map<string, unknown>()

/**
 * For imports that take minutes: the panel may have been closed and reopened in the meantime. The
 * returned function returns the editor that is open by then. Other late responses belong to the
 * editor that sent the request.
 */
export function useNewest<Editor>(name: string, editor: Editor): () => Editor {
  useEffect(() => void newest.set(name, editor), [name, editor])
  return () => (newest.get(name) as Editor | undefined) ?? editor
}
