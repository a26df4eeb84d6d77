import { useRef, useState, type KeyboardEvent } from 'react'
import {
  useActionRunner,
  useQuickAddForm,
  useBackgroundSaveTracker,
  useUnsavedWorkTracker,
} from '../../../kit/data/index.ts'
import {
  AddFormSubmitButton,
  SelectMenu,
  ErrorNotices,
  HintText,
  IconButton,
  ActionError,
  Section,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { parseNumber } from '../../../lib/numbers.ts'
import { joinLinesWithSpaces, formatCountWithNoun } from '../../../lib/text.ts'
import type { PlanComponent, PlanItem, Supply } from '../records.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import type { SupplyInput } from '../changes/requestBuilders.ts'
import { getEntryRequestBuilders } from '../changes/getEntryRequestBuilders.ts'
import { groupSuppliesByComponent } from './supplyGroups.ts'

interface SuppliesProps {
  openedPlan: OpenedPlan
  item: PlanItem
  components: readonly PlanComponent[]
  /** Word for the components of this entry, such as "Recipe". */
  label: string
}

const BLANK = { component_id: '', name: '', quantity: '', unit: '' }

/** The supplies of an entry. Each change is saved immediately. */
export function PlanEntrySupplies({ openedPlan, item, components, label }: SuppliesProps) {
  const { plan, sendChange } = openedPlan
  const requestBuilders = getEntryRequestBuilders(plan, item)
  const name = label.toLowerCase()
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
    return action.run(`${field} of supply ${supply.id}`, supply.name, () =>
      backgroundSaves.trackSave(sendSupplyChange, changeDescription),
    )
  }
  const removeSupply = (supply: Supply) => {
    const sendSupplyRemoval = () =>
      sendChange({
        retryKey: ['delete supply', supply.id],
        buildRequest: requestBuilders.removeSupply(item, supply),
        errorMessage: 'Failed to delete supply',
      })
    return action.run(`supply ${supply.id}`, supply.name, () =>
      backgroundSaves.trackSave(sendSupplyRemoval),
    )
  }

  const choices = [
    { value: '', label: 'Shared' },
    ...components.map(({ id, title }) => ({ value: id, label: title || `(untitled ${name})` })),
  ]
  const groups = groupSuppliesByComponent(item.supplies, components, name)
  const addSupplyOnEnter = (event: KeyboardEvent) => {
    // Enter would submit the form of the whole entry, which contains these fields. Add the supply
    // instead.
    if (event.key !== 'Enter') return
    event.preventDefault()
    if (form.canAdd) void form.submit()
  }
  return (
    <Section
      title="Supplies"
      icon="clipboard"
      count={item.supplies.length}
      hint={`Grouped by ${name}`}
    >
      <ErrorNotices actionRunner={action} />
      <div className="qv-plan-supply-row" role="group" aria-label="Add supplies">
        <SelectField
          label="Component"
          options={choices}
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
                choices={choices}
                isMoving={action.isBusy(`component_id of supply ${supply.id}`)}
                isDeleting={action.isBusy(`supply ${supply.id}`)}
                onChange={(...changed) => changeSupply(supply, ...changed)}
                onRemove={() => void removeSupply(supply)}
              />
            ))}
          </ul>
        </section>
      ))}
    </Section>
  )
}

const INVALID_QUANTITY = 'Enter the quantity as a number, such as 1.5.'

const isInvalidQuantity = (text: string) => text.trim() !== '' && parseNumber(text) === null

function parseQuantity(text: string): number | null {
  if (isInvalidQuantity(text)) throw new Error(INVALID_QUANTITY)
  return parseNumber(text)
}

interface SupplyRowProps {
  supply: Supply
  choices: readonly { value: string; label: string }[]
  /** Whether the supply is being moved to another component. */
  isMoving: boolean
  /** Whether the supply is being deleted. */
  isDeleting: boolean
  onChange: (field: keyof SupplyInput, text: string, changeDescription?: string) => Promise<boolean>
  onRemove: () => void
}

function SupplyRow({ supply, choices, isMoving, isDeleting, onChange, onRemove }: SupplyRowProps) {
  const { component_id: group, name, notes } = supply
  const isKnown = choices.some(({ value }) => value === group)
  const getSupplyFieldProps = (key: 'name' | 'quantity' | 'unit') => ({
    value: String(supply[key] ?? ''),
    onSave: (text: string, changeDescription: string) => onChange(key, text, changeDescription),
  })
  return (
    <li>
      <div className="qv-plan-supply-row">
        <SelectMenu
          label={`Component of ${name}`}
          hideLabel
          value={group}
          disabled={isMoving}
          onChange={(id) => void onChange('component_id', id)}
          options={isKnown ? choices : [...choices, { value: group, label: `${group} (orphaned)` }]}
        />
        <SupplyTextField label={`Name of ${name}`} required {...getSupplyFieldProps('name')} />
        <SupplyTextField
          label={`Quantity of ${name}`}
          placeholder="Qty"
          {...getSupplyFieldProps('quantity')}
        />
        <SupplyTextField
          label={`Unit of ${name}`}
          placeholder="Unit"
          {...getSupplyFieldProps('unit')}
        />
        <IconButton
          icon="delete"
          label={`Delete ${name}`}
          title="Delete"
          busy={isDeleting}
          onClick={onRemove}
        />
      </div>
      {notes && <HintText as="span">{notes}</HintText>}
    </li>
  )
}

interface SupplyTextFieldProps {
  label: string
  placeholder?: string
  /**
   * Whether the field must not be empty. If the user leaves it empty, the saved text is restored.
   */
  required?: boolean
  value: string
  onSave: (text: string, changeDescription: string) => Promise<boolean>
}

/** Text field of a supply, which saves its text when it loses focus. */
function SupplyTextField({ label, placeholder, required, value, onSave }: SupplyTextFieldProps) {
  const [input, setInput] = useState<string | null>(null)
  /**
   * The text that is being saved. If the user changes it during the save, the new text is saved
   * afterwards.
   */
  const [savingText, setSavingText] = useState<string | null>(null)
  const lastSave = useRef<Promise<unknown>>(Promise.resolve())
  const isRequiredTextMissing = required && !input?.trim()
  const hasNothingToSave = input === (savingText ?? value) || isRequiredTextMissing
  /**
   * Adds the field's name to its text for error messages. After the user has left the entry, a
   * value such as "7" alone would be meaningless.
   */
  const describeUnsavedInput = (text: string) => [label, text].filter(Boolean).join(': ')
  useUnsavedWorkTracker(!hasNothingToSave && input && describeUnsavedInput(input), {
    canLeaveWhileSaving: true,
  })
  const saveInput = async () => {
    if (input === null || input === savingText) return
    // Show the saved text again or, during a save, the text that is being saved.
    if (hasNothingToSave) return setInput(savingText)
    setSavingText(input)
    const pendingSave = lastSave.current.then(() => onSave(input, describeUnsavedInput(input)))
    lastSave.current = pendingSave
    const isSaved = await pendingSave
    // The user may have changed the text during the save, so only reset the text that was saved here.
    setSavingText((latest) => (latest === input ? null : latest))
    // Keep the text if saving failed.
    if (isSaved) setInput((latest) => (latest === input ? null : latest))
  }
  return (
    <input
      aria-label={label}
      placeholder={placeholder}
      value={input ?? joinLinesWithSpaces(value)}
      onChange={(event) => setInput(event.target.value)}
      onBlur={() => void saveInput()}
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return
        event.preventDefault()
        void saveInput()
      }}
    />
  )
}
