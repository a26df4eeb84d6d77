/*
 * Keeps the settings for handling requests in the variables of one closure, which the endpoints
 * and the returned functions share. The GET handler builds a snapshot from that state, the open
 * alerts, the team and the connected integrations; the PUT handler writes changes back. Reception
 * settings and a user's phone status carry a revision: the caller sends back the one it read, and
 * a mismatch is refused with 409. Getting a phone number runs in timed jobs, and reading the
 * settings meanwhile shows the current step.
 */
import type { DayHours, Weekday } from '../../../src/lib/time.ts'
import { OWNER, PEOPLE } from '../../company/company.ts'
import type { Job } from '../../world/job.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin, isAccountOwner } from '../app/session.ts'
import integrations from '../integrations/integrations.ts'
import people from '../users/people.ts'
import serviceRequests, { isOpenInboxRequest, type ServiceRequest } from './requests.ts'
import { CONTACT_DEFAULTS, RECEPTION, SALES_REPS, TARGETS } from './settingsSample.ts'
import unknownCallers from './unknownCallers.ts'

type Kind = 'calendar' | 'ticketing' | 'crm'

/**
 * A null `provider` means that no tool is chosen for this kind of copy.
 */
interface Destination {
  provider: string | null
  target_name: string
  auth_user_id: number | null
}

/**
 * Shared by the kinds without a tool. Entries in `destinations` are replaced whole and copied on
 * reading, so this object must not be changed in place.
 */
const NO_DESTINATION: Destination = { provider: null, target_name: '', auth_user_id: null }

/**
 * The tools to which customers' requests can be copied, by kind. The values are the integrations
 * that have to be connected for them.
 */
const PROVIDERS: Record<Kind, Record<string, string>> = {
  calendar: { google: 'gmail', outlook: 'outlook_calendar' },
  ticketing: { jobnimbus: 'jobnimbus', trello: 'trello', jira: 'jira', asana: 'asana' },
  crm: { jobnimbus: 'jobnimbus', hubspot: 'hubspot', zoho: 'zoho', jobber: 'jobber' },
}

/**
 * Three digits of which the first is 2 to 9: 415 passes, 115 and 41 don't.
 */
const AREA_CODE = /^[2-9]\d{2}$/
/** Area code that has no available phone numbers. Choose it to test the error message. */
const FULL_AREA = '212'

/**
 * Endpoints for how customers' requests are handled: who is notified, who takes calls, and to which
 * other tools requests are copied.
 */
