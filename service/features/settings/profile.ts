import { PEOPLE, emailOf } from '../../company/company.ts'
import { daysFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import { page } from '../app/signIn.ts'

interface ProfileRecord {
  email_assistant_active: boolean
  email_assistant_until: string | null
  email_assistant_status: string
  workflow_morning_briefing: boolean
  mfa_enabled: boolean
  mfa_verified_at: string | null
  [field: string]: unknown
}

/** What each person has told about themselves. Any password is right here but "wrong". */
export default function profile(world: World) {
  const facts = world.use(session)
  const records = new Map<number, ProfileRecord>()
  const own = () => {
    const id = facts.user.id
    const known = records.get(id) ?? newProfile(id)
    records.set(id, known)
    return known
  }
  const change = (input: Partial<ProfileRecord>) => Object.assign(own(), input)

  /** The assistant switches it on too: "monitor my emails for 3 hours". */
  const answerMail = (minutes: number, reason: string) =>
    change({
      email_assistant_active: true,
      email_assistant_status: reason,
      email_assistant_until:
        minutes > 0 ? new Date(Date.now() + minutes * 60_000).toISOString() : null,
    })

  world.on('GET /api/profile', () => ({ profile: own() }))
  world.on('POST /api/profile', ({ json }) => {
    const sent = json<Sent>()
    check(sent)
    const {
      current_password,
      new_password,
      email_assistant_reason: reason,
      email_assistant_custom_reason: custom,
      email_assistant_duration: minutes,
      ...input
    } = sent
    for (const name of READ_ONLY) delete input[name]
    for (const name of FLAGS) if (name in input) input[name] = Boolean(input[name])
    change(input)
    if (own().email_assistant_active)
      answerMail(Number(minutes ?? 240), (reason === 'custom' ? custom : reason) ?? '')
    else change({ email_assistant_until: null, email_assistant_status: '' })
    return { success: true, message: 'Your profile is saved.', provider_sync: { status: 'ok' } }
  })

  world.on('GET /mfa/setup', ({ query }) => {
    const isDone = query.has('done')
    if (isDone) change({ mfa_enabled: true, mfa_verified_at: new Date().toISOString() })
    return page(
      'Two-factor authentication',
      isDone
        ? '<p>It is on.</p><p><a href="/v2/chat?openProfile=1">Back to your profile</a></p>'
        : '<p>Your authenticator app would show a code now.</p><p><a href="?done">I have entered it</a></p>',
    )
  })
  world.on('POST /mfa/disable', ({ json }) => {
    if (!isRight(json()['password'])) throw refuse(422, 'That password is not correct.')
    change({ mfa_enabled: false, mfa_verified_at: null })
  })

  let topics = ['construction', 'local', 'weather']
  let isExplicit = false
  const news = () => ({
    selected: topics,
    explicit: isExplicit,
    source: isExplicit ? 'profile' : 'defaults',
  })
  world.on('GET /api/profile/news-preferences', () => ({
    ...news(),
    categories: TOPICS,
    morning_briefing_enabled: own().workflow_morning_briefing,
  }))
  world.on('POST /api/profile/news-preferences', ({ json }) => {
    const { categories = [] } = json<{ categories: string[] }>()
    if (categories.length > 8) throw refuse(422, 'Choose up to eight topics.')
    topics = categories
    isExplicit = true
    return { success: true, ...news() }
  })
  return { own, change, answerMail }
}

interface Sent extends Record<string, unknown> {
  name: string
  email: string
  current_password: string
  new_password: string
  email_assistant_reason: string
  email_assistant_custom_reason: string
  email_assistant_duration: string
}

const isRight = (password: unknown) => Boolean(password) && password !== 'wrong'

function check({ name, email, current_password: current, new_password: next }: Partial<Sent>) {
  const errors: Record<string, string[]> = {}
  if (name !== undefined && !name?.trim()) errors['name'] = ['Enter your full name.']
  if (email !== undefined && !/^\S+@\S+\.\S+$/.test(email ?? ''))
    errors['email'] = ['Enter a whole email address.']
  if (next && !isRight(current)) errors['current_password'] = ['That password is not correct.']
  const [first] = Object.values(errors).flat()
  if (first) throw refuse(422, { message: first, errors })
}

const READ_ONLY = [
  'email_assistant_until',
  'email_assistant_status',
  'mfa_enabled',
  'mfa_verified_at',
  'account_requires_mfa',
]

const FLAGS = [
  'reminder_emails_enabled',
  'location_services_enabled',
  'feature_updates_enabled',
  'proactive_chat_reminders',
  'workflow_morning_briefing',
  'workflow_afternoon_briefing',
  'workflow_voicemail_alerts',
  'workflow_daily_tasks_alert',
  'workflow_estimate_request',
  'workflow_meeting_request',
  'workflow_tech_support',
  'workflow_catch_all',
  'email_assistant_active',
]

/** Half filled in, as most are. */
function newProfile(id: number): ProfileRecord {
  const person = PEOPLE.find((other) => other.id === id)
  return {
    ...Object.fromEntries(FLAGS.map((name) => [name, false])),
    name: person?.name ?? 'Somebody new',
    preferred_name: person?.preferred_name ?? null,
    email: person ? emailOf(person) : 'new@brightwater.example',
    pronouns: id === 11 ? 'she/her' : null,
    gender: null,
    birthday: null,
    cell_phone: id === 11 ? '(555) 010-0101' : null,
    timezone: 'America/Los_Angeles',
    title: id === 11 ? 'Owner' : null,
    company: 'Brightwater Roofing',
    industry: 'Roofing',
    years_experience: id === 11 ? 14 : null,
    technical_proficiency: null,
    response_length: 'balanced',
    personal_preferences:
      id === 11
        ? 'Ask me on Fridays whether the crew’s hours are in. I am learning Swedish.'
        : null,
    reminder_emails_enabled: true,
    feature_updates_enabled: true,
    workflow_morning_briefing: true,
    workflow_voicemail_alerts: true,
    workflow_estimate_request: true,
    email_assistant_active: false,
    email_assistant_until: null,
    email_assistant_status: '',
    mfa_enabled: id === 12,
    mfa_verified_at: id === 12 ? daysFromNow(-120) : null,
    account_requires_mfa: false,
  }
}

const topic = (key: string, label: string, description: string) => ({ key, label, description })

const TOPICS = [
  topic('construction', 'Construction', 'Building, materials and trades'),
  topic('local', 'Local news', 'Your town and county'),
  topic('weather', 'Weather', 'Storms, rain and heat for the week'),
  topic('business', 'Business', 'Small companies and the economy'),
  topic('ai', 'AI', 'What is new, in plain words'),
  topic('technology', 'Technology', 'Devices, apps and security'),
  topic('finance', 'Finance', 'Markets, rates and taxes'),
  topic('energy', 'Energy', 'Solar, heating and prices'),
  topic('housing', 'Housing', 'Sales, rents and permits'),
  topic('health', 'Health', 'Research and safety at work'),
  topic('sports', 'Sports', 'Results and what comes next'),
  topic('science', 'Science', 'Discoveries worth a minute'),
]
