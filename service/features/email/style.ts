import type { World } from '../../world/world.ts'
import { refuse } from '../../world/world.ts'
import integrations from '../integrations/integrations.ts'
import emailManagement from './mailbox.ts'

interface Style {
  id: number
  inbox: string
  status: 'style_pending' | 'style_working' | 'style_ready' | 'style_applied'
  text: string
  sample_count: number
}

const READS_MS = 5000

/**
 * Endpoints that suggest a description of the user's writing style, based on emails that they have
 * sent.
 */
export default function emailStyle(world: World) {
  const { getMailbox } = world.use(integrations)
  const { getSettings, saveWritingStyle } = world.use(emailManagement)
  const styles = world.table<Style>({ item: 'suggestion' })
  const getLatestWritingStyle = (inboxId: string) =>
    styles.all().findLast(({ inbox }) => inbox === inboxId) ?? null

  world.on('GET /api/email-management/inbox/:uuid/style', ({ params }) => ({
    style: getLatestWritingStyle(params.uuid),
  }))
  world.on('POST /api/email-management/inbox/:uuid/style', ({ params }) => {
    const { uuid: inbox } = getMailbox(params.uuid)
    if (!getSettings(inbox).folders['sent'])
      throw refuse(422, 'Choose and save a Sent folder first.')
    const style = styles.add({ inbox, status: 'style_pending', text: '', sample_count: 0 })
    world.job(READS_MS, () => {
      styles.change(style.id, { status: 'style_ready', text: SUGGESTION, sample_count: 12 })
    })
    return { style }
  })
  world.on('POST /api/email-management/style/:id/apply', ({ params, json }) => {
    const { inbox } = styles.get(params.id)
    const { text = '', version } = json<{ text: string; version: number }>()
    const settings = saveWritingStyle(inbox, text, version)
    styles.change(params.id, { status: 'style_applied' })
    return { settings }
  })
}

const SUGGESTION =
  'Short and friendly. Starts with the answer, then suggests one date. Signs off with “Best regards” and a first name.'
