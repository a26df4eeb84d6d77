/*
 * Builds a connection dialog from a definition passed in as data: the title, the fields and an
 * optional help note all come from connectionForm. Each field definition becomes a select, secret
 * or text input that is bound by its name to one form whose values go to connect as they are. Two
 * services get special treatment: Trello can show an authorization link and lose its API key
 * field, and Open Dental needs a ticked confirmation before Connect is enabled.
 */
import { useForm } from '../../../kit/data/index.ts'
import {
  ButtonLink,
  CheckboxField,
  EditFormDialog,
  HintText,
  Notice,
  SecretField,
  Section,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import type { Integration } from '../catalogue.ts'
import type { ConnectDialogProps } from './ConnectIntegrationDialog.tsx'
import type { ConnectionField, ConnectionForm } from './forms.tsx'

interface KeyDialogProps extends ConnectDialogProps {
  connectionForm: ConnectionForm
}

/**
 * Keyed by field name, because the set of fields is only known from connectionForm at run time.
 * These names are also the property names that connect receives, so renaming a field changes the
 * request.
 */
type Values = Record<string, string>

/**
 * Dialog for connecting a service with an API key or similar data. Only sends the fields that the
 * user has changed.
 */
export function ConnectWithKeyDialog(props: KeyDialogProps) {
  const { integration, connectionForm, connect, onClose } = props
  const form = useForm<Values>(
    {},
    async (values) => {
      // The form starts as {}, so a field nobody touched is absent here rather than an empty
      // string. Values are passed on without trimming, unlike the key in the Stripe dialog.
      await connect(values)
      return values
    },
    { onSaved: onClose },
  )
  // For any other service canSave is true from the start. For Open Dental, it follows the
  // checkbox: ticking stores 'accepted' and enables Connect, unticking stores '' and disables it
  // again.
  const needsHipaaConfirmation = integration.key === 'opendental'
  const hasConfirmed = form.values[CONFIRMATION] === 'accepted'
  const { title, note } = connectionForm
  // If our service has its own key for Trello, the user only needs a token.
  const fields = connectionForm.fields.filter(
    ({ name }) => name !== 'trello_api_key' || !integration.oauth_configured,
  )
  return (
    <EditFormDialog
      form={form}
      title={title}
      saveLabel="Connect"
      canSave={!needsHipaaConfirmation || hasConfirmed}
      closesBy="buttons"
      onClose={onClose}
    >
      <TrelloAuthorizationLink integration={integration} />
      {fields.map((field) => (
        <ConnectionFormField key={field.name} {...form.field(field.name)} definition={field} />
      ))}
      {note && (
        <Section title="Setup help" isCollapsedOnPhone toolGroup="phone-service">
          <Notice>
            <strong>{note.title}</strong>
            <p>{note.body}</p>
            <p>
              <em>{note.footer}</em>
            </p>
          </Notice>
        </Section>
      )}
      {needsHipaaConfirmation && (
        <CheckboxField
          label="I understand that connecting Open Dental enables account-wide HIPAA mode and restricts Quorvin to HIPAA-eligible models only. Disconnecting Open Dental does not automatically turn HIPAA mode off."
          assistantFieldName="phiModeConfirmed"
          required
          value={hasConfirmed}
          onChange={(isOn) => form.change({ [CONFIRMATION]: isOn ? 'accepted' : '' })}
        />
      )}
    </EditFormDialog>
  )
}

/**
 * Name under which the checkbox state is kept among the form values, so the confirmation is sent
 * to connect along with the other fields. Declaring it below the component works because it is
 * read during rendering, after the module has been evaluated.
 */
const CONFIRMATION = 'phi_mode_confirmed'

interface ConnectionFieldProps {
  definition: ConnectionField
  value: string | undefined
  error: string | undefined
  onChange: (value: string) => void
}

/**
 * Options take precedence over the type: a definition with both becomes a select. Without options,
 * 'password' gives a secret field, and a missing type ends up as 'text'.
 */
function ConnectionFormField({ definition, value = '', error, onChange }: ConnectionFieldProps) {
  const { name, label, type, options, placeholder, hint, isOptional } = definition
  const fieldProps = { label, help: hint, error, onChange, required: !isOptional }
  // With no value yet, the select shows the first option, or '' if the list is empty. This
  // fallback is for display and is not written to the form, so it is not part of the sent values
  // until onChange runs.
  if (options)
    return (
      <SelectField
        {...fieldProps}
        assistantFieldName={name}
        value={value || (options[0]?.value ?? '')}
        options={options}
      />
    )
  if (type === 'password')
    return <SecretField {...fieldProps} name={name} value={value} placeholder={placeholder} />
  return (
    <TextField
      {...fieldProps}
      assistantFieldName={name}
      name={name}
      type={type ?? 'text'}
      value={value}
      placeholder={placeholder}
    />
  )
}

/** Links to the page on which Trello displays a token after the user has granted access. */
function TrelloAuthorizationLink({ integration }: { integration: Integration }) {
  const address = integration.key === 'trello' ? integration.token_help_url : null
  // The prefix includes the question mark, so an address without a query is refused, as is one on
  // another host. A missing address makes the optional call undefined, which also ends in null,
  // and the dialog then shows its fields without the link.
  if (!address?.startsWith('https://trello.com/1/authorize?')) return null
  return (
    <div className="qv-connect-words">
      <ButtonLink tone="primary" href={address}>
        Authorize Quorvin in Trello
      </ButtonLink>
      <HintText>
        Trello will show the account permissions and then display a token. Copy that token, return
        here, and paste it below. Quorvin's server-managed app key is used automatically.
      </HintText>
    </div>
  )
}
