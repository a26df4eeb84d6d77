interface NamedFile {
  id: number
  name: string
}

const FIELDS: Readonly<Record<string, string>> = {
  'production.logo_file_id': 'End-card logo',
  'production.music_file_id': 'Music to use',
  logo_file_id: 'End-card logo',
  music_file_id: 'Music to use',
  source_file_id: 'Character or product image',
  expected_revision: 'saved revision',
  source_role: 'How to use this image',
  first_frame: 'opening frame',
}

/**
 * Matches field names and file IDs in the service's warnings about a video. In `FIELDS`, longer
 * names have to come first, because some of them contain a shorter one.
 */
const TECHNICAL_TERMS = new RegExp(
  `${Object.keys(FIELDS).join('|').replaceAll('.', '\\.')}|(?:[Ff]ile #|[Ff]ile ID |file_id=|#)(\\d+)`,
  'g',
)

/**
 * Replaces technical terms in the service's warnings about a video with the names that users know.
 * The IDs of unknown files aren't replaced.
 */
export const videoWarningText = (warning: string, files: readonly NamedFile[]): string =>
  warning.replace(TECHNICAL_TERMS, (match, id?: string) => {
    if (!id) return FIELDS[match] ?? match
    const name = findFileName(Number(id), files)
    return name ? `“${name}”` : match
  })

export const findFileName = (
  id: number | null | undefined,
  files: readonly NamedFile[],
): string | undefined => files.find((file) => file.id === id)?.name
