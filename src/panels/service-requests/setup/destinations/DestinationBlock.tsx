import { useActionRunner, useLoad } from '../../../../kit/data/index.ts'
import { ProviderIcon, UiIcon } from '../../../../kit/icons/index.ts'
import {
  Badge,
  Button,
  ErrorNotices,
  HelpTrigger,
  HintText,
  List,
  ListOrStatus,
  Notice,
  Row,
} from '../../../../kit/ui/index.ts'
import type { DestinationKind } from '../../settings.ts'
import type { Settings } from '../../useServiceRequestSettings.ts'
import {
  loadDestinationOptions,
  getDestinationKey,
  getDestinationName,
  getProviderLabel,
  type DestinationOption,
} from './destinations.ts'

export interface PickedProvider {
  kind: DestinationKind
  provider: string
}

interface DestinationBlockProps {
  kind: DestinationKind
  title: string
  settings: Settings
  /** Opens the panel in which providers are connected. */
  onConnect: () => void
  /** The provider for which the user is selecting a target, such as one of its calendars. */
  pickedProvider: PickedProvider | null
  onPick: (picked: PickedProvider) => void
  /** Called when a target was selected, or when the user has canceled. */
  onPickerClose: (picked: PickedProvider) => void
}

const HELP: Record<DestinationKind, string> = {
  calendar: 'Appointments confirmed through Service Requests will be created on this calendar.',
  ticketing:
    'This is separate from CRM and applies to the company’s incoming service requests. For JobNimbus, use Automatic Jobs for work records or Automatic Tasks for service tasks. With CRM set to Contacts only, QV links the customer and creates or matches the support Job. If both destinations use Jobs, support uses this selection and shares one intake record.',
  crm: 'This company destination handles customer records across incoming service requests. For JobNimbus, choose Contacts only to keep customer creation separate from the Support destination. Automatic Jobs also handles new work inquiries. A contact and a linked Job are different records, not duplicate tickets.',
}

/**
 * Lets the user select the external calendar, ticketing system or CRM to which service requests are
 * copied. `kind` determines which of the three.
 */
export function DestinationBlock(props: DestinationBlockProps) {
  const { kind, title, settings, onConnect, pickedProvider, onPick, onPickerClose } = props
  const { configured, provider, target_name, available = {} } = settings.data?.[kind] ?? {}
  const action = useActionRunner()
  const removeDestination = () =>
    void action.run('remove', title, () =>
      settings.save({ integration: { type: kind, provider: null } }),
    )
  return (
    <>
      {configured && provider && (
        <p className="qv-destination" data-tone="success">
          <UiIcon name="check" />
          <span>
            {getProviderLabel(provider)}
            {target_name && ` → ${target_name}`}
          </span>
          <Button tone="quiet" size="small" busy={action.busy} onClick={removeDestination}>
            Remove
          </Button>
        </p>
      )}
      <ErrorNotices actionRunner={action} />
      {pickedProvider ? (
        <DestinationTargetPicker
          key={pickedProvider.provider}
          {...pickedProvider}
          settings={settings}
          onClose={() => onPickerClose(pickedProvider)}
        />
      ) : (
        <List>
          {Object.entries(available).map(([key, isConnected]) => (
            <Row
              key={key}
              startContent={kind === 'calendar' ? 'calendar' : <ProviderIcon provider={key} />}
              title={getProviderLabel(key)}
              note={isConnected ? 'Connected' : 'Not connected'}
            >
              {isConnected ? (
                <Button size="small" onClick={() => onPick({ kind, provider: key })}>
                  {configured && key === provider ? 'Change' : 'Configure'}
                </Button>
              ) : (
                <Button size="small" onClick={onConnect}>
                  Connect
                </Button>
              )}
            </Row>
          ))}
        </List>
      )}
      <HintText>
        How this works{' '}
        <HelpTrigger variant="assistant-help" title={title}>
          {HELP[kind]}
        </HelpTrigger>
      </HintText>
    </>
  )
}

interface TargetPickerProps extends PickedProvider {
  settings: Settings
  onClose: () => void
}

function DestinationTargetPicker({ kind, provider, settings, onClose }: TargetPickerProps) {
  const load = useLoad(['request destinations', kind, provider], (signal) =>
    loadDestinationOptions(kind, provider, signal),
  )
  const action = useActionRunner()
  const isCalendar = kind === 'calendar'
  const saveSelectedDestination = async (option: DestinationOption) => {
    // Allow only one save at a time. If two were pending, the earlier selection could overwrite the
    // later one.
    if (action.busy) return
    // `sent` contains the original values, which must be sent back to the service unchanged.
    const { id, name, auth_user_id, connection_uuid } = option.sent
    await action.run(getDestinationKey(option), getDestinationName(option), async () => {
      await settings.save({
        integration: {
          type: kind,
          provider,
          target_id: id,
          target_name: name,
          // Only calendars come with their account. Other destinations keep the saved one.
          auth_user_id: (isCalendar ? auth_user_id : settings.data?.[kind].auth_user_id) ?? null,
          ...(isCalendar && { calendar_connection_uuid: connection_uuid }),
        },
      })
      onClose()
    })
  }
  const options = load.data?.options
  return (
    <div className="qv-destination-picker qv-shape-container" role="group" aria-label="Targets">
      <ListOrStatus
        loadState={load}
        actionRunner={action}
        count={options?.length}
        empty={{ title: `No targets found for ${getProviderLabel(provider)}.` }}
      >
        <HintText>{getDestinationPickerHint(kind, provider)}</HintText>
        <List>
          {options?.map((option) => (
            <Row
              key={getDestinationKey(option)}
              aria-busy={action.isBusy(getDestinationKey(option))}
              title={getDestinationName(option)}
              note={isCalendar && [option.label, option.owner_name].filter(Boolean).join(' · ')}
              endContent={option.primary && <Badge tone="accent">(primary)</Badge>}
              onOpen={() => void saveSelectedDestination(option)}
            />
          ))}
        </List>
      </ListOrStatus>
      {load.data?.problems.map((problem) => (
        <Notice key={problem} tone="warning">
          {problem}
        </Notice>
      ))}
      <Button size="small" onClick={onClose}>
        Cancel
      </Button>
    </div>
  )
}

function getDestinationPickerHint(kind: DestinationKind, provider: string): string {
  if (provider !== 'jobnimbus') return `Select a target for ${getProviderLabel(provider)}:`
  return kind === 'crm'
    ? 'Choose contacts only, an automatic Job fallback, or a fixed starting status for every new Job.'
    : 'Choose Jobs or Tasks, then a fallback for incomplete inquiries. QV routes each request automatically:'
}
