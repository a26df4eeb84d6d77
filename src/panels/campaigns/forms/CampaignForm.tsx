import { useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import {
  FieldGrid,
  FormFooter,
  Section,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import type { Campaign, Company } from '../campaigns.ts'
import { createCampaign, updateCampaign } from '../campaignWrites.ts'
import { BudgetFields } from './BudgetFields.tsx'
import { NEW_CAMPAIGN, toCampaignDraft } from './drafts.ts'

interface CampaignFormProps {
  /** The campaign to edit, or null for a new one. */
  campaign: Campaign | null
  companies: readonly Company[]
  /** Called after each save, even if the user has kept typing and the form stays open. */
  onCampaignSaved: (campaign: Campaign, isNew: boolean) => void
  /** Called after a save, once the form has no unsaved input and can close. */
  onDone: (id: number) => void
  onCancel: () => void
}

export function CampaignForm(props: CampaignFormProps) {
  const { campaign, companies, onCampaignSaved, onDone, onCancel } = props
  const [initialValues] = useState(() => (campaign ? toCampaignDraft(campaign) : NEW_CAMPAIGN))
  const form = useForm(
    // The ID is null until the first save has created the campaign.
    { ...initialValues, id: campaign?.id ?? null },
    async ({ id, ...draft }, changed) => {
      const isNew = id === null
      const saved = isNew ? await createCampaign(draft) : await updateCampaign(id, changed)
      onCampaignSaved(saved, isNew)
      return { ...draft, id: saved.id }
    },
    {
      // Users can keep typing while the campaign is created, because the next save then updates it.
      // This is the default, but the lint rules require it in forms that create records.
      createsRecord: false,
      onSaved: ({ id }) => {
        if (id !== null) onDone(id)
      },
    },
  )
  const getFieldProps = <Name extends keyof typeof initialValues>(name: Name) => ({
    ...form.field(name),
    assistantFieldName: `campaignForm.${name}`,
  })
  return (
    <form aria-label={campaign ? `Edit ${campaign.name}` : 'New campaign'} onSubmit={form.submit}>
      <FieldGrid>
        <TextField
          label="Campaign Name"
          required
          autoFocus
          placeholder="e.g. GRX Spring Push"
          {...getFieldProps('name')}
        />
        {companies.length > 0 && (
          <SelectField
            label="Client / Company"
            {...getFieldProps('company_id')}
            value={String(form.values.company_id ?? '')}
            onChange={(company) => form.change({ company_id: company ? Number(company) : null })}
            options={getCompanyOptions(companies, {
              id: initialValues.company_id,
              name: campaign?.company_name,
            })}
          />
        )}
        <TextField
          label="What does success look like?"
          maxLength={255}
          placeholder="20 estimate requests this month, under $40 each; conversion = estimate form submitted"
          {...getFieldProps('objective')}
        />
      </FieldGrid>
      <Section title="Budget, dates & audience" isCollapsedOnPhone toolGroup="sales">
        <FieldGrid columns={2}>
          <BudgetFields form={form} namePrefix="campaignForm" />
          <TextField
            className="qv-field-wide"
            label="Target Geography"
            placeholder="Portland Metro"
            {...getFieldProps('target_geo')}
          />
          <TextAreaField
            className="qv-field-wide"
            label="Target Audience"
            rows={2}
            {...getFieldProps('target_audience')}
          />
          <TextAreaField
            className="qv-field-wide"
            label="Notes"
            rows={3}
            {...getFieldProps('notes')}
          />
        </FieldGrid>
      </Section>
      <FormFooter
        form={form}
        saveLabel={form.saving ? 'Saving…' : form.values.id === null ? 'Create' : 'Update'}
        canSave={form.values.name.trim() !== ''}
        onCancel={onCancel}
      />
    </form>
  )
}

/**
 * Returns the companies that can be selected as the campaign's client. If the user has no access to
 * the current client, it isn't one of the `companies`, so it is added.
 */
function getCompanyOptions(
  companies: readonly Company[],
  currentClient: { id: number | null; name: string | null | undefined },
) {
  const noClient = { value: '', label: '— None (internal) —' }
  const options = companies.map(({ id, company_name }) => ({
    value: String(id),
    label: company_name,
  }))
  const isListed = currentClient.id === null || companies.some(({ id }) => id === currentClient.id)
  if (isListed) return [noClient, ...options]
  const currentOption = { value: String(currentClient.id), label: currentClient.name || 'Unnamed' }
  return [noClient, currentOption, ...options]
}
