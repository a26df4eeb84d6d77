import { useState, type KeyboardEvent } from 'react'
import { useAction, useForm, useUnsaved, type Unsaved } from '../../../kit/data/index.ts'
import {
  Button,
  ChoiceMenu,
  Failures,
  Hint,
  IconButton,
  Refusal,
  Section,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { readNumber } from '../../../lib/numbers.ts'
import { inOneLine, plural } from '../../../lib/text.ts'
import type { PlanComponent, PlanItem, Supply } from '../records.ts'
import type { OpenPlan } from '../usePlan.ts'
import type { SupplyInput } from '../writes/entryWriter.ts'
import { writerFor } from '../writes/writerFor.ts'
import { groupSuppliesByComponent } from './supplyGroups.ts'

interface SuppliesProps {
  open: OpenPlan
  item: PlanItem
  components: readonly PlanComponent[]
  /** What its components are called. */
  label: string
}

const BLANK = { component_id: '', name: '', quantity: '', unit: '' }

/** What an entry needs. Each change is saved at once. */
export function Supplies({ open, item, components, label }: SuppliesProps) {
  const { plan, send } = open
  const writer = writerFor(plan, item)
  const name = label.toLowerCase()
  const action = useAction()
  const form = useForm(BLANK, async (typed) => {
    const quantity = readQuantity(typed.quantity)
    const supply = { ...typed, quantity, name: typed.name.trim(), unit: typed.unit.trim() }
    await send({
      adds: ['supply', item.id, supply],
      write: writer.addSupply(item, supply),
      failed: 'Failed to add supply',
    })
    // The next one is often for the same component.
    return { ...BLANK, component_id: typed.component_id }
  })
  /** What is typed into the next field meanwhile is saved after it. */
  const change = (supply: Supply, field: keyof SupplyInput, text: string, unsaved?: Unsaved) => {
    const save = () => {
      const changes = { [field]: field === 'quantity' ? readQuantity(text) : text.trim() }
      return send({
        sets: ['change supply', supply.id, changes],
        write: writer.changeSupply(item, supply, changes),
        failed: 'Failed to update supply',
      })
    }
    return action.run(`${field} of supply ${supply.id}`, () =>
      unsaved ? unsaved.save(save) : save(),
    )
  }
  const remove = (supply: Supply) =>
    action.run(`supply ${supply.id}`, () =>
      send({
        sets: ['delete supply', supply.id],
        write: writer.removeSupply(item, supply),
        failed: 'Failed to delete supply',
      }),
    )

  const choices = [
    { value: '', label: 'Shared' },
    ...components.map(({ id, title }) => ({ value: id, label: title || `(untitled ${name})` })),
  ]
  const groups = groupSuppliesByComponent(item.supplies, components, name)
  const { values, saving, submit } = form
  const onKeyDown = (event: KeyboardEvent) => {
    // It stands within the form of the entry.
    if (event.key !== 'Enter') return
    event.preventDefault()
    if (values.name.trim()) void submit()
  }
  // Whoever typed on while one is added would add another one with the next press.
  const typing = { onKeyDown, readOnly: saving }
  return (
    <Section
      title="Supplies"
      icon="clipboard"
      count={item.supplies.length}
      hint={`Grouped by ${name}`}
    >
      <Failures action={action} />
      <div className="qv-plan-supply-row" role="group" aria-label="Add a supply">
        <SelectField
          label="Component"
          options={choices}
          {...form.field('component_id')}
          field="supplyAddRecipeId"
        />
        <TextField label="Supply name" {...form.field('name')} field="supplyAddName" {...typing} />
        <TextField
          label="Quantity"
          inputMode="decimal"
          {...form.field('quantity')}
          field="supplyAddQty"
          {...typing}
        />
        <TextField label="Unit" {...form.field('unit')} field="supplyAddUnit" {...typing} />
        <Button
          size="small"
          busy={saving}
          disabled={values.name.trim() === ''}
          onClick={() => void submit()}
        >
          {saving ? 'Adding…' : 'Add supply'}
        </Button>
      </div>
      <Refusal>{form.error}</Refusal>
      {groups.length === 0 && (
        <Hint>
          No supplies yet. Add one above, or attach a URL and Quorvin will pull related supplies
          automatically.
        </Hint>
      )}
      {groups.map(({ id, title, supplies }) => (
        <section key={id} className="qv-plan-supply-group">
          <h3 data-shared={id === '' || undefined}>
            {title} · {supplies.length}
          </h3>
          <ul aria-label={`${title}, ${plural(supplies.length, 'supply', 'supplies')}`}>
            {supplies.map((supply) => (
              <SupplyRow
                key={supply.id}
                supply={supply}
                choices={choices}
                isBusy={(field) => action.isBusy(`${field} of supply ${supply.id}`)}
                isLeaving={action.isBusy(`supply ${supply.id}`)}
                onChange={(...changed) => change(supply, ...changed)}
                onRemove={() => void remove(supply)}
              />
            ))}
          </ul>
        </section>
      ))}
    </Section>
  )
}

function readQuantity(text: string): number | null {
  const quantity = readNumber(text)
  if (quantity === null && text.trim())
    throw new Error('Enter the quantity as a number, such as 1.5.')
  return quantity
}

interface SupplyRowProps {
  supply: Supply
  choices: readonly { value: string; label: string }[]
  isBusy: (field: keyof SupplyInput) => boolean
  /** It is being deleted. */
  isLeaving: boolean
  onChange: (field: keyof SupplyInput, text: string, unsaved?: Unsaved) => Promise<boolean>
  onRemove: () => void
}

function SupplyRow({ supply, choices, isBusy, isLeaving, onChange, onRemove }: SupplyRowProps) {
  const { component_id: group, name, notes } = supply
  const isKnown = choices.some(({ value }) => value === group)
  const field = (key: 'name' | 'quantity' | 'unit') => ({
    value: String(supply[key] ?? ''),
    busy: isBusy(key),
    onSave: (text: string, unsaved: Unsaved) => onChange(key, text, unsaved),
  })
  return (
    <li>
      <div className="qv-plan-supply-row">
        <ChoiceMenu
          label={`Component of ${name}`}
          hideLabel
          value={group}
          disabled={isBusy('component_id')}
          onChange={(id) => void onChange('component_id', id)}
          options={isKnown ? choices : [...choices, { value: group, label: `${group} (orphaned)` }]}
        />
        <SupplyText label={`Name of ${name}`} required {...field('name')} />
        <SupplyText label={`Quantity of ${name}`} placeholder="Qty" {...field('quantity')} />
        <SupplyText label={`Unit of ${name}`} placeholder="Unit" {...field('unit')} />
        <IconButton
          icon="delete"
          label={`Delete ${name}`}
          title="Delete"
          busy={isLeaving}
          onClick={onRemove}
        />
      </div>
      {notes && <Hint as="span">{notes}</Hint>}
    </li>
  )
}

interface SupplyTextProps {
  label: string
  placeholder?: string
  /** Where nothing is left, the stored text shows again. */
  required?: boolean
  value: string
  busy: boolean
  onSave: (text: string, unsaved: Unsaved) => Promise<boolean>
}

/** Saves itself when it is left. */
function SupplyText(props: SupplyTextProps) {
  const { label, placeholder, required, value, busy, onSave } = props
  const [typed, setTyped] = useState<string | null>(null)
  const isSame = typed === value || (required && !typed?.trim())
  const unsaved = useUnsaved(!isSame && typed, undefined, { savesInBackground: true })
  const leave = async () => {
    if (typed === null || busy) return
    // After a failure what was typed stays.
    if (isSame || (await onSave(typed, unsaved))) setTyped(null)
  }
  return (
    <input
      aria-label={label}
      placeholder={placeholder}
      value={typed ?? inOneLine(value)}
      readOnly={busy}
      onChange={(event) => setTyped(event.target.value)}
      onBlur={() => void leave()}
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return
        event.preventDefault()
        void leave()
      }}
    />
  )
}
