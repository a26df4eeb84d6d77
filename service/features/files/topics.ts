import { formatBytes } from '../../../src/lib/text.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import files, { documentOf, type StoredFile } from './files.ts'
import { FILE_KINDS, groupsOf } from './groups.ts'

export const topics: readonly Topic[] = [
  {
    called: 'files',
    hears:
      /\b(?:files?|uploads?|(?:this|that|the attached) document)\b|[\w-]\.(?:csv|docx|jpe?g|md|mp4|pdf|png|pptx|svg|txt|xlsx|zip)\b/i,
    states: [...FILE_KINDS, 'uploaded', 'archived'],
    panel: 'files',
    example: 'What is in crew-plan.csv?',
    entries: (world) =>
      world
        .use(files)
        .all()
        .toSorted((one, other) => other.created_at.localeCompare(one.created_at))
        .map(entryOf),
  },
]

function entryOf(file: StoredFile): Entry {
  const { id, title, content, description, origin, review } = file
  const { failed, message } = documentOf(file)
  return {
    id,
    title: title ?? content.name,
    is: [groupsOf(content)[0], origin === 'uploads' && 'uploaded', file.archived && 'archived'],
    on: file.created_at,
    about: [content.name],
    needs:
      file.status === 'quarantined'
        ? 'It is held back, since it may do harm.'
        : failed
          ? message
          : null,
    facts: {
      Size: formatBytes(content.size),
      Review: review && `${review.findings} findings, risk: ${review.risk}`,
    },
    text: description,
    link: `/api/files/${id}/download`,
  }
}
