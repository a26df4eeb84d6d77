import {
  dictionary,
  flag,
  list,
  optional,
  number,
  object,
  text,
  toTextOrEmpty,
  type Fields,
  type Read,
} from '../../lib/read.ts'
import { formatLocalIsoDate } from '../../lib/time.ts'
import { readToolMenu, type ToolChoices } from '../../lib/toolMenu.ts'

export const readUserEditorData = object({
  companies: list(object({ id: number, company_name: text, is_internal: flag })),
  jira_projects: list(object({ key: text, name: text })),
  timezones: list(text),
  tool_menu: optional(readToolMenu),
  user: dictionary((value) => value),
  permissions: object({
    viewer_can_assign_finance: flag,
    viewer_is_account_owner: flag,
    editing_owner: flag,
    editing_finance_can_view: flag,
    editing_finance_can_manage_connections: flag,
  }),
  jira_project_keys: list(text),
  nda: optional(object({ version: text, signed_at: text })),
  email_providers: object({
    current_provider: text,
    has_google_token: flag,
    has_outlook_token: flag,
    outlook_email: text,
    has_imap_config: flag,
  }),
})

export type UserEditorData = Read<typeof readUserEditorData>

/** Information that determines which fields of a user are sent when the form is saved. */
interface SaveContext {
  isNew: boolean
  role: string
  permissions: UserEditorData['permissions']
}

interface FieldRule<Value> {
  /** Initial value for a new user. */
  initialValue: Value
  /** Converts the stored value of an existing user to the value of the form field. */
  read: (stored: unknown) => Value
  serialize: (value: Value, context: SaveContext) => unknown
  /** Returns whether the field is sent when the form is saved. By default, it is always sent. */
  shouldSend?: (context: SaveContext, value: Value) => boolean
}

const createTextFieldRule = (initialValue = ''): FieldRule<string> => ({
  initialValue,
  read: (stored) => toTextOrEmpty(stored) || initialValue,
  serialize: (value) => value,
})
/** Text field that is sent as null if it is empty. */
const createOptionalTextFieldRule = (initialValue = ''): FieldRule<string> => ({
  ...createTextFieldRule(initialValue),
  serialize: (value) => value || null,
})
const createOptionalDateFieldRule = (): FieldRule<string> => ({
  ...createOptionalTextFieldRule(),
  read: (stored) => toTextOrEmpty(stored).slice(0, 10),
})
const createOptionalNumberFieldRule = (initialValue = ''): FieldRule<string> => ({
  ...createOptionalTextFieldRule(initialValue),
  serialize: (value) => (value === '' ? null : Number(value)),
})
/** Password field. It is always empty at first, and only sent if the user has typed something. */
const createSecretFieldRule = (): FieldRule<string> => ({
  initialValue: '',
  read: () => '',
  serialize: (value) => value,
  shouldSend: (_context, value) => value !== '',
})
const toOneOrZero = (isOn: boolean) => (isOn ? 1 : 0)
const createToggleFieldRule = (
  initialValue: boolean,
  shouldSend?: FieldRule<boolean>['shouldSend'],
): FieldRule<boolean> => ({
  initialValue,
  read: (stored) => (stored === undefined || stored === null ? initialValue : flag(stored)),
  serialize: toOneOrZero,
  ...(shouldSend && { shouldSend }),
})

const isExistingTeamMember = ({ isNew, role }: SaveContext) =>
  !isNew && (role === 'admin' || role === 'staff')

/** Account owners always have both finance permissions, whatever the form contains. */
const financePermissionRule: FieldRule<boolean> = {
  ...createToggleFieldRule(false, ({ permissions }) => permissions.viewer_can_assign_finance),
  serialize: (isOn, { permissions }) => toOneOrZero(permissions.editing_owner || isOn),
}

const FIELDS = {
  name: createTextFieldRule(),
  preferred_name: createTextFieldRule(),
  email: createTextFieldRule(),
  password: createSecretFieldRule(),
  role: createTextFieldRule('client'),
  account_status: createTextFieldRule('active'),
  client_since: createOptionalDateFieldRule(),
  company_id: createOptionalTextFieldRule(),
  memory_manager_access: createToggleFieldRule(
    true,
    ({ isNew, role, permissions }) =>
      !isNew &&
      role === 'admin' &&
      !permissions.editing_owner &&
      permissions.viewer_is_account_owner,
  ),
  finance_viewer_access: financePermissionRule,
  finance_connection_admin_access: financePermissionRule,
  pronouns: createOptionalTextFieldRule(),
  gender: createOptionalTextFieldRule(),
  birthday: createOptionalDateFieldRule(),
  nationality: createOptionalTextFieldRule(),
  cell_phone: createOptionalTextFieldRule(),
  home_phone: createOptionalTextFieldRule(),
  work_phone: createOptionalTextFieldRule(),
  address: createOptionalTextFieldRule(),
  state: createOptionalTextFieldRule(),
  zip: createOptionalTextFieldRule(),
  timezone: createOptionalTextFieldRule(),
  title: createOptionalTextFieldRule(),
  company: createOptionalTextFieldRule(),
  industry: createOptionalTextFieldRule(),
  years_experience: createOptionalNumberFieldRule(),
  education: createOptionalTextFieldRule(),
  technical_proficiency: createOptionalTextFieldRule('non_technical'),
  hobbies: createOptionalTextFieldRule(),
  bio: createOptionalTextFieldRule(),
  personal_preferences: createOptionalTextFieldRule(),
  note: createOptionalTextFieldRule(),
  workflow_morning_briefing: createToggleFieldRule(true, isExistingTeamMember),
  workflow_afternoon_briefing: createToggleFieldRule(true, isExistingTeamMember),
  workflow_estimate_request: createToggleFieldRule(true, isExistingTeamMember),
  workflow_meeting_request: createToggleFieldRule(true, isExistingTeamMember),
  workflow_tech_support: createToggleFieldRule(true, isExistingTeamMember),
  workflow_catch_all: createToggleFieldRule(true, isExistingTeamMember),
  workflow_daily_tasks_alert: createToggleFieldRule(true, isExistingTeamMember),
  workflow_voicemail_alerts: createToggleFieldRule(false, isExistingTeamMember),
  response_length: createOptionalTextFieldRule('concise'),
  languages: createOptionalTextFieldRule('English'),
  reminder_emails_enabled: createToggleFieldRule(true),
  proactive_chat_reminders: createToggleFieldRule(true),
  imap_host: createOptionalTextFieldRule(),
  imap_port: createOptionalNumberFieldRule('993'),
  imap_email: createOptionalTextFieldRule(),
  imap_password: createSecretFieldRule(),
}

