import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import { page } from '../app/signIn.ts'
import people from '../users/people.ts'
import { SWITCHES, type Login } from '../users/sample.ts'

/** The users' own profiles. Any password works, except "wrong". */
export default function profile(world: World) {
  const facts = world.use(session)
  const { logins } = world.use(people)
  const own = () => logins.get(facts.user.id)
  const change = (input: Partial<Login>) => logins.change(facts.user.id, input)

  /** The assistant also uses this, for "monitor my emails for 3 hours". */
  const answerMail = (minutes: number, reason: string) =>
    change({
      email_assistant_active: 1,
      email_assistant_status: reason,
      email_assistant_until:
        minutes > 0 ? new Date(Date.now() + minutes * 60_000).toISOString() : null,
    })

  world.on('GET /api/profile', () => ({ profile: profileOf(own()) }))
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
    const switches = within(input, SWITCHES).map(([name, isOn]) => [name, isOn ? 1 : 0])
    change(Object.fromEntries([...within(input, DETAILS), ...switches]))
    if (own()['email_assistant_active'])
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
        ? '<p>It’s on.</p><p><a href="/v2/chat?openProfile=1">Back to your profile</a></p>'
        : '<p>Your authenticator app would show a code now.</p><p><a href="?done">I have entered it</a></p>',
    )
  })
  world.on('POST /mfa/disable', ({ json }) => {
    if (!isRight(json()['password'])) throw refuse(422, 'That password is not correct.')
    change({ mfa_enabled: false, mfa_verified_at: null })
    return new Response('Two-factor authentication is off.')
  })

  const news = () => {
    const { news_topics: chosen } = own()
    return {
      selected: chosen ?? ['construction', 'local', 'weather'],
      explicit: chosen !== null,
      source: chosen ? 'profile' : 'defaults',
    }
  }
  world.on('GET /api/profile/news-preferences', () => ({
    ...news(),
    categories: NEWS_TOPICS,
    morning_briefing_enabled: Boolean(own()['workflow_morning_briefing']),
  }))
  world.on('POST /api/profile/news-preferences', ({ json }) => {
    const { categories = [] } = json<{ categories: string[] }>()
    if (categories.length > 8) throw refuse(422, 'Choose up to eight topics.')
    change({ news_topics: categories })
    return { success: true, ...news() }
  })
  return { answerMail }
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
    errors['email'] = ['Enter a full email address.']
  if (next && !isRight(current)) errors['current_password'] = ['That password is not correct.']
  const [first] = Object.values(errors).flat()
  if (first) throw refuse(422, { message: first, errors })
}

/** Fields that users can edit themselves. Administrators manage the rest of their record. */
const DETAILS = [
  'name',
  'preferred_name',
  'email',
  'pronouns',
  'gender',
  'birthday',
  'nationality',
  'cell_phone',
  'home_phone',
  'work_phone',
  'address',
  'state',
  'zip',
  'timezone',
  'title',
  'company',
  'industry',
  'years_experience',
  'education',
  'technical_proficiency',
  'hobbies',
  'bio',
  'personal_preferences',
  'response_length',
  'languages',
]

const READ_ONLY = [
  'email_assistant_until',
  'email_assistant_status',
  'mfa_enabled',
  'mfa_verified_at',
  'account_requires_mfa',
]

const within = (record: Record<string, unknown>, names: string[]) =>
  names.flatMap((name): [string, unknown][] => (name in record ? [[name, record[name]]] : []))

const profileOf = (login: Login) =>
  Object.fromEntries([
    ...within(login, [...DETAILS, ...READ_ONLY]),
    ...within(login, SWITCHES).map(([name, isOn]) => [name, Boolean(isOn)]),
  ])

const topic = (key: string, label: string, description: string) => ({ key, label, description })

export const NEWS_TOPICS = [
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
