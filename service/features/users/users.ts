/*
 * Lets administrators list, approve, create, edit and delete users, and change their roles, tools
 * and connected mailboxes. The records live in the `logins` table of `people`, so a change here is
 * also seen by the other features that read it. Handlers check the permission first, then the
 * rules about the owner or the form fields, and write last, so a refused request changes nothing.
 * Choices about tools go through `toolMenu`, which applies its own rules. Other features get the
 * list without super admins.
 */
import { getTimeZones } from '../../../src/lib/time.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin, isAccountOwner } from '../app/session.ts'
import companies from '../companies/companies.ts'
import toolMenu from '../tool-menu/toolMenu.ts'
import people, { getFinanceRights } from './people.ts'
import type { Login } from './sample.ts'

const PROJECTS = [
  { key: 'HARBOR', name: 'Harbor Street' },
  { key: 'CHAPEL', name: 'Dunmore Chapel' },
]

/** Endpoints for managing the account's users and their permissions. */
export default function users(world: World) {
  const currentSession = world.use(session)
  const { logins } = world.use(people)
  /**
   * Returns the account's users. Super admins aren't included, because they work for the company
   * that runs the service.
   */
  const getManageableUsers = () => logins.all().filter(({ role }) => role !== 'super_admin')
  // Undefined if no company is marked as internal.
  const ownCompany = world
    .use(companies)
    .companies.all()
    .find(({ is_internal }) => is_internal)
  // Puts everyone but clients into the account's own company. This runs when the feature is set
  // up, not with each request.
  for (const { id, role } of getManageableUsers())
    if (role !== 'client') logins.change(id, { company_id: ownCompany?.id ?? null })
  const requireAdmin = () => {
    if (!isAdmin(currentSession)) throw refuse(403, 'Only administrators can manage users.')
  }
  // `role` is the role that the user would have after the change. Call this before saving.
  const refuseOwnerDemotion = ({ is_account_owner }: Login, role: unknown) => {
    if (is_account_owner && role !== 'admin')
      throw refuse(422, 'The account owner must be an administrator.')
  }
  // Converts the stored id, so that both `3` and `'3'` find company 3. Without a match the result
  // is undefined, which the user list turns into null for the name and false for
  // `company_is_internal`.
  const getUserCompany = ({ company_id }: Login) =>
    world
      .use(companies)
      .companies.all()
      .find(({ id }) => id === Number(company_id))

  world.on('GET /admin/users', () => {
    requireAdmin()
    // A user can count in several figures: a client on hold adds to both `clients` and
    // `pending_approval`.
    const countUsers = (test: (login: Login) => unknown) => getManageableUsers().filter(test).length
    return {
      users: getManageableUsers().map((login) => ({
        id: login.id,
        name: login.name,
        preferred_name: login.preferred_name,
        email: login.email,
        role: login.role,
        account_status: login.account_status,
        is_account_owner: login.is_account_owner,
        company_name: getUserCompany(login)?.company_name ?? null,
        company_is_internal: Boolean(getUserCompany(login)?.is_internal),
        created_at: login.created_at,
        memory_manager_access: login.memory_manager_access,
        finance_can_view: getFinanceRights(login).can_view,
        finance_can_manage_connections: getFinanceRights(login).can_manage_connections,
      })),
      stats: {
        total: getManageableUsers().length,
        staff_admin: countUsers(({ role }) => role !== 'client'),
        clients: countUsers(({ role }) => role === 'client'),
        pending_approval: countUsers(({ account_status }) => account_status === 'on_hold'),
        finance_viewers: countUsers((login) => getFinanceRights(login).can_view),
        finance_connection_admins: countUsers(
          (login) => getFinanceRights(login).can_manage_connections,
        ),
      },
    }
  })
  world.on('POST /admin/users/approve', ({ json }) => {
    requireAdmin()
    logins.change(json()['user_id'], { account_status: 'active' })
  })
  world.on('POST /admin/users/update-role', ({ json }) => {
    requireAdmin()
    // Without a role in the request, the user becomes a client. For the owner, such a request is
    // refused by the next check.
    const { user_id, role = 'client' } = json<{ user_id: number; role: Login['role'] }>()
    refuseOwnerDemotion(logins.get(user_id), role)
    logins.change(user_id, { role })
  })
  world.on('POST /admin/users/delete', ({ json }) => {
    requireAdmin()
    const login = logins.get(json()['user_id'])
    if (login.is_account_owner) throw refuse(422, 'The account owner can’t be deleted.')
    // The login that the current session belongs to has to remain.
    if (login.id === currentSession.user.id) throw refuse(422, 'You can’t delete your own login.')
    logins.remove(login.id)
  })

  const { tools } = world.use(toolMenu)
  // Uses the full response for the given user, in which hidden tools are present as `false`, so
  // that the editor can offer them. `can_manage` has to come after the spread, because the
  // response sets it to true for everyone.
  const getToolMenu = (userId: number) => ({
    ...tools.createMenuResponse(userId),
    can_manage: isAccountOwner(currentSession),
  })
  const getUserFormOptions = () => ({
    companies: world
      .use(companies)
      .companies.all()
      .map(({ id, company_name, is_internal }) => ({ id, company_name, is_internal })),
    jira_projects: PROJECTS,
    timezones: getTimeZones(),
  })
  // Pass null for a user who doesn't exist yet. The three fields about the edited user are then
  // false.
  const getUserEditorPermissions = (login: Login | null) => ({
    viewer_can_assign_finance: isAccountOwner(currentSession),
    viewer_is_account_owner: isAccountOwner(currentSession),
    editing_owner: login?.is_account_owner ?? false,
    editing_finance_can_view: Boolean(login?.is_account_owner),
    editing_finance_can_manage_connections: Boolean(login?.is_account_owner),
  })
  // Checks the whole form, so name and email must be sent with each edit, even if they haven't
  // changed. `id` is the user being edited. Without it, the address is compared with those of all
  // logins.
  const validateUserFields = (
    { name, email, password }: Partial<Login>,
    isNew: boolean,
    id?: number,
  ) => {
    const errors: Record<string, string[]> = {}
    if (!String(name ?? '').trim()) errors['name'] = ['Enter a name.']
    if (!/^\S+@\S+\.\S+$/.test(String(email ?? ''))) errors['email'] = ['Enter an email address.']
    else if (logins.all().some((login) => login.email === email && login.id !== id))
      errors['email'] = ['Someone else already signs in with this address.']
    const isShort = typeof password !== 'string' || password.length < 6
    // When editing, an empty password means that it isn't being changed. A new user must have one.
    if ((isNew || password) && isShort) errors['password'] = ['Use at least 6 characters.']
    // Reports the errors of all fields together, so that the form can mark them at once.
    if (Object.keys(errors).length > 0)
      throw refuse(422, { success: false, error: 'Check the marked fields.', errors })
  }
  /** Removes passwords before a user is saved, so that no response can contain them. */
  const removePasswords = ({
    password: _password,
    imap_password: _secret,
    ...fields
  }: Partial<Login>) => fields

  world.on('GET /admin/users/create', () => {
    requireAdmin()
    return {
      ...getUserFormOptions(),
      tool_menu: null,
      user: {},
      permissions: getUserEditorPermissions(null),
    }
  })
  world.on('POST /admin/users/create', ({ json }) => {
    requireAdmin()
    const input = json<Login>()
    validateUserFields(input, true)
    return { success: true, id: logins.add(removePasswords(input)).id }
  })
  world.on('GET /admin/users/:id/edit', ({ params }) => {
    requireAdmin()
    // Takes out the fields that the response sends under other names, and both sets of tool
    // choices, of which the main menu's are returned through `tool_menu`.
    const {
      nda,
      jira_projects,
      google,
      outlook_email,
      current_provider,
      tools: _,
      workspace_tools: __,
      ...login
    } = logins.get(params.id)
    // The permissions need a complete record, so it's read again, because `login` now lacks the
    // fields taken out above.
    return {
      ...getUserFormOptions(),
      tool_menu: getToolMenu(login.id),
      user: login,
      permissions: getUserEditorPermissions(logins.get(params.id)),
      jira_project_keys: jira_projects,
      nda,
      email_providers: {
        current_provider,
        has_google_token: google,
        has_outlook_token: outlook_email !== '',
        outlook_email,
        has_imap_config: Boolean(login['imap_host']),
      },
    }
  })
  world.on('POST /admin/users/:id/edit', ({ params, json }) => {
    requireAdmin()
    const login = logins.get(params.id)
    const input = json<Login>()
    // Passes the id from the stored record. It must be the same type as the ids in the table, or
    // the user's own address would count as taken.
    validateUserFields(input, false, login.id)
    // An edit without a role keeps the current one, so the owner can save other fields.
    refuseOwnerDemotion(login, input.role ?? login.role)
    return { success: true, id: logins.change(login.id, removePasswords(input)).id }
  })
  world.on('PUT /api/tool-menu/users/:id', ({ params, json }) => {
    if (!isAccountOwner(currentSession))
      throw refuse(403, 'Only the account owner can change this.')
    const { preferences = {} } = json<{ preferences: Login['tools'] }>()
    const { id } = logins.get(params.id)
    // Throws if a tool is unknown or a locked one would change. The menu is read again afterwards,
    // because saving can also turn on the tool for companies.
    tools.saveToolChoices(preferences, id)
    return { success: true, menu: getToolMenu(id) }
  })
  world.on(
    'GET /admin/user/:id/disconnect-google',
    ({ params }) => {
      requireAdmin()
      const { current_provider: provider } = logins.get(params.id)
      // Clears the provider if it was Gmail. Someone who uses Outlook keeps `outlook` as the
      // current provider.
      logins.change(params.id, {
        google: false,
        current_provider: provider === 'gmail' ? '' : provider,
      })
    },
    { needsToken: true },
  )
  world.on(
    'GET /admin/user/:id/disconnect-microsoft',
    ({ params }) => {
      requireAdmin()
      const { current_provider: provider } = logins.get(params.id)
      // An empty address is what the edit page reads as having no Outlook token.
      logins.change(params.id, {
        outlook_email: '',
        current_provider: provider === 'outlook' ? '' : provider,
      })
    },
    { needsToken: true },
  )
  // Includes archived users and users on hold, so callers that need active users must filter the
  // list themselves.
  return { all: getManageableUsers }
}