type FieldName = keyof typeof FIELDS
type UserFields = { [Name in FieldName]: (typeof FIELDS)[Name]['initialValue'] }

export interface UserForm extends UserFields {
  jira_projects: readonly string[]
  /**
   * For each optional work tool, whether the account owner allows the user to show it in their
   * menu.
   */
  tools: ToolChoices
}

const FIELD_RULES = Object.entries(FIELDS) as [FieldName, FieldRule<unknown>][]

/** Returns the initial values of the form for a new user. */
export const getNewUserForm = (data: UserEditorData): UserForm => ({
  ...createUserForm(data, (_name, rule) => rule.initialValue),
  client_since: formatLocalIsoDate(new Date()),
})

/** Returns the initial values of the form for a saved user. */
export function getSavedUserForm(data: UserEditorData): UserForm {
  const { user, permissions } = data
  const form = createUserForm(data, (name, rule) => rule.read(user[name]))
  if (!permissions.editing_owner) return form
  return {
    ...form,
    finance_viewer_access: permissions.editing_finance_can_view,
    finance_connection_admin_access: permissions.editing_finance_can_manage_connections,
  }
}

function createUserForm(
  { jira_project_keys, tool_menu }: UserEditorData,
  getValue: (name: FieldName, rule: FieldRule<unknown>) => unknown,
): UserForm {
  const fields = Object.fromEntries(
    FIELD_RULES.map(([name, rule]) => [name, getValue(name, rule)]),
  ) as unknown as UserFields
  return { ...fields, jira_projects: jira_project_keys, tools: tool_menu?.effective ?? {} }
}

/** Returns the request body that creates a user. */
export const getNewUserRequestBody = (
  form: UserForm,
  permissions: UserEditorData['permissions'],
): Fields => serializeFields(form, { isNew: true, role: form.role, permissions })

/** Returns the request body that saves an existing user. */
export const getUserUpdateRequestBody = (
  form: UserForm,
  permissions: UserEditorData['permissions'],
): Fields => ({
  ...serializeFields(form, { isNew: false, role: form.role, permissions }),
  ...(form.role === 'client' && { jira_projects: form.jira_projects }),
})

/** Some fields are only sent for certain roles. */
const serializeFields = (form: UserForm, context: SaveContext): Fields =>
  Object.fromEntries(
    FIELD_RULES.filter(
      ([name, { shouldSend }]) => !shouldSend || shouldSend(context, form[name]),
    ).map(([name, { serialize }]) => [name, serialize(form[name], context)]),
  )

/**
 * Returns the finance permissions in the form, without those that users with this role can't have.
 */
const getFinancePermissionsForRole = (form: UserForm, role: string) => ({
  finance_viewer_access: form.finance_viewer_access && role !== 'client',
  finance_connection_admin_access: form.finance_connection_admin_access && role === 'admin',
})

/** Returns the form changes for selecting another role. */
export const getFormChangesForRole = (form: UserForm, role: string): Partial<UserForm> => ({
  role,
  ...getFinancePermissionsForRole(form, role),
})

/**
 * If the role was changed here, removes finance permissions that users with the new role can't
 * have. Someone else may have granted them in the meantime.
 */
export const removePermissionsInvalidForRole = (
  form: UserForm,
  changed: Partial<UserForm>,
): UserForm =>
  changed.role === undefined ? form : { ...form, ...getFinancePermissionsForRole(form, form.role) }

/**
 * Changes one finance permission, and the other one if necessary: managing connections requires the
 * permission to view financial data.
 */
export const getFinancePermissionChanges = (
  permission: 'viewer' | 'connections',
  isOn: boolean,
): Partial<UserForm> =>
  permission === 'viewer'
    ? { finance_viewer_access: isOn, ...(!isOn && { finance_connection_admin_access: false }) }
    : { finance_connection_admin_access: isOn, ...(isOn && { finance_viewer_access: true }) }
