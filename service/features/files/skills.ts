import { changed } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import type { Table } from '../../world/world.ts'
import files, { type StoredFile } from './files.ts'

const skills: Skill[] = [
  {
    example: 'Change the heading of my page to Roofs that last',
    hears: /^change the heading of (?:my|the) page to (.+)$/i,
    answer({ world }, heading = '') {
      const page = revisePage(world.use(files), heading)
      if (!page) return { text: 'Save a page to Files first, then I can change it.' }
      return {
        steps: ['Changing the page…'],
        text: `It now says “${heading}”. The version before is still there.`,
        events: [changed('files', page.id)],
      }
    },
  },
]
export default skills

/** Saves the newest page with another heading, as the next version of it. */
function revisePage(stored: Table<StoredFile>, heading: string): StoredFile | undefined {
  const pages = stored.all().filter(({ content }) => content.type === 'text/html')
  const page = pages.toSorted((a, b) => a.created_at.localeCompare(b.created_at)).at(-1)
  if (!page) return undefined
  const { content, title } = page
  const series = page.series ?? String(page.id)
  const change = `<script>document.querySelector('h1').textContent = ${JSON.stringify(heading)}</script>`
  stored.change(page.id, { series })
  return stored.add({
    content: new File([content, change], content.name, { type: content.type }),
    title,
    series,
  })
}
