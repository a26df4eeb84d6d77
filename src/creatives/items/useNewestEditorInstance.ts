import { useEffect } from 'react'

const newestInstances = new Map<string, unknown>()

/**
 * Registers an editor under a name, and returns a function that returns the newest editor with this
 * name. Use it after long operations such as imports: if the panel was closed and reopened in the
 * meantime, it has a new editor.
 */
export function useNewestEditorInstance<Editor>(name: string, editor: Editor): () => Editor {
  useEffect(() => void newestInstances.set(name, editor), [name, editor])
  return () => (newestInstances.get(name) as Editor | undefined) ?? editor
}
