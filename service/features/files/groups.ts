import { fileNameExtension } from '../../../src/files/upload/extensions.ts'

/** The file types that users can choose from, with their file extensions. */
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

/** "image" and "image_png" for a PNG image. "other" for files that belong to no group. */
export function getGroups({ name }: File): string[] {
  const extension = fileNameExtension(name)
  const [group = 'other'] =
    Object.entries(GROUPS).find(([, names]) => names.split(' ').includes(extension)) ?? []
  return [group, `${group}_${extension.replace('jpeg', 'jpg')}`]
}

/** Whether the service can read the text of the file. */
export const isText = (name: string) =>
  ['pdf', 'document', 'spreadsheet', 'presentation'].includes(getGroups({ name } as File)[0]!)
