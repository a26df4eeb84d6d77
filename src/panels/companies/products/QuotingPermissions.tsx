import { useActionRunner, useFlashMessage } from '../../../kit/data/index.ts'
import { Badge, SelectMenu, ActionError, Section } from '../../../kit/ui/index.ts'
import type { Company } from '../company.ts'
import { changeCompanyFields } from '../editor/saveProfile.ts'
import type { TabProps } from '../editor/tabs.ts'
import { QUOTING_PERMISSIONS } from './products.ts'

interface QuotingPermissionsProps extends Pick<TabProps, 'changeOptimistically'> {
  company: Company
}

/**
 * Explains what the assistant can tell customers about prices, and sets the default for new
 * products.
 */
export function QuotingPermissions({ company, changeOptimistically }: QuotingPermissionsProps) {
  const action = useActionRunner()
  const [savedMessage, flash] = useFlashMessage(2000)
  const selectedPermission = company.default_quoting_permission || 'reference_only'

  async function saveQuotingPermission(permission: string) {
    const changes = { default_quoting_permission: permission }
    const isDone = await action.run(permission, () =>
      changeOptimistically({
        update: (detail) => ({ ...detail, company: { ...detail.company, ...changes } }),
        save: () => changeCompanyFields(company.id, changes),
      }),
    )
    if (isDone) flash('✓ Saved')
  }
  return (
    <Section
      title="Quoting Permissions"
      hint={`New products: ${QUOTING_PERMISSIONS.find(({ value }) => value === selectedPermission)?.label ?? selectedPermission}`}
      className="qv-section-quiet"
    >
      <dl className="qv-company-legend">
        {QUOTING_PERMISSIONS.toReversed().map(({ value, label, meaning }) => (
          <div key={value}>
            <dt>
              <Badge>{label}</Badge>
            </dt>
            <dd>{meaning}</dd>
          </div>
        ))}
      </dl>
      <div className="qv-company-bar">
        <SelectMenu
          label="Default for new products"
          options={QUOTING_PERMISSIONS}
          assistantFieldName="default_quoting_permission"
          value={selectedPermission}
          busy={action.busy}
          onChange={(permission) => void saveQuotingPermission(permission)}
        />
        <span role="status">{savedMessage}</span>
      </div>
      <ActionError>{action.error}</ActionError>
    </Section>
  )
}
