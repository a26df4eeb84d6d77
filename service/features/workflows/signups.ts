/*
 * Serves the panel for newsletter signup workflows: setup choices, activity, a preview of a pasted
 * email, saving, and actions on a saved workflow. A preview reads the form fields from the email
 * and hands out a token, which a later save can present. Workflows live in a world table, while
 * tokens and export runs are kept in memory beside it. Edits and actions send back the `version`
 * from the activity response, which is the table's `revision`.
 */
import { randomUUID } from 'node:crypto'
import { refuse, type World } from '../../world/world.ts'
import emailExports from '../chat/emailExports.ts'
import integrations from '../integrations/integrations.ts'
import audiences from '../publishing/audiences.ts'

/**
 * `field_map` links a visitor field such as `email` to the label used in the form's email.
 * Settings without a declared type are covered by the index signature.
 */
interface Config {
  connection_uuid: string
  sender: string
  newsletter_subject: string
  audience: string
  audience_name: string
  field_map: Record<string, string>
  [field: string]: unknown
}

interface Signup {
  id: number
  revision: number
  name: string
  active: boolean
  error: string
  counts: Record<string, number>
  activity: { id: number; email: string; status: string; message: string }[]
  config: Config
}

/** Matches a form field in the text of a notification email, such as "Name: Joan Milton". */
const FIELD = /^\s*([\w ]{2,40}?)\s*:\s*(.+)$/gm

/**
 * Endpoints for workflows that read the emails of website forms, and add their senders to a
 * newsletter audience.
 */
