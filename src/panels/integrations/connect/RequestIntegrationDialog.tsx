/*
 * Shows a form dialog that collects a request for a service and passes the details to `onSend`.
 * The key of the service decides the wording, the region choices, the starting values and which
 * extra fields appear. Input goes into the form object, whose save callback combines it with the
 * starting values. `onClose` serves both as the dialog's close handler and as the form's
 * `onSaved`.
 */
import { useForm } from '../../../kit/data/index.ts'
import {
  EditFormDialog,
  FieldGrid,
  HintText,
  preventSubmitOnEnter,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import type { Integration } from '../catalogue.ts'
import {
  DENTAL_SYSTEMS,
  INDUSTRY_TEXTS,
  getRegionOptions,
  getIntegrationRequestTexts,
} from './requestTexts.ts'

interface RequestDialogProps {
  integration: Integration
  /**
   * The save callback awaits this promise, so a rejection reaches the form as a failed save.
   */
  onSend: (details: object) => Promise<void>
  onClose: () => void
}

/** Dialog for requesting a service that can't be connected yet. */
export function RequestIntegrationDialog({ integration, onSend, onClose }: RequestDialogProps) {
  const { key, name } = integration
  const texts = getIntegrationRequestTexts(key)
  // Starting values that depend on the service: "nexhealth" starts with Dentrix and US, "clio"
  // with no dental system and US, and a key without industry texts with both empty. Each
  // preselected value has to exist among the options of its field.
  const defaults = {
    pms_in_use: key === 'nexhealth' ? 'Dentrix' : '',
    region: key in INDUSTRY_TEXTS ? 'US' : '',
  }
  const form = useForm(
    { ...EMPTY, ...defaults },
    async (request, changed) => {
      // Sends the service's starting values even if the user left them alone. `changed` is spread
      // last, so the user's choices win.
      await onSend({ ...defaults, ...changed })
      return request
    },
    { createsRecord: true, onSaved: onClose },
  )
  // Bluebeam has industry texts, and so the US preselection, but keeps the general "access review"
  // title.
  const isIndustrySpecific = key in INDUSTRY_TEXTS && key !== 'bluebeam'
  return (
    <EditFormDialog
      form={form}
      title={isIndustrySpecific ? `Tell us about ${name}` : `Request ${name} access review`}
      saveLabel="Submit request"
      closesBy="buttons"
      onKeyDownCapture={preventSubmitOnEnter}
      onClose={onClose}
    >
      <HintText>This records the need. It does not mark the integration connected.</HintText>
      <TextField
        label={texts.name}
        placeholder={texts.nameExample}
        {...form.field('company_name')}
      />
      <TextField
        label={texts.contact}
        type="email"
        placeholder={texts.contactExample}
        {...form.field('admin_contact_email')}
      />
      {key === 'nexhealth' && (
        <SelectField
          label="Dental PMS in use"
          options={DENTAL_SYSTEMS}
          {...form.field('pms_in_use')}
        />
      )}
      <SelectField label="Region" options={getRegionOptions(key)} {...form.field('region')} />
      {key === 'ezyvet' && (
        <FieldGrid columns={2}>
          <TextField
            label="Providers"
            placeholder="Example: 3 vets, 2 techs"
            {...form.field('provider_count')}
          />
          <TextField
            label="Appointment volume"
            placeholder="Example: 40 appointments/day"
            {...form.field('appointment_volume')}
          />
        </FieldGrid>
      )}
      <TextAreaField
        label="What do they need Quorvin to do?"
        placeholder={texts.need}
        {...form.field('primary_use_case')}
      />
      <TextAreaField
        label="Notes"
        placeholder="Anything else Lanthorn Works should know"
        {...form.field('notes')}
      />
    </EditFormDialog>
  )
}

/**
 * `pms_in_use` and `region` are absent because `defaults` supplies them for every service.
 */
const EMPTY = {
  company_name: '',
  admin_contact_email: '',
  provider_count: '',
  appointment_volume: '',
  primary_use_case: '',
  notes: '',
}
