/**
 * Files of a Mac may name "ü" in two signs, "u" and "¨", which nobody finds who types it. These are
 * named as they would be typed.
 */
export const withTypedNames = (files: Iterable<File>): File[] =>
  Array.from(files, (file) => {
    const name = file.name.normalize()
    if (name === file.name) return file
    return new File([file], name, { type: file.type, lastModified: file.lastModified })
  })