export default function signups(world: World) {
  const lists = world.use(audiences)
  // The sample workflow uses the first audience. If there is none, its stored id is the text
  // "undefined", which `findMailingList` turns into NaN, so no audience is found.
  const [customers] = lists.all()
  const workflows = world.table<Signup>({
    item: 'workflow',
    revision: true,
    blank: { active: true, error: '', counts: {}, activity: [] },
    sample: [
      {
        name: 'Storm tips by email',
        error: 'Mailchimp was unavailable for a while. Two signups were saved.',
        counts: { added: 41, retry: 2 },
        activity: [
          {
            id: 1,
            email: 'rita@mail.example',
            status: 'retry',
            message: 'Mailchimp was unavailable',
          },
          {
            id: 2,
            email: 'sam@mail.example',
            status: 'retry',
            message: 'Mailchimp was unavailable',
          },
          { id: 3, email: 'lea@mail.example', status: 'added', message: '' },
        ],
        config: {
          connection_uuid: 'shared',
          sender: 'forms@brightwater.example',
          newsletter_subject: 'New subscriber',
          contact_subject: '',
          audience: String(customers?.id),
          audience_name: customers?.name ?? '',
          subscribe_mode: 'pending',
          without_consent: 'skip',
          newsletter_is_signup: true,
          consent_field: '',
          consent_values: ['yes'],
          tags: ['storm'],
          field_map: {},
          merge_fields: {},
        },
      },
    ],
  })
  // Newest first, because each new export is put at the front.
  const runs: string[] = []
  const previews = new Set<string>()
  // Workflows keep the audience id as text while the list has numbers, so the id is converted. A
  // missing id becomes NaN, which equals nothing, and the result is undefined.
  const findMailingList = (id: unknown) =>
    lists.all().find((audience) => audience.id === Number(id))

  world.on('GET /api/email-forms/setup', ({ query }) => {
    if (query.has('audience')) return { fields: [{ name: 'Street', tag: 'ADDRESS' }] }
    if (query.has('folders'))
      return {
        folders: [
          { value: 'INBOX', label: 'Inbox' },
          { value: 'Forms', label: 'Forms' },
          { value: 'Archive', label: 'Archive' },
        ],
      }
    return {
      connected: world.use(integrations).isConnected('mailchimp'),
      connections: world
        .use(integrations)
        .getInboxes()
        .map(({ uuid, label, email_address, provider }) => ({
          ...{ uuid, label, email_address, provider },
        })),
      audiences: lists.all().map(({ id, name }) => ({ id: String(id), name })),
      intake: 'quorvin+brightwater@intake.quorvin.example',
    }
  })
  world.on('GET /api/email-forms/activity', () => ({
    workflows: workflows.all().map(({ revision, ...workflow }) => ({
      ...workflow,
      version: revision,
    })),
    exports: runs.map((uuid) => ({ uuid })),
  }))
  world.on('POST /api/email-forms/preview', ({ json }) => {
    const { config, sample } = json<{ config: Config; sample: { body: string } }>()
    // If a label occurs twice in the email, the last value wins.
    const fields = Object.fromEntries(
      [...(sample?.body ?? '').matchAll(FIELD)].map(([, label, value]) => [label!, value!]),
    )
    if (Object.keys(fields).length === 0)
      throw refuse(422, 'No form fields were found. Paste the whole email.')
    // Tries the label chosen in `field_map` first, then the defaults, and takes the first value
    // that is not empty. Upper and lower case must match, and the result is an empty string if no
    // label does.
    const findSubmittedValue = (field: string, ...defaultLabels: string[]) =>
      [config?.field_map[field], ...defaultLabels]
        .map((label) => fields[label ?? ''])
        .find(Boolean) ?? ''
    // The first word is the first name and the rest is the last name, so “Joan Milton” gives
    // “Joan” and “Milton”, and a single word leaves the last name empty.
    const [first_name = '', ...rest] = findSubmittedValue('name', 'Name').split(' ')
    const token = randomUUID()
    previews.add(token)
    return {
      token,
      visitor: {
        ...{ first_name, last_name: rest.join(' ') },
        email: findSubmittedValue('email', 'Email'),
        phone: findSubmittedValue('phone', 'Phone'),
        fields,
      },
      action: 'Send a confirmation link',
      audience: findMailingList(config?.audience)?.name ?? 'No audience chosen',
    }
  })
  world.on('POST /api/email-forms/save', ({ json }) => {
    const { id, version, name, active, config, preview_token } = json<
      Signup & { version: number; preview_token: string }
    >()
    if (!name?.trim()) throw refuse(422, 'Enter a workflow name.')
    if (!findMailingList(config?.audience)) throw refuse(422, 'Choose a Mailchimp audience.')
    // A token is checked only if one is sent, and it must come from a preview in this world.
    // Saving does not use it up.
    if (preview_token && !previews.has(preview_token))
      throw refuse(422, 'Test the sample again, then save.')
    // The audience name is taken from the list, so a name sent by the app is ignored. The `!`
    // marks hold because a missing config has already been refused with the missing audience.
    const input = {
      ...{ name, active: active ?? true },
      config: { ...config!, audience_name: findMailingList(config?.audience)!.name },
    }
    if (id === undefined) workflows.add(input)
    else {
      // Comes before the change, so that a refusal here leaves the workflow as it was.
      workflows.getAtRevision(id, version)
      workflows.change(id, input)
    }
    return { success: true, message: 'Workflow saved.' }
  })
  world.on('POST /api/email-forms/action', ({ json }) => {
    const { id, version, action } = json<{ id: number; version: number; action: string }>()
    const { counts } = workflows.getAtRevision(id, version)
    // Returns at once, since the steps below would address a row that has been removed.
    if (action === 'delete') {
      workflows.remove(id!)
      return { success: true, message: 'Workflow deleted.' }
    }
    if (action === 'pause') workflows.change(id, { active: false })
    // Moves the waiting signups to the added ones: the sample's 41 added and 2 to retry become 43
    // added, and the new counts have no `retry`.
    if (action === 'retry')
      workflows.change(id, {
        error: '',
        counts: { added: (counts['added'] ?? 0) + (counts['retry'] ?? 0) },
      })
    return {
      success: true,
      message: action === 'pause' ? 'Workflow paused.' : 'Saved signups were sent again.',
    }
  })
  world.on('POST /api/email-forms/exports', ({ json }) => {
    if (!json()['connection_uuid']) throw refuse(422, 'Choose an email account.')
    runs.unshift(world.use(emailExports).start())
  })
}
