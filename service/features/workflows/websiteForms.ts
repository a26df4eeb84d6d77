/*
 * Manages the connections between website forms and the team members who receive their
 * submissions. Creating and editing share one validator, while enabling, disabling and rotating
 * the secret share one loop. Edits and those three actions first look the form up at the version
 * the app sends. A test submission goes another way: it creates a service request and updates what
 * the form shows as last received.
 */
import { randomUUID } from 'node:crypto'
import { PEOPLE } from '../../company/company.ts'
import { getIsoTimeMinutesAgo, formatLocalSqlDateTime } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import serviceRequests from '../service-requests/requests.ts'
import people from '../users/people.ts'

interface WebsiteForm {
  id: number
  revision: number
  name: string
  category: string
  /**
   * Id of a team member. It can outlast that person's place in the team, so readers must handle an
   * id that matches no one.
   */
  assignee: number
  create_lead: boolean
  acknowledge: boolean
  acknowledgment: string
  enabled: boolean
  last_received_at: string
  last_subject: string
}

const CATEGORIES = ['Sales inquiry', 'Support', 'Job application']

/**
 * Endpoints for connecting the forms on the company's own website. Each form has a secret key,
 * which is returned only once.
 */
export default function websiteForms(world: World) {
  const { getTeam } = world.use(people)
  const forms = world.table<WebsiteForm>({
    item: 'connection',
    revision: true,
    blank: { enabled: true, last_received_at: '', last_subject: '' },
    sample: [
      {
        name: 'Free roof check',
        category: 'Sales inquiry',
        assignee: PEOPLE[1].id,
        create_lead: true,
        acknowledge: true,
        acknowledgment: 'Thank you. We’ll call you within a day.',
        last_received_at: formatLocalSqlDateTime(getIsoTimeMinutesAgo(300)),
        last_subject: 'Free roof check: Oak Lane',
      },
      {
        name: 'Work with us',
        category: 'Job application',
        // Sample of an assigned user who has left the team.
        assignee: 9001,
        create_lead: false,
        acknowledge: false,
        acknowledgment: '',
      },
    ],
  })
  // The prefix and the 32 hex digits of a UUID without its hyphens make 36 characters.
  const createFormSecret = () => `qvf_${randomUUID().replaceAll('-', '')}`
  // References of test submissions already handled, shared by all forms of this world.
  const testedReferences = new Set<string>()

  // Collects the errors for both fields before refusing, so the app can show them together. The
  // result holds only the editable fields, so a request body cannot set `enabled` or the last
  // received details through it.
  const validateAndNormalizeWebsiteForm = (input: Partial<WebsiteForm>) => {
    const errors: Record<string, string[]> = {}
    if (!input.name?.trim()) errors['name'] = ['Name is required.']
    // A missing assignee becomes NaN and matches no team member, so it is refused as well.
    if (!getTeam().some(({ id }) => id === Number(input.assignee)))
      errors['assignee'] = ['Choose a team member.']
    if (Object.keys(errors).length > 0)
      throw refuse(422, { message: 'The connection could not be saved.', errors })
    const { name, category, create_lead, acknowledge, acknowledgment } = input
    return {
      ...{ name: name!, category: category ?? CATEGORIES[0]!, assignee: Number(input.assignee) },
      create_lead: Boolean(create_lead),
      acknowledge: Boolean(acknowledge),
      acknowledgment: acknowledgment ?? '',
    }
  }

  // Compares each assignee with the current team on every request, so the warning follows changes
  // in the team without being stored on the form.
  world.on('GET /api/website-form-settings', () => ({
    categories: CATEGORIES,
    members: getTeam().map(({ id, name }) => ({ id, name })),
    forms: forms.all().map(({ revision, ...form }) => ({
      ...form,
      version: revision,
      attention: getTeam().some(({ id }) => id === form.assignee)
        ? ''
        : 'No one receives these submissions yet. Choose a team member.',
    })),
    url: 'https://app.quorvin.example/api/website-forms/brightwater',
  }))
  world.on('POST /api/website-form-settings', ({ json }) => {
    forms.add(validateAndNormalizeWebsiteForm(json<WebsiteForm>()))
    return { success: true, secret: createFormSecret() }
  })
  world.on('POST /api/website-form-settings/:id/edit', ({ params, json }) => {
    const input = json<WebsiteForm & { version: number }>()
    forms.getAtRevision(params.id, input.version)
    forms.change(params.id, validateAndNormalizeWebsiteForm(input))
  })
  for (const action of ['enable', 'disable', 'rotate'] as const)
    world.on(`POST /api/website-form-settings/:id/${action}`, ({ params, json }) => {
      forms.getAtRevision(params.id, json()['version'])
      // Rotating passes no new field values, so it leaves `enabled` alone; the other two actions
      // set it from their name.
      forms.change(params.id, action === 'rotate' ? {} : { enabled: action === 'enable' })
      return { success: true, ...(action === 'rotate' && { secret: createFormSecret() }) }
    })
  world.on('POST /api/website-form-settings/:id/test', ({ params, json }) => {
    const form = forms.get(params.id)
    const { reference = '' } = json<{ reference: string }>()
    if (!form.enabled) throw refuse(422, 'Enable the form first.')
    // A repeated reference skips the work but is not refused, so sending the same test again
    // creates no second service request.
    if (!testedReferences.has(reference)) {
      testedReferences.add(reference)
      world.use(serviceRequests).add({
        request_type: 'general_inquiry',
        subject: `Test submission: ${form.name}`,
        description: 'This is a test of the website form.',
        source: 'widget',
        client_name: 'Test visitor',
        client_email: 'test@example.com',
      })
      forms.change(form.id, {
        last_received_at: formatLocalSqlDateTime(),
        last_subject: 'Test submission',
      })
    }
  })
}
