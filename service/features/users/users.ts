import { timeZones } from '../../../src/lib/time.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import companies from '../companies/companies.ts'
import toolMenu from '../tool-menu/toolMenu.ts'
import { LOGINS, type Login } from './sample.ts'

const PROJECTS = [
  { key: 'HARBOR', name: 'Harbor Street' },
  { key: 'CHAPEL', name: 'Dunmore Chapel' },
]

const BLANK: Partial<Login> = {
  account_status: 'active',
  role: 'client',
  is_account_owner: false,
  company_id: null,
  memory_manager_access: 1,
  finance_viewer_access: 0,
  finance_connection_admin_access: 0,
  jira_projects: [],
  nda: null,
  current_provider: '',
  google: false,
  outlook_email: '',
  tools: {},
}

/** Who can sign in to the account, and what they may see and do. */
export default function users(world: World): Table<Login> {
  const logins = world.table<Login>({
    item: 'user',
    sample: LOGINS,
    blank: () => ({
      ...BLANK,
      created_at: new Date().toISOString().slice(0, 19).replace('T', ' '),
    }),
  })
  const viewer = () => logins.all().find(({ name }) => name === world.use(session).user.name)
  const own = world
    .use(companies)
    .companies.all()
    .find(({ is_internal }) => is_internal)
  for (const { id, role } of logins.all())
    if (role !== 'client') logins.change(id, { company_id: own?.id ?? null })
  const mayManage = () => {
    if (!['admin', 'super_admin'].includes(world.use(session).role))
      throw refuse(403, 'Only administrators manage users.')
  }
  const companyOf = ({ company_id }: Login) =>
    world
      .use(companies)
      .companies.all()
      .find(({ id }) => id === Number(company_id))

  world.on('GET /admin/users', () => {
    mayManage()
    const all = logins.all()
    const count = (test: (login: Login) => unknown) => all.filter(test).length
    const seesFinances = (login: Login) => login.is_account_owner || login.finance_viewer_access
    const managesFinances = (login: Login) =>
      login.is_account_owner || login.finance_connection_admin_access
    return {
      users: all.map((login) => ({
        id: login.id,
        name: login.name,
        preferred_name: login.preferred_name,
        email: login.email,
        role: login.role,
        account_status: login.account_status,
        is_account_owner: login.is_account_owner,
        company_name: companyOf(login)?.company_name ?? null,
        company_is_internal: Boolean(companyOf(login)?.is_internal),
        created_at: login.created_at,
        memory_manager_access: login.memory_manager_access,
        finance_can_view: Boolean(seesFinances(login)),
        finance_can_manage_connections: Boolean(managesFinances(login)),
      })),
      stats: {
        total: all.length,
        staff_admin: count(({ role }) => role !== 'client'),
        clients: count(({ role }) => role === 'client'),
        pending_approval: count(({ account_status }) => account_status === 'on_hold'),
        finance_viewers: count(seesFinances),
        finance_connection_admins: count(managesFinances),
      },
    }
  })
  world.on('POST /admin/users/approve', ({ json }) => {
    mayManage()
    logins.change(json()['user_id'], { account_status: 'active' })
  })
  world.on('POST /admin/users/update-role', ({ json }) => {
    mayManage()
    const { user_id, role = '' } = json<{ user_id: number; role: string }>()
    if (logins.get(user_id).is_account_owner && role !== 'admin')
      throw refuse(422, 'The account owner stays an administrator.')
    logins.change(user_id, { role })
  })
  world.on('POST /admin/users/delete', ({ json }) => {
    mayManage()
    const login = logins.get(json()['user_id'])
    if (login.is_account_owner) throw refuse(422, 'The account owner can’t be deleted.')
    logins.remove(login.id)
  })

  const menuOf = (login: Login) => {
    const menu = world.use(toolMenu).tools.answer()
    return {
      ...menu,
      effective: { ...menu.effective, ...login.tools },
      can_manage: Boolean(viewer()?.is_account_owner),
    }
  }
  const lists = () => ({
    companies: world
      .use(companies)
      .companies.all()
      .map(({ id, company_name, is_internal }) => ({ id, company_name, is_internal })),
    jira_projects: PROJECTS,
    timezones: timeZones(),
  })
  const permissionsFor = (login: Login | null) => ({
    viewer_can_assign_finance: Boolean(viewer()?.is_account_owner),
    viewer_is_account_owner: Boolean(viewer()?.is_account_owner),
    editing_owner: login?.is_account_owner ?? false,
    editing_finance_can_view: Boolean(login?.is_account_owner),
    editing_finance_can_manage_connections: Boolean(login?.is_account_owner),
  })
  const checkLogin = ({ name, email, password }: Partial<Login>, isNew: boolean, id?: number) => {
    const errors: Record<string, string[]> = {}
    if (!String(name ?? '').trim()) errors['name'] = ['Enter a name.']
    if (!/^\S+@\S+\.\S+$/.test(String(email ?? ''))) errors['email'] = ['Enter an email address.']
    else if (logins.all().some((login) => login.email === email && login.id !== id))
      errors['email'] = ['Somebody else signs in with this address.']
    const isShort = typeof password !== 'string' || password.length < 6
    if ((isNew || password) && isShort) errors['password'] = ['Use at least 6 characters.']
    if (Object.keys(errors).length > 0)
      throw refuse(422, { success: false, error: 'Check the marked fields.', errors })
  }
  /** Secrets are never told again. */
  const stored = ({ password: _password, imap_password: _secret, ...fields }: Partial<Login>) =>
    fields

  world.on('GET /admin/users/create', () => {
    mayManage()
    return { ...lists(), tool_menu: null, user: {}, permissions: permissionsFor(null) }
  })
  world.on('POST /admin/users/create', ({ json }) => {
    mayManage()
    const input = json<Login>()
    checkLogin(input, true)
    return { success: true, id: logins.add(stored(input)).id }
  })
  world.on('GET /admin/users/:id/edit', ({ params }) => {
    mayManage()
    const {
      nda,
      jira_projects,
      google,
      outlook_email,
      current_provider,
      tools: _,
      ...login
    } = logins.get(params.id)
    return {
      ...lists(),
      tool_menu: menuOf(logins.get(params.id)),
      user: login,
      permissions: permissionsFor(logins.get(params.id)),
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
    mayManage()
    const { id } = logins.get(params.id)
    const input = json<Login>()
    checkLogin(input, false, id)
    logins.change(id, stored(input))
    return { success: true, id }
  })
  world.on('PUT /api/tool-menu/users/:id', ({ params, json }) => {
    if (!viewer()?.is_account_owner) throw refuse(403, 'Only the account owner decides this.')
    const { preferences = {} } = json<{ preferences: Login['tools'] }>()
    return { success: true, menu: menuOf(logins.change(params.id, { tools: preferences })) }
  })
  world.on('GET /admin/user/:id/disconnect-google', ({ params }) => {
    logins.change(params.id, { google: false })
  })
  world.on('GET /admin/user/:id/disconnect-microsoft', ({ params }) => {
    logins.change(params.id, { outlook_email: '' })
  })
  return logins
}
