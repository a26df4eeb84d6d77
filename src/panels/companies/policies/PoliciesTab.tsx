/*
 * Shows the review policies and the operating states of a company as one form. The loaded company
 * is turned into form values by `readPolicies`, and the same form state feeds the text fields, the
 * state checkboxes, the count below them and the panel adapter. Saving goes through the shared
 * settings form, which gets its conversions from `policies.ts`.
 */
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { CheckboxGroupField, HintText, Section, TextAreaField } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { SettingsFooter } from '../editor/SettingsFooter.tsx'
import type { TabProps } from '../editor/tabs.ts'
import { useCompanySettingsForm } from '../editor/useCompanySettingsForm.ts'
import {
  POLICY_FIELDS,
  readPolicies,
  savePolicies,
  US_STATE_CODES,
  serializePolicies,
} from './policies.ts'

/** The company's policies, by which the assistant reviews its contracts. */
export default function PoliciesTab({ detail, onSaved, changeOptimistically }: TabProps) {
  const { form, savedMessage, submit } = useCompanySettingsForm({
    detail,
    onSaved,
    changeOptimistically,
    read: readPolicies,
    serialize: serializePolicies,
    save: savePolicies,
  })
  // Taken from the form and not from `detail`, so the count and the adapter follow selections that
  // aren't saved yet.
  const { jurisdictions } = form.values
  // The codes are passed as one text, such as "CA, TX", which is empty while no state is selected.
  usePanelAdapter({
    view: 'company:review',
    selected: { jurisdictions: jurisdictions.join(', ') },
  })
  // The props of a policy field are spread after `rows={2}`, so a field can set its own height, as
  // `custom` does with 3 rows.
  return (
    <form className="qv-company-form" aria-label="Policies & Legal" onSubmit={submit}>
      <Section title="Policies & Legal Standards" collapsible="phone">
        <HintText>
          These standards are used when Quorvin reviews contracts and documents for your company.
          Each field tells Quorvin what your company considers acceptable. Leave blank for
          categories you don't need.
        </HintText>
        {POLICY_FIELDS.map(({ name, ...fieldProps }) => (
          <TextAreaField key={name} rows={2} {...fieldProps} {...form.field(name)} />
        ))}
      </Section>
      <Section title="Operating Jurisdictions" collapsible="phone">
        <HintText>
          Select the states where your company operates. Quorvin will check contracts against laws
          in these jurisdictions.
        </HintText>
        <CheckboxGroupField
          label="States"
          hideLabel
          className="qv-company-states"
          options={US_STATE_CODES}
          {...form.field('jurisdictions')}
        />
        <HintText>{formatCountWithNoun(jurisdictions.length, 'state')} selected</HintText>
      </Section>
      <SettingsFooter form={form} savedMessage={savedMessage} saveLabel="Save Review Standards" />
    </form>
  )
}
