/*
 * Serves the endpoints with which users read and change their own login record: profile fields,
 * two-factor authentication, news topics and the email assistant. Handlers reach the record
 * through two helpers bound to the session's user. A profile save is validated first, then reduced
 * to the listed fields, then stored, and the email assistant is updated last from the stored
 * record. The function that starts the email assistant is also returned, so that callers set the
 * same fields as the endpoint does.
 */
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import { renderStandalonePage } from '../app/signIn.ts'
import people from '../users/people.ts'
import { SWITCHES, type Login } from '../users/sample.ts'

/**
 * Endpoints for the users' own profiles. When a password is required, any works, except "wrong".
 */
export default function profile(world: World) {
  const currentSession = world.use(session)
  const { logins } = world.use(people)
  // Looks the record up at each call, so a handler that writes and then reads gets the stored
  // values.
  const getCurrentUser = () => logins.get(currentSession.user.id)
  const changeCurrentUserFields = (input: Partial<Login>) =>
    logins.change(currentSession.user.id, input)

  /**
   * Lets the assistant handle the user's emails for some time. Also called if a user writes
   * "monitor my emails for 3 hours" in the chat.
   */
  const startEmailAssistant = (minutes: number, reason: string) =>
    changeCurrentUserFields({
      email_assistant_active: 1,
      email_assistant_status: reason,
      email_assistant_until:
        minutes > 0 ? new Date(Date.now() + minutes * 60_000).toISOString() : null,
    })

  world.on('GET /api/profile', () => ({ profile: toProfileResponse(getCurrentUser()) }))
  world.on('POST /api/profile', ({ json }) => {
    const sent = json<Sent>()
    // Throws before anything is stored, so a refused save changes nothing.
    validateProfile(sent)
    // These fields are handled apart from the plain profile fields. The reason "custom" means that
    // the actual text is in the custom reason.
    const {
      current_password,
      new_password,
      email_assistant_reason: reason,
      email_assistant_custom_reason: custom,
      email_assistant_duration: minutes,
      ...input
    } = sent
    // Switches are stored as 1 or 0, and any truthy value counts as on. Switches that weren't sent
    // produce no entry and keep their stored value.
    const switches = pickFieldEntries(input, SWITCHES).map(([name, isOn]) => [name, isOn ? 1 : 0])
    changeCurrentUserFields(
      Object.fromEntries([...pickFieldEntries(input, EDITABLE_FIELDS), ...switches]),
    )
    // Must follow the save above, because it reads the stored switch. Without a duration, the
    // assistant runs for 240 minutes from now; a duration of 0 stores no end time. When the
    // assistant is off, the end time and the status are cleared so that no old values remain.
    if (getCurrentUser()['email_assistant_active'])
      startEmailAssistant(Number(minutes ?? 240), (reason === 'custom' ? custom : reason) ?? '')
    else changeCurrentUserFields({ email_assistant_until: null, email_assistant_status: '' })
    return { success: true, message: 'Your profile is saved.', provider_sync: { status: 'ok' } }
  })

  // One address serves both steps. The link "?done" leads back here, and the mere presence of that
  // parameter turns the setting on, whatever its value.
  world.on('GET /mfa/setup', ({ query }) => {
    const isDone = query.has('done')
    if (isDone)
      changeCurrentUserFields({ mfa_enabled: true, mfa_verified_at: new Date().toISOString() })
    return renderStandalonePage(
      'Two-factor authentication',
      isDone
        ? '<p>Two-factor authentication is on.</p><p><a href="/v2/chat?openProfile=1">Back to your profile</a></p>'
        : '<p>Your authenticator app would show a code now.</p><p><a href="?done">I have entered it</a></p>',
    )
  })
  world.on('POST /mfa/disable', ({ json }) => {
    if (!isCorrectPassword(json()['password'])) throw refuse(422, 'That password is not correct.')
    changeCurrentUserFields({ mfa_enabled: false, mfa_verified_at: null })
    return new Response('Two-factor authentication is off.')
  })

  // Null means that the user never chose, so the defaults apply. An empty list is a choice: it is
  // truthy, so it gives no topics, with `explicit` true and "profile" as the source.
  const getNewsTopicSelection = () => {
    const { news_topics: chosen } = getCurrentUser()
    return {
      selected: chosen ?? ['construction', 'local', 'weather'],
      explicit: chosen !== null,
      source: chosen ? 'profile' : 'defaults',
    }
  }
  world.on('GET /api/profile/news-preferences', () => ({
    ...getNewsTopicSelection(),
    categories: NEWS_TOPICS,
    morning_briefing_enabled: Boolean(getCurrentUser()['workflow_morning_briefing']),
  }))
  world.on('POST /api/profile/news-preferences', ({ json }) => {
    const { categories = [] } = json<{ categories: string[] }>()
    // Eight topics pass and nine are refused, before anything is stored. A request without
    // categories saves an empty list, which doesn't bring back the defaults.
    if (categories.length > 8) throw refuse(422, 'Choose up to eight topics.')
    changeCurrentUserFields({ news_topics: categories })
    return { success: true, ...getNewsTopicSelection() }
  })
  return { startEmailAssistant }
}

