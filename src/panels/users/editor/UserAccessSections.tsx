import {
  CheckboxGroupField,
  CheckboxField,
  FieldGrid,
  HintText,
  Notice,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { formatDate } from '../../../lib/time.ts'
import { ToolMenuGroupsEditor } from '../../tool-menu/index.ts'
import { getFinancePermissionChanges, getFormChangesForRole } from '../userForm.ts'
import { PrivateSection } from './PrivateSection.tsx'
import type { SectionProps } from './section.ts'

const ROLES = [
  { value: 'client', label: 'Client' },
  { value: 'staff', label: 'Staff' },
  { value: 'admin', label: 'Admin' },
]
const STATUSES = [
  { value: 'active', label: 'Active' },
  { value: 'vip', label: 'VIP' },
  { value: 'on_hold', label: 'On Hold' },
  { value: 'at_risk', label: 'At Risk' },
  { value: 'archived', label: 'Archived' },
]

/** Fields for the user's role and permissions. */
export function UserAccessSections({ form, data, userId }: SectionProps) {
  const { permissions, companies, jira_projects, nda, tool_menu: menu } = data
  const { role, tools } = form.values
  const isNew = userId === null
  const isOwner = permissions.editing_owner
  return (
    <>
      <PrivateSection title="Admin Controls" badge="ADMIN ONLY">
        <FieldGrid columns={3}>
          <SelectField
            label="Role"
            required
            options={ROLES}
            {...form.field('role')}
            onChange={(next) => form.change(getFormChangesForRole(form.values, next))}
          />
          <SelectField
            label="Account Status"
            options={STATUSES}
            {...form.field('account_status')}
          />
          <TextField label="Client Since" type="date" {...form.field('client_since')} />
        </FieldGrid>
        {!isNew && !isOwner && role === 'admin' && permissions.viewer_is_account_owner && (
          <CheckboxField
            label="Memory Manager access"
            help="Uncheck to prevent this admin from viewing, editing, or deleting system memories. Account owner always has access."
            {...form.field('memory_manager_access')}
          />
        )}
        {(permissions.viewer_can_assign_finance || isOwner) && (
          <FinancePermissionsSection form={form} isOwner={isOwner} />
        )}
        {!isNew && (
          <div>
            <b>NDA Status</b>
            {nda ? (
              <p>
                ✓ Signed v{nda.version || 'unknown'} on{' '}
                {formatDate(nda.signed_at, { ifNoZone: 'local' }) || '—'}
              </p>
            ) : (
              <Notice tone="warning">No active NDA on file</Notice>
            )}
          </div>
        )}
        <SelectField
          label="Company"
          options={[
            { value: '', label: 'No Company' },
            ...companies.map(({ id, company_name, is_internal }) => ({
              value: String(id),
              label: `${company_name}${is_internal ? ' (Internal)' : ''}`,
            })),
          ]}
          {...form.field('company_id')}
        />
        {!isNew &&
          role === 'client' &&
          (jira_projects.length === 0 ? (
            <HintText>No Jira projects available (or Jira API unreachable).</HintText>
          ) : (
            <CheckboxGroupField
              label="Jira Project Access"
              options={jira_projects.map(({ key, name }) => ({
                value: key,
                label: `${name} (${key})`,
              }))}
              {...form.field('jira_projects')}
            />
          ))}
      </PrivateSection>
      {!isNew && menu?.can_manage && menu.groups.length > 0 && (
        <PrivateSection title="Tool Menu" badge="ACCOUNT OWNER">
          <HintText>
            Choose which optional work tools this user may show in their right menu. They can hide a
            subset during setup or in Customize Tools, but cannot restore tools you exclude here.
            Core tools stay visible. These choices never grant access beyond the user’s existing
            role, assignments and tool permissions.
          </HintText>
          {!menu.storage_ready && (
            <Notice tone="warning">Install the Tool Menu SQL before saving these choices.</Notice>
          )}
          <ToolMenuGroupsEditor
            menu={menu}
            values={tools}
            disabled={!menu.storage_ready}
            onChange={(next) => form.change({ tools: next })}
          />
        </PrivateSection>
      )}
    </>
  )
}

function FinancePermissionsSection({
  form,
  isOwner,
}: Pick<SectionProps, 'form'> & { isOwner: boolean }) {
  const { role } = form.values
  return (
    <div className="qv-user-finance" role="group" aria-label="Financial access">
      <b>Financial access</b>
      <HintText>
        These permissions control finance chat tools, financial panels, and provider connection
        management. General Admin status alone does not grant access.
      </HintText>
      {isOwner ? (
        <p>
          Account Owner: Finance Viewer and Finance Connection Admin are always enabled and cannot
          be removed.
        </p>
      ) : role === 'client' ? (
        <p>
          Financial access is available only to Staff and Admin users. Client users cannot be
          assigned finance permissions.
        </p>
      ) : (
        <>
          <CheckboxField
            label="Finance Viewer"
            help="Can view customers, invoices, payments, receivables, and finance summaries through Quorvin chat and panels."
            {...form.field('finance_viewer_access')}
            onChange={(isOn) => form.change(getFinancePermissionChanges('viewer', isOn))}
          />
          {role === 'admin' ? (
            <CheckboxField
              label="Finance Connection Admin"
              help="Can manage Stripe, QuickBooks, PayPal, and Square connections and, when finance writes are enabled, prepare exact drafts and approve the narrow provider write actions Quorvin supports. This permission always includes Finance Viewer."
              {...form.field('finance_connection_admin_access')}
              onChange={(isOn) => form.change(getFinancePermissionChanges('connections', isOn))}
            />
          ) : (
            <HintText>Finance Connection Admin is available only to Admin users.</HintText>
          )}
        </>
      )}
    </div>
  )
}
