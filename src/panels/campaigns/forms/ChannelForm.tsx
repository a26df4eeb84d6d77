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
import { getChannelLabel, CHANNELS, STATUSES, type Campaign, type Channel } from '../campaigns.ts'
import { createCampaignChannel, updateCampaignChannel } from '../campaignWrites.ts'
import { BudgetFields } from './BudgetFields.tsx'
import { NEW_CHANNEL, toChannelDraft } from './drafts.ts'

interface ChannelFormProps {
  campaign: Campaign
  /** The campaign's channel to edit, or null for a new one. */
  channel: Channel | null
  /** Called after each save, even if the user has kept typing and the form stays open. */
  onChannelSaved: (channel: Channel, message: string) => void
  /** Called after a save, once the form has no unsaved input and can close. */
  onDone: () => void
  onCancel: () => void
}

export function ChannelForm(props: ChannelFormProps) {
  const { campaign, channel, onChannelSaved, onDone, onCancel } = props
  const [initialValues] = useState(() => (channel ? toChannelDraft(channel) : NEW_CHANNEL))
  const form = useForm(
    // The ID is null until the first save has created the channel.
    { ...initialValues, id: channel?.id ?? null },
    async ({ id, ...draft }, changed) => {
      const isNew = id === null
      const saved = isNew
        ? await createCampaignChannel(campaign.id, draft)
        : await updateCampaignChannel(campaign.id, id, changed)
      const label = getChannelLabel(saved)
      onChannelSaved(saved, isNew ? `Added ${label} to ${campaign.name}.` : `Updated ${label}.`)
      return { ...draft, id: saved.id }
    },
    // Users can keep typing while the channel is created, because the next save then updates it.
    // `createsRecord: false` is the default, but the lint rules require it in forms that create records.
    { createsRecord: false, onSaved: onDone },
  )
  const getFieldProps = <Name extends keyof typeof initialValues>(name: Name) => ({
    ...form.field(name),
    assistantFieldName: `channelForm.${name}`,
  })
  const isKnownPlatform = CHANNELS.some(({ value }) => value === initialValues.platform)
  return (
    <form
      aria-label={channel ? `Edit ${getChannelLabel(channel)}` : 'New channel'}
      onSubmit={form.submit}
    >
      <FieldGrid columns={2}>
        <SelectField
          label="Platform"
          required
          options={[
            ...CHANNELS,
            ...(isKnownPlatform
              ? []
              : [{ value: initialValues.platform, label: initialValues.platform }]),
          ]}
          {...getFieldProps('platform')}
        />
        <SelectField label="Status" options={STATUSES} {...getFieldProps('status')} />
      </FieldGrid>
      <FieldGrid columns={2}>
        <BudgetFields form={form} namePrefix="channelForm" />
      </FieldGrid>
      <Section title="Vendor & placement details" isCollapsedOnPhone toolGroup="sales">
        <h3>Vendor / Placement Details</h3>
        <FieldGrid columns={2}>
          <TextField
            label="Vendor Name"
            placeholder="e.g. KPTV, Willamette Week"
            {...getFieldProps('vendor_name')}
          />
          <TextField
            label="Vendor Contact"
            placeholder="Rep name, phone, email"
            {...getFieldProps('vendor_contact')}
          />
          <TextField
            label="Placement Description"
            placeholder="30-sec morning drive spot"
            {...getFieldProps('placement_description')}
          />
          <TextField
            label="Tracking Method"
            placeholder="Promo code, tracking phone, UTM"
            {...getFieldProps('tracking_method')}
          />
          <TextAreaField
            className="qv-field-wide"
            label="Notes"
            rows={2}
            {...getFieldProps('notes')}
          />
        </FieldGrid>
      </Section>
      <FormFooter
        form={form}
        saveLabel={form.saving ? 'Saving…' : channel ? 'Update' : 'Add Channel'}
        onCancel={onCancel}
      />
    </form>
  )
}
