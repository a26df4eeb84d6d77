import { useEffect } from 'react'

const newestInstances = new Map<string, unknown>()

/**
 * For imports that take minutes: the panel may have been closed and reopened in the meantime. The
 * returned function returns the editor that is open by then. Other late responses belong to the
 * editor that sent the request.
 */
export function useNewestInstance<Editor>(name: string, editor: Editor): () => Editor {
  useEffect(() => void newestInstances.set(name, editor), [name, editor])
  return () => (newestInstances.get(name) as Editor | undefined) ?? editor
}
