import type { Form } from '../../../kit/data/index.ts'
import { CheckboxField, SelectField } from '../../../kit/ui/index.ts'
import { PAGE_STATUSES, type Placement, type SiteMenu } from './pages.ts'

interface PlacementFieldsProps {
  form: Pick<Form<Placement>, 'field' | 'values'>
  menus: readonly SiteMenu[]
  /** Name by which the assistant identifies the status field, for example "createForm.status". */
  statusFieldName: string
}

/** Fields for the status of a new page and for the menu that links to it. */
export function PageStatusAndMenuFields({ form, menus, statusFieldName }: PlacementFieldsProps) {
  return (
    <>
      <SelectField
        label="Status"
        options={PAGE_STATUSES}
        {...form.field('status')}
        assistantFieldName={statusFieldName}
      />
      <CheckboxField
        label="Add to a WordPress menu after the page is verified"
        {...form.field('add_to_menu')}
        assistantFieldName="checked"
      />
      {form.values.add_to_menu && (
        <SelectField
          label="Menu"
          options={[
            { value: null, label: 'Choose a menu' },
            ...menus.map(({ id, name, slug }) => ({
              value: id,
              label: name || slug || `Menu #${id}`,
            })),
          ]}
          {...form.field('menu_id')}
          assistantFieldName="menuId"
        />
      )}
    </>
  )
}
