import type { ReferenceUploaderProps } from './ReferenceUploader.tsx'

export type ReferenceEditor = ReturnType<typeof createReferenceEditor>

/**
 * Creates the functions that change the list of reference files, and the source picture, on which
 * the video or the 3D model is based. The returned object stays the same, so that changing one file
 * only re-renders its own row.
 */
export const createReferenceEditor = (getLatestProps: () => ReferenceUploaderProps) => ({
  add: (ids: readonly number[], notes = '') =>
    getLatestProps().onChange({
      updateReferences(references) {
        const existingIds = references.map(({ file_id }) => file_id)
        const addedIds = [...new Set(ids)].filter((id) => !existingIds.includes(id))
        return [...references, ...addedIds.map((file_id) => ({ file_id, notes }))]
      },
    }),
  remove(id: number) {
    const { sourceId, onChange } = getLatestProps()
    onChange({
      updateReferences: (references) => references.filter(({ file_id }) => file_id !== id),
      ...(id === sourceId && { sourceId: null }),
    })
  },
  setNotes: (id: number, notes: string) =>
    getLatestProps().onChange({
      updateReferences: (references) =>
        references.map((each) => (each.file_id === id ? { ...each, notes } : each)),
    }),
  /** Chooses the source picture of a video. Null removes it. */
  chooseVideoSource: (id: number | null) => getLatestProps().onChange({ sourceId: id }),
  /**
   * Chooses the source picture of a 3D model. `shouldCreateModel` is true if the user also wants to
   * create the model now.
   */
  chooseModelSource: (id: number, { shouldCreateModel }: { shouldCreateModel: boolean }) =>
    getLatestProps().onChooseTarget?.(id, shouldCreateModel),
})
