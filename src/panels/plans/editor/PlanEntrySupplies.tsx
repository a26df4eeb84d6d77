import type { KeyboardEvent } from 'react'
import {
  useActionRunner,
  useQuickAddForm,
  useBackgroundSaveTracker,
} from '../../../kit/data/index.ts'
import {
  AddFormSubmitButton,
  ErrorNotices,
  HintText,
  ActionError,
  Section,
  SelectField,
  TextField,
  type SelectOption,
} from '../../../kit/ui/index.ts'
import { parseNumber } from '../../../lib/numbers.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { componentLabel } from '../componentLabels.ts'
import type { PlanComponent, Supply } from '../componentRecords.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import type { SupplyInput } from '../changes/requestBuilders.ts'
import { getEntryRequestBuilders } from '../changes/getEntryRequestBuilders.ts'
import { groupSuppliesByComponent } from './supplyGroups.ts'
import { SupplyRow } from './SupplyRow.tsx'

interface SuppliesProps {
  openedPlan: OpenedPlan
  item: PlanItem
  components: readonly PlanComponent[]
}

const BLANK = { component_id: '', name: '', quantity: '', unit: '' }

/** The supplies of an entry. Each change is saved immediately. */
export function PlanEntrySupplies({ openedPlan, item, components }: SuppliesProps) {
  const { plan, sendChange } = openedPlan
  const requestBuilders = getEntryRequestBuilders(plan, item)
  const componentNoun = componentLabel(plan, item).toLowerCase()
  const action = useActionRunner()
  const backgroundSaves = useBackgroundSaveTracker()
  const addSupply = (values: typeof BLANK) => {
    const quantity = parseQuantity(values.quantity)
    const supply = { ...values, quantity, name: values.name.trim(), unit: values.unit.trim() }
    return sendChange({
      retryKey: ['add supply', item.id, supply],
      isAddition: true,
      buildRequest: requestBuilders.addSupply(item, supply),
      errorMessage: 'Failed to add supply',
    })
  }
  const form = useQuickAddForm(BLANK, 'name', addSupply, {
    // After a supply was added, keep its component selected, because the next supply often belongs
    // to the same one.
    next: ({ component_id }) => ({ ...BLANK, component_id }),
    checks: { quantity: (text) => isInvalidQuantity(text) && INVALID_QUANTITY },
  })
  const runSupplyChange = (
    actionName: string,
    supply: Supply,
    save: () => Promise<unknown>,
    changeDescription?: string,
  ) => action.run(actionName, supply.name, () => backgroundSaves.trackSave(save, changeDescription))
  /**
   * Saves a changed field of a supply. If that fails after the user has left, the error contains
   * `changeDescription`.
   */
  const changeSupply = (
    supply: Supply,
    field: keyof SupplyInput,
    text: string,
    changeDescription?: string,
  ) => {
    const sendSupplyChange = () => {
      const changes = { [field]: field === 'quantity' ? parseQuantity(text) : text.trim() }
      return sendChange({
        retryKey: ['change supply', supply.id, changes],
        buildRequest: requestBuilders.changeSupply(item, supply, changes),
        errorMessage: 'Failed to update supply',
      })
    }
    return runSupplyChange(
      getSupplyFieldKey(supply, field),
      supply,
      sendSupplyChange,
      changeDescription,
    )
  }
  const removeSupply = (supply: Supply) => {
    const sendSupplyRemoval = () =>
      sendChange({
        retryKey: ['delete supply', supply.id],
        buildRequest: requestBuilders.removeSupply(item, supply),
        errorMessage: 'Failed to delete supply',
      })
    return runSupplyChange(`supply ${supply.id}`, supply, sendSupplyRemoval)
  }

  const componentOptions = [
    { value: '', label: 'Shared' },
    ...components.map(({ id, title }) => ({
      value: id,
      label: title || `(untitled ${componentNoun})`,
    })),
  ]
  const groups = groupSuppliesByComponent(item.supplies, components, componentNoun)
  return (
    <Section
      title="Supplies"
      icon="clipboard"
      count={item.supplies.length}
      hint={`Grouped by ${componentNoun}`}
    >
      <ErrorNotices actionRunner={action} />
      <AddSupplyFields form={form} componentOptions={componentOptions} />
      <ActionError>{form.error}</ActionError>
      {groups.length === 0 && (
        <HintText>
          No supplies yet. Add one above, or attach a URL and Quorvin will pull related supplies
          automatically.
        </HintText>
      )}
      {groups.map(({ id, title, supplies }) => (
        <section key={id} className="qv-plan-supply-group" data-qv-group="">
          <h3 data-shared={id === '' || undefined}>
            {title} · {supplies.length}
          </h3>
          <ul
            aria-label={`${title}, ${formatCountWithNoun(supplies.length, 'supply', 'supplies')}`}
          >
            {supplies.map((supply) => (
              <SupplyRow
                key={supply.id}
                supply={supply}
                componentOptions={componentOptions}
                isMoving={action.isBusy(getSupplyFieldKey(supply, 'component_id'))}
                isDeleting={action.isBusy(`supply ${supply.id}`)}
                onChange={(field, text, changeDescription) =>
                  changeSupply(supply, field, text, changeDescription)
                }
                onRemove={() => void removeSupply(supply)}
              />
            ))}
          </ul>
        </section>
      ))}
    </Section>
  )
}

/** Identifies the action that saves this field of a supply. */
const getSupplyFieldKey = ({ id }: Supply, field: keyof SupplyInput) => `${field} of supply ${id}`

interface AddSupplyFieldsProps {
  form: ReturnType<typeof useQuickAddForm<typeof BLANK>>
  componentOptions: readonly SelectOption<string>[]
}

function AddSupplyFields({ form, componentOptions }: AddSupplyFieldsProps) {
  const addSupplyOnEnter = (event: KeyboardEvent) => {
    // Enter would submit the form of the whole entry, which contains these fields. Add the supply
    // instead.
    if (event.key !== 'Enter') return
    event.preventDefault()
    if (form.canAdd) void form.submit()
  }
  return (
    <div className="qv-plan-supply-row" role="group" aria-label="Add supplies">
      <SelectField
        label="Component"
        options={componentOptions}
        {...form.field('component_id')}
        assistantFieldName="supplyAddRecipeId"
      />
      <TextField
        label="Supply name"
        {...form.field('name')}
        assistantFieldName="supplyAddName"
        onKeyDown={addSupplyOnEnter}
      />
      <TextField
        label="Quantity"
        inputMode="decimal"
        {...form.field('quantity')}
        // Don't show the error here, because there is no space. It's displayed below the row.
        error={undefined}
        assistantFieldName="supplyAddQty"
        onKeyDown={addSupplyOnEnter}
      />
      <TextField
        label="Unit"
        {...form.field('unit')}
        assistantFieldName="supplyAddUnit"
        onKeyDown={addSupplyOnEnter}
      />
      <AddFormSubmitButton
        form={form}
        type="button"
        tone="secondary"
        size="small"
        icon="add"
        onClick={() => void form.submit()}
      >
        Add supply
      </AddFormSubmitButton>
    </div>
  )
}

const INVALID_QUANTITY = 'Enter the quantity as a number, such as 1.5.'

const isInvalidQuantity = (text: string) => text.trim() !== '' && parseNumber(text) === null

function parseQuantity(text: string): number | null {
  if (isInvalidQuantity(text)) throw new Error(INVALID_QUANTITY)
  return parseNumber(text)
}