export default function requestSettings(world: World) {
  const currentSession = world.use(session)
  const { all, getTeam, getName } = world.use(people)
  const { mailboxes, isConnected } = world.use(integrations)
  const requests = world.use(serviceRequests)
  const calls = world.use(unknownCallers)

  // A deep copy, so that the nested lists aren't shared with the module's sample. Changes assign a
  // new object to this variable, so read it afresh instead of holding on to an earlier value.
  let reception = structuredClone(RECEPTION)
  // Days that are missing here have no hours of their own in this object; Monday to Thursday start
  // out that way.
  const schedule: Partial<Record<Weekday, Partial<DayHours>>> = {
    fri: { open: '08:00', close: '15:00', closed: false },
    sat: { closed: true },
    sun: { closed: true },
  }
  const destinations: Record<Kind, Destination> = {
    calendar: { provider: 'google', target_name: 'Crew', auth_user_id: OWNER.id },
    ticketing: NO_DESTINATION,
    crm: { provider: 'jobnimbus', target_name: 'Contacts only', auth_user_id: OWNER.id },
  }
  // Stored and returned as received; nothing here checks its shape.
  let contactDefault: unknown = null
  let repPolicy: { default: string; map: object } | null = null
  const phone = { number: '+15550100400', message: null as string | null }
  // The latest setup job with its step names. It stays here after the job has ended, so a value
  // other than null doesn't mean that a setup is running; ask `getCurrentSetupStep` for that.
  let setup: { job: Job; steps: string[] } | null = null
  /** Whether a user is away, by the user's id. The revision detects conflicting changes. */
  const presence = new Map<number, { away: boolean; revision: number }>()
  /** For each alert, by its id, the team member who is handling it, and since when. */
  const claims = new Map<string, NonNullable<ServiceRequest['claimed']>>()

  // Evaluated on each call, because a change of the settings can alter `manager_ids`. That list
  // starts out empty, so at first only admins pass.
  const isReceptionManager = () =>
    isAdmin(currentSession) || reception.manager_ids.includes(currentSession.user.id)
  const requireReceptionManager = () => {
    if (!isReceptionManager()) throw refuse(403, 'Your reception administrator handles this.')
  }

  // Derives the statuses from the current settings and `DEVICES`; nothing is sent here. Each phone
  // recipient gives a push entry, and a second one if email is on. With the sample settings, the
  // first recipient has a device and email and gives two accepted entries, while the second has
  // neither and gives one push entry with `retry`.
  function getAlertDeliveryStatuses() {
    const { recipients } = reception
    return recipients.phone.flatMap(({ user_id, email }) => {
      const name = getName(user_id) ?? 'Somebody'
      const push = DEVICES.includes(user_id)
        ? { status: 'accepted', last_error: '' }
        : { status: 'retry', last_error: 'No mobile device is registered.' }
      return [
        { user_id, name, channel: 'push', ...push },
        ...(email ? [{ user_id, name, channel: 'email', status: 'accepted', last_error: '' }] : []),
      ]
    })
  }
  // Builds the alerts anew from open requests and from unknown calls with the disposition `other`.
  // An alert therefore disappears as soon as its request or call stops matching, without anything
  // being deleted. Request 7 gets the id `request-7`, while a call's alert uses the call's own id;
  // claims are stored under these ids, so they must stay the same between calls.
  const getReceptionAlerts = () => [
    ...requests
      .all()
      .filter(isOpenInboxRequest)
      .map(({ id, claimed }) =>
        createReceptionAlert(`request-${id}`, { service_request_id: id }, claimed),
      ),
    ...calls
      .all()
      .filter(({ disposition }) => disposition === 'other')
      .map(({ vapi_call_id: it }) => createReceptionAlert(it, { call_reference: it }, null)),
  ]
  function createReceptionAlert(id: string, reference: object, claimed: ServiceRequest['claimed']) {
    // A claim made through these settings takes precedence over the one recorded on the request.
    // Calls have no recorded claim and pass null.
    const claim = claims.get(id) ?? claimed
    return {
      id,
      ...reference,
      acknowledged_at: claim?.at ?? null,
      acknowledged_by: getName(claim?.by),
      can_acknowledge: currentSession.role !== 'client',
      deliveries: getAlertDeliveryStatuses(),
    }
  }

  // Adds to the chosen destination which tools of that kind could be chosen. The keys of
  // `available` are provider names, but the lookup uses the integration's name: for calendars,
  // `outlook` is looked up as `outlook_calendar`.
  const getDestinationWithAvailableServices = (kind: Kind) => ({
    ...destinations[kind],
    configured: destinations[kind].provider !== null,
    available: Object.fromEntries(
      Object.entries(PROVIDERS[kind]).map(([key, service]) => [key, isConnected(service)]),
    ),
  })
  // Turns `+15550100400` into `(555) 010-0400`. Text that isn't +1 and ten digits is returned
  // unchanged.
  const formatPhoneNumber = (number: string) =>
    number.replace(/^\+1(\d{3})(\d{3})(\d{4})$/, '($1) $2-$3')
  // Maps the job's progress to a step by dividing it evenly. With three steps, progress 0.5 gives
  // index 1, `allocating`. At progress 1 the index is 3, past the end, which gives null, as does a
  // job that isn't running.
  const getCurrentSetupStep = () => {
    if (setup?.job.state !== 'running') return null
    return setup.steps[Math.floor(setup.job.progress * setup.steps.length)] ?? null
  }

  // With `personal_phone` in the query, whatever its value, the answer covers just the current
  // user's phone status. Otherwise it's the complete settings, in which `can_manage` and
  // `can_change` tell the client what this user may edit.
  world.on('GET /api/service-requests/settings', ({ query }) =>
    query.has('personal_phone')
      ? getPhoneTransferAvailability()
      : {
          reception: {
            ...reception,
            installed: true,
            can_manage: isReceptionManager(),
            can_delegate: isAccountOwner(currentSession),
            push_service_enabled: true,
            using_workflow_defaults: false,
            direct_messages_installed: true,
            users: getTeam().map(({ preferred_name: _, ...person }) => ({
              ...person,
              push_device_registered: DEVICES.includes(person.id),
            })),
          },
          phone_agent: {
            enabled: phone.number !== '',
            number: phone.number,
            number_formatted: formatPhoneNumber(phone.number),
            setup_state: getCurrentSetupStep(),
            setup_message: phone.message,
            can_change: isReceptionManager(),
          },
          availability_schedule: schedule,
          calendar: getDestinationWithAvailableServices('calendar'),
          ticketing: getDestinationWithAvailableServices('ticketing'),
          crm: {
            ...getDestinationWithAvailableServices('crm'),
            contact_default: contactDefault,
            jobs_enabled: true,
            rep_policy: repPolicy && {
              ...repPolicy,
              name: SALES_REPS.find(({ id }) => id === repPolicy?.default)?.name,
            },
          },
          reception_alerts: getReceptionAlerts(),
        },
  )

  // A user without a stored status counts as present with revision 1, so a first change has to
  // send revision 1.
  function getPhoneTransferAvailability() {
    const currentUserId = currentSession.user.id
    const { away, revision } = presence.get(currentUserId) ?? { away: false, revision: 1 }
    const mine = reception.transfer.destinations.filter(
      (it) => it.recipient_user_id === currentUserId,
    )
    // Several destinations can share a number. The set lists it once, and the labels of those
    // destinations are gathered under it: two destinations with one number give one entry with two
    // labels.
    const numbers = [...new Set(mine.map(({ number }) => number))]
    return {
      away,
      revision,
      installed: true,
      phone_agent_enabled: phone.number !== '',
      phone_agent_status: phone.number ? 'ready' : 'setup_required',
      transfer_numbers: numbers.map((number) => ({
        number,
        labels: mine.filter((it) => it.number === number).map(({ label }) => label),
      })),
      can_manage_reception: isReceptionManager(),
    }
  }

  // The fields are typed as required, but the handler tests for each one, so a request may send
  // just the part that it changes.
  interface Patch {
    reception: Partial<typeof reception>
    integration: Destination & { type: Kind; target_id: string; calendar_connection_uuid?: string }
    availability_schedule: typeof schedule
    jobnimbus_contact_default: unknown
    jobnimbus_rep_policy: typeof repPolicy
    acknowledge_reception_alert: string
    phone_availability: { away: boolean; revision: number }
  }
  world.on('PUT /api/service-requests/settings', ({ json }) => {
    const patch = json<Patch>()
    // Users may change their own phone status and claim alerts without managing the reception, so
    // these two cases come before the permission check. Both return at once, which means that
    // other fields in the same request are ignored.
    if (patch.phone_availability) return changePhoneAvailability(patch.phone_availability)
    if (patch.acknowledge_reception_alert)
      return claimReceptionAlert(patch.acknowledge_reception_alert)
    requireReceptionManager()
    if (patch.reception) changeReceptionSettings(patch.reception)
    // Merges by weekday. Days that aren't in the patch keep their hours, but a day that is in it
    // replaces the whole entry: `{ fri: { closed: true } }` also drops Friday's opening and
    // closing times.
    if (patch.availability_schedule) Object.assign(schedule, patch.availability_schedule)
    if (patch.integration) {
      const { type, provider, target_name, auth_user_id } = patch.integration
      // The target is checked only when a provider is given, so a copy can be turned off without
      // naming a target.
      if (provider && !isIntegrationTargetAvailable(patch.integration))
        throw refuse(422, 'This target no longer exists.')
      destinations[type] = provider ? { provider, target_name, auth_user_id } : NO_DESTINATION
    }
    // Null is a valid value that clears the setting, so this tests for the key and not for a
    // truthy value. The next line lets null through for the same reason.
    if ('jobnimbus_contact_default' in patch) contactDefault = patch.jobnimbus_contact_default
    if (patch.jobnimbus_rep_policy !== undefined) repPolicy = patch.jobnimbus_rep_policy
    return { success: true }
  })

  function changePhoneAvailability({ away, revision }: Patch['phone_availability']) {
    const availability = getPhoneTransferAvailability()
    // The revision goes up with each change. Of two windows that both read revision 1, the first
    // stores revision 2 and the second is refused.
    if (revision !== availability.revision)
      throw refuse(409, 'Your status has changed since you opened it.')
    presence.set(currentSession.user.id, { away, revision: revision + 1 })
    return { success: true, verified: true, away, revision: revision + 1 }
  }
  function claimReceptionAlert(id: string) {
    // Looks in the freshly built alerts, so an alert whose request has been closed in the meantime
    // gives 404.
    const alert = getReceptionAlerts().find((it) => it.id === id)
    if (!alert) throw refuse(404, 'This request no longer needs a response.')
    // Compares names, because the alert carries the name and not the id. Claiming one's own alert
    // again is allowed and renews its time.
    if (alert.acknowledged_by && alert.acknowledged_by !== currentSession.user.name)
      throw refuse(409, `${alert.acknowledged_by} is already handling this.`)
    claims.set(id, { by: currentSession.user.id, at: new Date().toISOString() })
    return { success: true }
  }
  // Replaces top-level fields whole: a new `transfer` must contain all its destinations, not just
  // the changed one. Both checks come before the assignment, so a refused change leaves the
  // settings as they were. From revision 3, a successful change leads to 4.
  function changeReceptionSettings({ revision, ...input }: Patch['reception']) {
    if (revision !== reception.revision)
      throw refuse(409, 'Someone else has changed the reception settings since you opened them.')
    if (input.transfer?.destinations.some(({ number }) => !number?.trim()))
      throw refuse(422, 'Every destination needs a direct number.')
    reception = { ...reception, ...input, revision: revision + 1 }
  }

  world.on('POST /api/service-requests/phone-number', ({ json }) => {
    requireReceptionManager()
    const asked = json<{ area_code: string; current_number: string | null; confirm: boolean }>()
    const { area_code = '', current_number, confirm } = asked
    // A running step also covers `cleanup`, so another number can't be requested until the second
    // job has ended.
    if (getCurrentSetupStep()) throw refuse(409, 'A number is already being set up.')
    // The client sends the number that it showed, with null standing for none, so that nobody
    // replaces a number they haven't seen.
    if ((current_number ?? '') !== phone.number)
      throw refuse(409, 'The number has changed since you opened it. Check it again.')
    if (!confirm || !AREA_CODE.test(area_code)) throw refuse(422, 'Choose a US area code.')
    // Clears the error of an earlier attempt, which would otherwise still be shown during this
    // one.
    phone.message = null
    const job = world.job(8000, () => {
      if (area_code === FULL_AREA) {
        phone.message = `No number is available in ${area_code}. Choose another area.`
        return
      }
      // The last part lies between 100 and 999, so it has three digits and the number has ten
      // after +1. For area 415 and the id 901, 901 % 900 is 1, which gives `+14155550101`.
      phone.number = `+1${area_code}5550${String(100 + (world.nextId() % 900))}`
      // The number is already in place while this second job runs. It does nothing but keep the
      // `cleanup` step visible.
      setup = { job: world.job(6000, () => {}), steps: ['cleanup'] }
    })
    setup = { job, steps: ['pending', 'allocating', 'allocated'] }
  })

  // Leaves out mailboxes that are inactive or have a calendar error. `connection_uuid` identifies
  // the mailbox, and saving a calendar has to send it back with the calendar's id.
  const getConnectedCalendars = () =>
    mailboxes.all().flatMap((mailbox) =>
      mailbox.calendar_error || mailbox.status !== 'active'
        ? []
        : mailbox.calendars.map(({ id, name, provider_default }) => ({
            id,
            name,
            primary: provider_default,
            provider: CALENDARS[mailbox.provider],
            label: mailbox.label,
            owner_name: getName(OWNER.id),
            auth_user_id: OWNER.id,
            connection_uuid: mailbox.uuid,
          })),
    )
  // A calendar has to match by both its id and its mailbox. For the other kinds, an unknown
  // provider has no list, which gives undefined and counts as unavailable.
  const isIntegrationTargetAvailable = ({ type, provider, ...chosen }: Patch['integration']) =>
    type === 'calendar'
      ? getConnectedCalendars().some(
          ({ id, connection_uuid }) =>
            id === chosen.target_id && connection_uuid === chosen.calendar_connection_uuid,
        )
      : TARGETS[type][provider ?? '']?.some(({ id }) => id === chosen.target_id)
  world.on('GET /api/service-requests/settings/calendars', () => ({
    calendars: getConnectedCalendars(),
    errors: mailboxes
      .all()
      .flatMap(({ provider, label, calendar_error: message }) =>
        message ? [{ provider: CALENDARS[provider], label, message }] : [],
      ),
  }))
  world.on('GET /api/service-requests/settings/jira-projects', ({ query }) => ({
    projects: TARGETS.ticketing[query.get('provider') ?? ''] ?? [],
  }))
  // One endpoint for three lists: contact defaults, sales reps with the team, or, without a known
  // `choices` value, the provider's targets. Reps are matched to users by exact email address; a
  // rep without a match gets null, and the address itself is left out of the answer.
  world.on('GET /api/service-requests/settings/crm-targets', ({ query }) => {
    const choices = query.get('choices')
    if (choices === 'contact') return { choices: CONTACT_DEFAULTS }
    if (choices === 'sales_reps')
      return {
        reps: SALES_REPS.map(({ email, ...rep }) => ({
          ...rep,
          match: all().find((person) => person.email === email)?.id ?? null,
        })),
        users: getTeam().map(({ id, name }) => ({ id, name })),
      }
    return { targets: TARGETS.crm[query.get('provider') ?? ''] ?? [] }
  })
  // Lets other features use the same state and the same revision check as the endpoints.
  return {
    getDestination: getDestinationWithAvailableServices,
    getAvailability: getPhoneTransferAvailability,
    changePresence: changePhoneAvailability,
  }
}

/**
 * Declared below the function that reads it, as is `DEVICES`. This works because they are read
 * when a request is handled, after the module has loaded.
 */
const CALENDARS = { gmail: 'google', outlook: 'outlook', imap: '' }

const [maya, , priya] = PEOPLE
/** Users who have the app on a phone. */
const DEVICES: readonly number[] = [maya.id, priya.id]
