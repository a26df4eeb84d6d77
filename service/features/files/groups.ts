import { fileNameExtension } from '../../../src/files/upload/extensions.ts'

/** The file types by which users can filter their files, with the file extensions of each type. */
const GROUPS = {
  image: 'png jpg jpeg gif webp heic svg psd',
  pdf: 'pdf',
  document: 'doc docx txt md html json',
  spreadsheet: 'xls xlsx csv',
  presentation: 'ppt pptx',
  video: 'mp4 mov webm',
  audio: 'mp3 m4a wav',
  archive: 'zip',
}

export const FILE_KINDS = Object.keys(GROUPS)

/**
 * Returns the file types that a file belongs to. For a PNG image, they are "image" and "image_png".
 */
export function getFileTypeGroups({ name }: File): string[] {
  const extension = fileNameExtension(name)
  const [group = 'other'] =
    Object.entries(GROUPS).find(([, names]) => names.split(' ').includes(extension)) ?? []
  return [group, `${group}_${extension.replace('jpeg', 'jpg')}`]
}

/** Returns whether the service can read the text of a file with this name. */
export const canExtractTextFromFile = (fileName: string) =>
  ['pdf', 'document', 'spreadsheet', 'presentation'].includes(
    getFileTypeGroups({ name: fileName } as File)[0]!,
  )
