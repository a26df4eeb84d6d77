import type { ComposerCore } from './core.ts'

/** The files of a text that has made way wait with it: the next message comes with its own. */
export function putFilesAside(core: ComposerCore, returning: readonly File[]): void {
  const { files, mode, asideWith } = core.getState()
  const others = files.filter((file) => !returning.some((other) => isSameFile(file, other)))
  if (others.length === 0 && !mode) return
  core.setState({
    files: files.filter((file) => !others.includes(file)),
    mode: null,
    asideWith: {
      files: [...others, ...(asideWith?.files ?? [])],
      mode: mode ?? asideWith?.mode ?? null,
    },
  })
}

/** They leave the field with the text that they came with. */
export function takeOutGuests(core: ComposerCore): void {
  const { files: guests = [], quickAction } = core.guest ?? {}
  const isGuest = (file: File) => guests.some((guest) => isSameFile(file, guest))
  core.setState(({ files, mode }) => ({
    files: files.filter((file) => !isGuest(file)),
    mode: mode === quickAction ? null : mode,
  }))
}

/** Once the words are back. */
export function bringBackFiles(core: ComposerCore): void {
  const { files, mode, aside, asideWith } = core.getState()
  if (aside || !asideWith) return
  core.setState({
    files: [...files, ...asideWith.files],
    mode: mode ?? asideWith.mode,
    asideWith: null,
  })
}

export const isSameFile = (one: File, other: File): boolean =>
  one.name === other.name && one.size === other.size
