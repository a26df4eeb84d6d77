/**
 * macOS may store the "ü" of a file name as two characters, "u" and "¨". Searching for "ü" doesn't
 * find that, so this normalizes the names.
 */
export const normalizeFileNames = (files: Iterable<File>): File[] =>
  Array.from(files, (file) => {
    const name = file.name.normalize()
    if (name === file.name) return file
    return new File([file], name, { type: file.type, lastModified: file.lastModified })
  })