/**
 * The named fields are those that the code reads directly. The index signature lets the other
 * profile fields through as unknown values. The duration is text and is converted to a number
 * before use.
 */
interface Sent extends Record<string, unknown> {
  name: string
  email: string
  current_password: string
  new_password: string
  email_assistant_reason: string
  email_assistant_custom_reason: string
  email_assistant_duration: string
}

/**
 * An empty or missing password fails too.
 */
const isCorrectPassword = (password: unknown) => Boolean(password) && password !== 'wrong'

/**
 * Gathers the errors of all fields before it throws, so a form can mark them together. Fields that
 * weren't sent are skipped, which allows partial saves, but a name sent as null or as spaces is
 * refused.
 */
function validateProfile({
  name,
  email,
  current_password: current,
  new_password: next,
}: Partial<Sent>) {
  const errors: Record<string, string[]> = {}
  if (name !== undefined && !name?.trim()) errors['name'] = ['Enter your full name.']
  // Requires text before the @, then a dot with text on both sides, and no spaces. Null becomes an
  // empty string and fails.
  if (email !== undefined && !/^\S+@\S+\.\S+$/.test(email ?? ''))
    errors['email'] = ['Enter a full email address.']
  // The current password matters only when a new one is sent.
  if (next && !isCorrectPassword(current))
    errors['current_password'] = ['That password is not correct.']
  // Errors keep the order of the checks, so with a blank name and a bad email the message is about
  // the name, while `errors` holds both.
  const [first] = Object.values(errors).flat()
  if (first) throw refuse(422, { message: first, errors })
}

/** Fields that users can edit themselves. Administrators manage the rest of their record. */
const EDITABLE_FIELDS = [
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

/**
 * Returned with the profile but ignored when a client sends them in a save.
 */
const READ_ONLY = [
  'email_assistant_until',
  'email_assistant_status',
  'mfa_enabled',
  'mfa_verified_at',
  'account_requires_mfa',
]

/**
 * Skips names that the record lacks but keeps empty values. So { title: '' } clears the title,
 * while {} leaves it alone.
 */
const pickFieldEntries = (record: Record<string, unknown>, names: string[]) =>
  names.flatMap((name): [string, unknown][] => (name in record ? [[name, record[name]]] : []))

/**
 * Builds the response from lists of names, so a new field of the login stays out of it until it is
 * added to a list. Switches go out as booleans, the reverse of the conversion on saving.
 */
const toProfileResponse = (login: Login) =>
  Object.fromEntries([
    ...pickFieldEntries(login, [...EDITABLE_FIELDS, ...READ_ONLY]),
    ...pickFieldEntries(login, SWITCHES).map(([name, isOn]) => [name, Boolean(isOn)]),
  ])

const createNewsTopic = (key: string, label: string, description: string) => ({
  key,
  label,
  description,
})

/**
 * Keys are what the login record stores, so renaming one would orphan saved selections. The
 * default selection also names three of them. The assistant finds topics by their labels, so a new
 * label changes which words it recognizes.
 */
export const NEWS_TOPICS = [
  createNewsTopic('construction', 'Construction', 'Building, materials, and trades'),
  createNewsTopic('local', 'Local news', 'Your town and county'),
  createNewsTopic('weather', 'Weather', 'Storms, rain, and heat this week'),
  createNewsTopic('business', 'Business', 'Small businesses and the economy'),
  createNewsTopic('ai', 'AI', 'What’s new, in plain language'),
  createNewsTopic('technology', 'Technology', 'Devices, apps, and security'),
  createNewsTopic('finance', 'Finance', 'Markets, rates, and taxes'),
  createNewsTopic('energy', 'Energy', 'Solar, heating, and prices'),
  createNewsTopic('housing', 'Housing', 'Sales, rents, and permits'),
  createNewsTopic('health', 'Health', 'Research and safety at work'),
  createNewsTopic('sports', 'Sports', 'Results and upcoming games'),
  createNewsTopic('science', 'Science', 'Discoveries worth a minute'),
]
