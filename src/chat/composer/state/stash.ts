import type { ComposerCore } from './core.ts'

// When the app inserts a message into the composer, the user's own unsent message is stashed: its
// text in `stashedText`, and its files and mode in `stashedFiles`. Both are restored when the
// inserted message has been sent, or when the user restores the original text.

/** Stashes the mode and all files, except for those that belong to the inserted message. */
export function stashUserFilesAndMode(core: ComposerCore, insertedFiles: readonly File[]): void {
  const { files, mode, stashedFiles } = core.getState()
  const userFiles = files.filter(
    (file) => !insertedFiles.some((other) => hasSameNameAndSize(file, other)),
  )
  if (userFiles.length === 0 && !mode) return
  core.setState({
    files: files.filter((file) => !userFiles.includes(file)),
    mode: null,
    stashedFiles: {
      files: [...userFiles, ...(stashedFiles?.files ?? [])],
      mode: mode ?? stashedFiles?.mode ?? null,
    },
  })
}

/** Removes the files and mode that came with inserted text. */
export function removeFilesAndModeOfInsertedText(core: ComposerCore): void {
  const { files: insertedFiles = [], quickAction: insertedMode } = core.insertedInput ?? {}
  const isInsertedFile = (file: File) =>
    insertedFiles.some((other) => hasSameNameAndSize(file, other))
  core.setState(({ files, mode }) => ({
    files: files.filter((file) => !isInsertedFile(file)),
    mode: mode === insertedMode ? null : mode,
  }))
}

/**
 * Restores the user's stashed files and mode. Does nothing while the text that belongs to them is
 * still stashed.
 */
export function restoreStashedFiles(core: ComposerCore): void {
  const { files, mode, stashedText, stashedFiles } = core.getState()
  if (stashedText || !stashedFiles) return
  core.setState({
    files: [...files, ...stashedFiles.files],
    mode: mode ?? stashedFiles.mode,
    stashedFiles: null,
  })
}

export const hasSameNameAndSize = (file: File, other: File): boolean =>
  file.name === other.name && file.size === other.size
