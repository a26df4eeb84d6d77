import { zipSync } from 'fflate'
import { formatBytes, formatCountWithNoun } from '../../../src/lib/text.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { parseDateRange } from '../../assistant/spans.ts'
import { overlapsDateSpan } from '../../assistant/answerAboutEntries.ts'
import { createWordMatcher } from '../../assistant/words.ts'
import type { Table } from '../../world/world.ts'
import files, { type StoredFile } from './files.ts'
import { answerWithFileComparison, answerFromFile, answerFromFiles } from './answerFromFile.ts'

const skills: Skill[] = [
  {
    example: 'Change the heading of my page to Roofs that last',
    pattern: /^change the heading of (?:my|the) page to (.+)$/i,
    answer({ world }, heading = '') {
      const page = addPageVersionWithHeading(world.use(files), heading)
      if (!page) return { text: 'Save a page to Files first so I can change it.' }
      return {
        steps: ['Changing the page…'],
        text: `The heading is now “${heading}”. I kept the previous version.`,
        events: [createResourceChangedEvent('files', page.id)],
      }
    },
  },
  {
    example: 'Compare price-list.xlsx with material-order.csv',
    pattern: /^(compare .+)$/i,
    answer({ world, files: attached }, wish = '') {
      const isSaid = createWordMatcher(wish)
      const namedFiles = world
        .use(files)
        .all()
        .filter(({ title, content }) => isSaid(content.name) || (title && isSaid(title)))
      const all = [...new Set([...attached, ...namedFiles])]
      return all.length > 1 ? answerWithFileComparison(all) : null
    },
  },
  {
    // If files are attached, answer questions from their content.
    pattern:
      /^((?:what|which|who|when|where|how|does|do|is|are|summari[sz]e|explain|read|tell)\b[^]*)$/i,
    answer: ({ files: attached }, question = '') => answerFromFiles(attached, question),
  },
  {
    example: 'How many files do I have?',
    pattern: /^how (?:many files|much space)\b/i,
    answer({ world }) {
      const all = world.use(files).all()
      const size = all.reduce((sum, { content }) => sum + content.size, 0)
      return { text: `You have ${all.length} files, using ${formatBytes(size)}.` }
    },
  },
  {
    pattern: /\b(?:file|document) (?:that )?(?:i|we) (?:uploaded|added) last\b/i,
    answer({ world }) {
      const uploads = world
        .use(files)
        .all()
        .filter(({ origin }) => origin === 'uploads')
      const last = uploads.toSorted((a, b) => a.created_at.localeCompare(b.created_at)).at(-1)
      return last ? answerFromFile(last, '') : { text: 'You haven’t uploaded anything yet.' }
    },
  },
  {
    example: 'Pack the files that I added this week into a ZIP file',
    pattern: /^((?:pack|zip)\b.*\bfiles\b.*)$/i,
    answer({ world }, wish = '') {
      const span = parseDateRange(wish)
      const storedFiles = world.use(files)
      const filesToZip = storedFiles
        .all()
        .filter(
          ({ status, created_at }) =>
            status === 'stored' && (!span || overlapsDateSpan(created_at, span)),
        )
      if (filesToZip.length === 0) return { text: 'I couldn’t find any files from that time.' }
      return {
        steps: ['Zipping your files…'],
        text: `I’m zipping ${formatCountWithNoun(filesToZip.length, 'file')}.`,
        async read() {
          const parts = filesToZip.map(async ({ id, content }) => [
            `${id}-${content.name}`,
            new Uint8Array(await content.arrayBuffer()),
          ])
          const packed = zipSync(Object.fromEntries(await Promise.all(parts)))
          const content = new File([new Uint8Array(packed)], 'files.zip', {
            type: 'application/zip',
          })
          const { id } = storedFiles.add({ content })
          return {
            text: `${formatCountWithNoun(filesToZip.length, 'file')} are in [files.zip](/api/files/${id}/download).`,
            events: [createResourceChangedEvent('files', id)],
          }
        },
      }
    },
  },
]
export default skills

/**
 * Saves a copy of the newest generated web page with another heading, as the next version of the
 * page.
 */
function addPageVersionWithHeading(
  storedFiles: Table<StoredFile>,
  heading: string,
): StoredFile | undefined {
  const pages = storedFiles.all().filter(({ content }) => content.type === 'text/html')
  const page = pages.toSorted((a, b) => a.created_at.localeCompare(b.created_at)).at(-1)
  if (!page) return undefined
  const { content, title } = page
  const series = page.series ?? String(page.id)
  const change = `<script>document.querySelector('h1').textContent = ${JSON.stringify(heading)}</script>`
  storedFiles.change(page.id, { series })
  return storedFiles.add({
    content: new File([content, change], content.name, { type: content.type }),
    title,
    series,
  })
}
