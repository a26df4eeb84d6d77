import { useState, type KeyboardEvent } from 'react'
import { useAction, useForm } from '../../../kit/data/index.ts'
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
import { plural } from '../../../lib/text.ts'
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
    const quantity = typed.quantity.trim() === '' ? null : Number(typed.quantity)
    if (Number.isNaN(quantity)) throw new Error('Enter the quantity as a number, such as 1.5.')
    const supply = { ...typed, quantity, name: typed.name.trim(), unit: typed.unit.trim() }
    await send({
      intent: ['supply', item.id, supply],
      write: writer.addSupply(item, supply),
      failed: 'Failed to add supply',
    })
    // The next one is often for the same component.
    return { ...BLANK, component_id: typed.component_id }
  })
  const change = (supply: Supply, changes: Partial<SupplyInput>) =>
    action.run(`supply ${supply.id}`, () =>
      send({
        intent: ['change supply', supply.id, changes],
        write: writer.changeSupply(item, supply, changes),
        failed: 'Failed to update supply',
      }),
    )
  const remove = (supply: Supply) =>
    action.run(`supply ${supply.id}`, () =>
      send({
        intent: ['delete supply', supply.id],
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
        <TextField
          label="Supply name"
          {...form.field('name')}
          field="supplyAddName"
          onKeyDown={onKeyDown}
        />
        <TextField
          label="Quantity"
          inputMode="decimal"
          {...form.field('quantity')}
          field="supplyAddQty"
          onKeyDown={onKeyDown}
        />
        <TextField
          label="Unit"
          {...form.field('unit')}
          field="supplyAddUnit"
          onKeyDown={onKeyDown}
        />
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
                busy={action.isBusy(`supply ${supply.id}`)}
                onChange={(changes) => change(supply, changes)}
                onRemove={() => void remove(supply)}
              />
            ))}
          </ul>
        </section>
      ))}
    </Section>
  )
}

interface SupplyRowProps {
  supply: Supply
  choices: readonly { value: string; label: string }[]
  busy: boolean
  onChange: (changes: Partial<SupplyInput>) => Promise<boolean>
  onRemove: () => void
}

function SupplyRow({ supply, choices, busy, onChange, onRemove }: SupplyRowProps) {
  const { component_id: group, name, notes } = supply
  const isKnown = choices.some(({ value }) => value === group)
  return (
    <li>
      <div className="qv-plan-supply-row">
        <ChoiceMenu
          label={`Component of ${name}`}
          hideLabel
          value={group}
          disabled={busy}
          onChange={(component_id) => void onChange({ component_id })}
          options={isKnown ? choices : [...choices, { value: group, label: `${group} (orphaned)` }]}
        />
        <SupplyText
          label={`Name of ${name}`}
          value={name}
          busy={busy}
          onSave={(text) => (text.trim() ? onChange({ name: text.trim() }) : null)}
        />
        <SupplyText
          label={`Quantity of ${name}`}
          placeholder="Qty"
          value={String(supply.quantity ?? '')}
          busy={busy}
          onSave={(text) => {
            const quantity = text.trim() === '' ? null : Number(text)
            return Number.isNaN(quantity) ? null : onChange({ quantity })
          }}
        />
        <SupplyText
          label={`Unit of ${name}`}
          placeholder="Unit"
          value={supply.unit}
          busy={busy}
          onSave={(text) => onChange({ unit: text.trim() })}
        />
        <IconButton
          icon="delete"
          label={`Delete ${name}`}
          title="Delete"
          busy={busy}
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
  value: string
  busy: boolean
  /** Null for what can't be saved: the stored text shows again. */
  onSave: (text: string) => Promise<boolean> | null
}

/** Saves itself when it is left. */
function SupplyText({ label, placeholder, value, busy, onSave }: SupplyTextProps) {
  const [typed, setTyped] = useState<string | null>(null)
  const leave = async () => {
    if (typed === null) return
    // After a failure what was typed stays.
    if (typed === value || (await onSave(typed)) !== false) setTyped(null)
  }
  return (
    <input
      aria-label={label}
      placeholder={placeholder}
      value={typed ?? value}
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
