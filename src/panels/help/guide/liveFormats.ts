import { uploadPolicySummary, type UploadPolicy } from '../../../files/index.ts'
import type { HelpGuideCategory } from './catalog.ts'

const UPLOAD_FORMAT_GROUPS: readonly [label: string, extensions: string][] = [
  ['Documents', 'pdf doc docx rtf txt md'],
  ['Spreadsheets', 'xls xlsx csv'],
  ['Images', 'png jpg jpeg gif webp'],
  ['Video', 'mp4 mov m4v webm avi mkv'],
  ['Archives', 'zip'],
  [
    'Code and configuration',
    'php js jsx ts tsx py rb java go rs c cc cpp h hpp cs swift kt kts sh bash zsh ps1 sql html htm css scss sass less json xml yml yaml toml ini env log vue svelte blade twig',
  ],
]

/**
 * Replaces the file formats and size limits that the help guide mentions with those that the
 * service currently accepts for uploads.
 */
export function withLiveFileFormats(
  category: HelpGuideCategory,
  policy: UploadPolicy | null,
): HelpGuideCategory {
  if (category.id !== 'create' || !policy) return category
  const topics = category.topics.map((topic) =>
    topic.id === 'files'
      ? {
          ...topic,
          subsections: topic.subsections.map((part) =>
            part.heading === 'Supported Formats'
              ? { ...part, steps: getAllowedFormatLines(policy) }
              : part,
          ),
          notes: {
            ...topic.notes,
            lines: (topic.notes?.lines ?? []).with(1, uploadPolicySummary(policy)),
          },
        }
      : topic,
  )
  return { ...category, topics }
}

function getAllowedFormatLines({ formats }: UploadPolicy): string[] {
  const allowed = new Set(formats.extensions)
  return UPLOAD_FORMAT_GROUPS.flatMap(([label, extensions]) => {
    const allowedFormats = extensions.split(' ').filter((extension) => allowed.has(extension))
    return allowedFormats.length > 0
      ? `${label}: ${allowedFormats.map((each) => `.${each}`).join(', ')}`
      : []
  })
}
