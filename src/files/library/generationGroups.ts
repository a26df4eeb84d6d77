import type { FileRecord } from '../fileRecord.ts'

/**
 * Sorts files so that those that were generated together are next to each other, at the position of
 * the first one.
 */
export function sortFilesByGenerationGroup(files: readonly FileRecord[]): FileRecord[] {
  const groups = new Map<string | number, FileRecord[]>()
  for (const file of files) {
    // Files that were generated alone are in a group of their own.
    const groupKey = file.generation_group_key || file.id
    groups.set(groupKey, [...(groups.get(groupKey) ?? []), file])
  }
  return [...groups.values()].flat()
}

/**
 * Returns all files on the page that were generated together with this one, including the file
 * itself.
 */
export const getFilesGeneratedTogether = (
  files: readonly FileRecord[],
  file: FileRecord,
): FileRecord[] =>
  file.generation_group_key
    ? files.filter((other) => other.generation_group_key === file.generation_group_key)
    : [file]
