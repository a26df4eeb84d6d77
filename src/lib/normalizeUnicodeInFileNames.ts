/**
 * Renames files so that searching for their names works. macOS may store the "ü" of a file name as
 * two characters, "u" and "¨", which a search for "ü" doesn't find.
 */
export const normalizeUnicodeInFileNames = (files: Iterable<File>): File[] =>
  Array.from(files, (file) => {
    const name = file.name.normalize()
    if (name === file.name) return file
    return new File([file], name, { type: file.type, lastModified: file.lastModified })
  })
