import type { ReferenceUploaderProps } from './ReferenceUploader.tsx'

export type ReferenceEditor = ReturnType<typeof createReferenceEditor>

/**
 * Creates the functions that change the list of reference files. The returned object stays the same,
 * so that changing one file only re-renders its own row.
 */
export const createReferenceEditor = (getLatestProps: () => ReferenceUploaderProps) => ({
  add: (ids: readonly number[], notes = '') =>
    getLatestProps().onChange((references) => {
      const existingIds = references.map(({ file_id }) => file_id)
      const addedIds = [...new Set(ids)].filter((id) => !existingIds.includes(id))
      return [...references, ...addedIds.map((file_id) => ({ file_id, notes }))]
    }),
  remove(id: number) {
    const { sourceId, onChange } = getLatestProps()
    // Without this file, there is no main picture (null). Otherwise, it stays the same (undefined).
    const newSourceId = sourceId === id ? null : undefined
    onChange((references) => references.filter(({ file_id }) => file_id !== id), newSourceId)
  },
  setNotes: (id: number, notes: string) =>
    getLatestProps().onChange((references) =>
      references.map((each) => (each.file_id === id ? { ...each, notes } : each)),
    ),
  /** Chooses the main picture. Null removes it. The list of references stays the same. */
  chooseSource: (id: number | null) =>
    getLatestProps().onChange((references) => [...references], id),
  chooseTarget: (id: number, create: boolean) => getLatestProps().onChooseTarget?.(id, create),
})
