import { formatBytes } from '../../../src/lib/text.ts'
import { createDraftAnswer } from '../../assistant/next.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import { proposeIntegrationAction } from '../integration-workspaces/topics.ts'
import files, { getFileReadingState, type StoredFile } from './files.ts'
import { FILE_KINDS, getFileTypeGroups } from './groups.ts'
import { answerFromFile } from './answerFromFile.ts'

export const topics: readonly Topic[] = [
  {
    called: 'files',
    pattern:
      /\b(?:files?|uploads?|(?:this|that|the attached) document)\b|[\w-]\.(?:csv|docx|jpe?g|md|mp4|pdf|png|pptx|svg|txt|xlsx|zip)\b/i,
    states: [...FILE_KINDS, 'uploaded', 'archived'],
    panel: 'files',
    example: 'What is in crew-plan.csv?',
    entries: (world) =>
      world
        .use(files)
        .all()
        .toSorted((one, other) => other.created_at.localeCompare(one.created_at))
        .map(toFileEntry),
    acts: [
      {
        pattern: /\b(?:save|copy|put)\b.*\bdrive\b/i,
        answer: (turn, { title }) =>
          proposeIntegrationAction(
            turn,
            'google_drive',
            `**${title}** would be copied to your Google Drive.`,
            {
              action: 'create',
              scope: 'files',
              arguments: { name: title },
            },
          ),
      },
      {
        pattern: /\bshar(?:e|ing)\b|\bsend\b/i,
        answer(_turn, { title, link }, { sentence }) {
          const [, name] = /\b(?:with|to) (\p{Lu}[\p{L} .’'-]+)$/u.exec(sentence) ?? []
          const file = `[${title}](${link})`
          const answer = { text: `Anyone who signs in here can open this link: ${file}` }
          return name
            ? createDraftAnswer(
                `${answer.text}\n\nTo share it with people who don’t have an account, send it as an attachment. Here’s a message to go with it:`,
                `Dear ${name},\n\nHere’s “${title}”. Let me know if anything is missing.\n\nBest regards,`,
              )
            : answer
        },
      },
      {
        pattern:
          /\b(?:what(?:['’]s| is| does)|summari[sz]e|understand|tell me|use|say|read|referencing|attached)\b/i,
        isReadOnly: true,
        answer: ({ world }, { id }, { sentence }) =>
          answerFromFile(world.use(files).get(id), sentence),
      },
    ],
  },
]

function toFileEntry(file: StoredFile): Entry {
  const { id, title, content, description, origin, review } = file
  const { failed, message } = getFileReadingState(file)
  return {
    id,
    title: title ?? content.name,
    is: [
      getFileTypeGroups(content)[0],
      origin === 'uploads' && 'uploaded',
      file.archived && 'archived',
    ],
    on: file.created_at,
    about: [content.name],
    needs:
      file.status === 'quarantined'
        ? 'It’s blocked because it may be harmful.'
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
