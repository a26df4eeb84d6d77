import { useState } from 'react'
import { useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import {
  CheckboxField,
  SelectMenu,
  ErrorNotices,
  HintText,
  TextField,
  type SelectOption,
} from '../../../kit/ui/index.ts'
import {
  buildExpenseSettingsChange,
  getExpenseTrackerSettings,
  type ExpenseTrackerSettings,
} from '../finance.ts'
import type { FinanceControlsProps } from './FinanceWriteAccessSettings.tsx'
import { useFinanceAutosave } from './useFinanceAutosave.ts'

/**
 * Settings for adding payments from a finance provider, such as Stripe, to the expense tracker.
 * Each change is saved immediately.
 */
export function ExpenseImportSettings({ integration, saveChange }: FinanceControlsProps) {
  const values = getExpenseTrackerSettings(integration)
  const settings = useFinanceAutosave(saveChange, (changed: Partial<ExpenseTrackerSettings>) =>
    buildExpenseSettingsChange(integration.key, changed),
  )
  const isAvailable = integration.expense_tracker_runtime_available
  const renderMenu = (
    name: 'mode' | keyof typeof MENU_OPTIONS,
    label: string,
    options: readonly SelectOption[],
  ) => (
    <SelectMenu
      key={name}
      label={label}
      assistantFieldName={name}
      disabled={!isAvailable}
      value={values[name]}
      onChange={(value) => void settings.change({ [name]: value })}
      options={options}
    />
  )
  return (
    <section aria-label={`Expense Tracker bridge for ${integration.name}`}>
      <h4>Expense Tracker bridge</h4>
      {!isAvailable && (
        <HintText>
          The 01E source-link schema or deployment gate is not active. No provider activity can be
          proposed or recorded.
        </HintText>
      )}
      <CheckboxField
        label={
          <>
            <strong>Enable provider proposals</strong> — provider payments are reread and offered
            for explicit approval; they are not automatically mirrored.
          </>
        }
        assistantFieldName="proposals_enabled"
        disabled={!isAvailable}
        value={values.proposals_enabled}
        onChange={(isOn) => void settings.change({ proposals_enabled: isOn })}
      />
      <div className="qv-finance-fields">
        {renderMenu('mode', 'Proposal mode', [
          { value: 'ask_every_time', label: 'Ask every time' },
          {
            value: 'auto_draft',
            label: 'Auto-draft in Finance Attention',
            disabled: !integration.expense_tracker_auto_draft_deployment_enabled,
          },
          {
            value: 'auto_record_under_rules',
            label: 'Auto-record under approved rules (deployment disabled)',
            disabled: !integration.expense_tracker_auto_record_deployment_enabled,
          },
        ])}
        {renderMenu('amount_basis', 'Amount', MENU_OPTIONS.amount_basis)}
        {renderMenu('fee_handling', 'Fees', MENU_OPTIONS.fee_handling)}
        {renderMenu('date_basis', 'Date', MENU_OPTIONS.date_basis)}
      </div>
      <div className="qv-finance-fields">
        {TEXT_FIELDS.map(([name, label]) => (
          <AutosavedTextField
            key={name}
            label={label}
            assistantFieldName={name}
            disabled={!isAvailable}
            savedText={values[name] ?? ''}
            onSave={(text) => settings.change({ [name]: text || null })}
          />
        ))}
      </div>
      {settings.busy && <HintText role="status">Saving Expense Tracker settings…</HintText>}
      <ErrorNotices actionRunner={settings} />
    </section>
  )
}

const MENU_OPTIONS = {
  amount_basis: [
    { value: 'ask', label: 'Ask' },
    { value: 'gross', label: 'Gross' },
    { value: 'net', label: 'Net' },
  ],
  fee_handling: [
    { value: 'ask', label: 'Ask' },
    { value: 'separate', label: 'Separate' },
    { value: 'included', label: 'Included' },
  ],
  date_basis: [
    { value: 'payment', label: 'Payment' },
    { value: 'settlement', label: 'Settlement' },
  ],
}

const TEXT_FIELDS = [
  ['default_income_category', 'Income category'],
  ['default_expense_category', 'Expense category'],
  ['default_fee_category', 'Fee category'],
  ['default_project_tag', 'Project tag'],
] as const

interface SettingFieldProps {
  label: string
  assistantFieldName: string
  disabled: boolean
  savedText: string
  onSave: (text: string) => Promise<boolean>
}

/** Text field that saves its value when it loses focus. If saving fails, the input is kept. */
function AutosavedTextField({ savedText, onSave, ...rest }: SettingFieldProps) {
  /** Null if the field shows the saved text. */
  const [input, setInput] = useState<string | null>(null)
  const hasUnsavedInput = input !== null && input.trim() !== savedText
  useUnsavedWorkTracker(hasUnsavedInput && input)
  const handleBlur = async () => {
    const isSaved = !hasUnsavedInput || (await onSave(input.trim()))
    // Keep text that the user has typed during the save.
    if (isSaved) setInput((latestInput) => (latestInput === input ? null : latestInput))
  }
  return (
    <TextField
      {...rest}
      value={input ?? savedText}
      onChange={setInput}
      onBlur={() => void handleBlur()}
    />
  )
}
