import { ACCOUNT, PEOPLE } from '../../company/company.ts'
import { refuse, type World } from '../../world/world.ts'
import files from '../files/files.ts'

interface Handover {
  document: { title: string }
  prototype_request: { action: string; file_id: number }
}

export default function creatives(world: World) {
  world.on('GET /api/creatives/availability', () => ({
    enabled: true,
    account_id: ACCOUNT.id,
    user_id: PEOPLE[0].id,
    // Pages can be handed over once the studio has its place in the app.
    interactive_prototypes: false,
  }))
  world.on('POST /api/creatives/interactive', ({ json }) => {
    const { document, prototype_request } = json<Partial<Handover>>()
    if (!document?.title || prototype_request?.action !== 'import')
      throw refuse(422, 'Name the page and its file.')
    const { content } = world.use(files).get(prototype_request.file_id)
    if (content.type !== 'text/html') throw refuse(422, 'Only pages can become mockups.')
  })
}
